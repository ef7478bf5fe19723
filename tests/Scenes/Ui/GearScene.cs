/*
 * Shows equipment and runes first as cells and rows, then in their dialogs. Prepare gives the
 * player one hero, two pieces of equipment and a rune, and the steps pass the same piece and rune
 * objects to the widgets. The steps depend on their order, because a tap needs the dialog that an
 * earlier step opened, and CloseAllView clears the stage between groups.
 */
using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>Equipment and runes: cells, rows and their dialogs.</summary>
public sealed class GearScene : WidgetScene
{
    /// <summary>
    /// This id ties the piece to its hero: it is the hero's uid in AddHero and the heroId of the
    /// piece, so both must stay equal.
    /// </summary>
    private const string Wearer = "wearer";

    private readonly HttpEquipInfo piece = new()
    {
        id = "spear", equipmentId = StarSpear, position = 1, star = 5, advance = 2,
        exclusive = ChangE, count = 1, heroId = Wearer
    };
    private readonly HttpRuneInfo rune = new()
    {
        id = "rune", runeId = 5, position = 1, baseProp1 = 1, basePropValue1 = 1204, baseProp2 = 12,
        basePropValue2 = 8, baseAbility1 = 0, evolve = 3
    };

    public override void Prepare()
    {
        // This comes first because it replaces the hero list and dictionary with empty ones. A
        // hero added earlier would be lost.
        base.Prepare();
        AddHero(Wearer, ChangE, level: 80, star: 6);
        var player = NetworkMgr.inst;
        player.m_httpEquipInfo = [piece, new() { id = "better spear", equipmentId = StarSpear + 1, position = 1, count = 1 }];
        // The list and the dictionary hold the same objects. Ids must be unique, as ToDictionary
        // throws on a duplicate key.
        player.m_httpEquipInfoDic = player.m_httpEquipInfo.ToDictionary(static each => each.id);
        // The abilities are filled in here and not in the initializer, which runs before
        // base.Prepare has set the tables.
        rune.baseAbility1 = CfgMgr.inst.runeSkillCfg.cfgData[0].id;
        rune.baseAbility2 = CfgMgr.inst.runeSkillCfg.cfgData[4].id;
        player.m_httpRuneInfo = [rune];
        player.m_httpRuneInfoDic = new() { ["rune"] = rune };
    }

    protected override void Steps()
    {
        Step("cells and rows", () =>
        {
            StartPage("装备与法宝");
            Place(equipCell.CreateInstance(), 40, 110).init(piece);
            const int bestEquipment = 24;
            // This cell is filled from a table row, not from a piece the player owns.
            Place(equipCell.CreateInstance(), 170, 110).init(UsefulStuff.toEquipCfg(bestEquipment));
            Place(runeCell.CreateInstance(), 300, 110).init(rune);
            for (int i = 0; i < 3; i++)
            {
                // The slots start at x = 430, 514 and 598. Each shows another state, and only the
                // first is not worn.
                var slot = Place(runeButton.CreateInstance(), 430 + i * 84, 122);
                slot.SetScale(.6f, .6f);
                slot.m_state.selectedIndex = i;
                slot.m_worn.SelectedPage = i > 0 ? "yes" : "no";
                slot.m_runeCell.init(rune);
                slot.m_title.text = "60级解锁";
            }
            var hero = new RoleInfo(NetworkMgr.inst.getRoleInfo(Wearer)!);
            Place(equipLine.CreateInstance(), 40, 250).init(piece, hero);
            Place(equipLine.CreateInstance(), 40, 430).initSelect(piece);
            Place(equipLine.CreateInstance(), 40, 610).init(new RuneInfo(rune), hero, SelectEquipUI.EquipSlots + 1);
        });
        Step("a piece of equipment", () => UIMgr.Ins.openDialog<EquipInfoUI>(view => view.onOpened(piece)));
        Step("a tap on its growth button, while growth is locked", () =>
        {
            Tap("EquipInfoUI.m_growthBtn");
            // This closes the equipment dialog, so the rune dialog of the next step opens on its
            // own.
            UIMgr.Ins.CloseAllView();
        });
        Step("a rune", () => UIMgr.Ins.openDialog<RuneInfoUI>(view => view.onOpened(rune)));
        Step("all abilities", () =>
        {
            UIMgr.Ins.CloseAllView();
            UIMgr.Ins.OpenView<RuneSkillUI>();
        });
        Step("another ability", () =>
        {
            Tap("RuneSkillUI.m_lv1TagBtn");
            // The index counts from 0, so this is the fourth skill in the list after the tap on
            // the level 1 tag. The check below confirms that its level is 1.
            Tap("RuneSkillUI.m_skillList[3]");
            Assert.Equal(1, Find<RuneSkillUI>("RuneSkillUI").m_skillTip.m_cfg!.Lv);
        });
    }
}
