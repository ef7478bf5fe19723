using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// The selection of heroes as material for the hero "target": which heroes and tokens it offers, what one tap picks, and what the caller gets.
/// The tokens are written by their item id: 801 replaces a hero of any camp with five stars, and 806 one of the camp 妖魔.
/// </summary>
public sealed class SelectHeroScene : WidgetScene
{
    /// <summary>Heroes of the camp 神仙 (immortals), one of them of the highest quality, and one of the camp 妖魔 (demons).</summary>
    private const int Immortal = 10401, OtherImmortal = 10402, MythicImmortal = 10601, Demon = 20401;

    /// <summary>What the caller has received when the selection was closed.</summary>
    private string[]? picks;

    private static SelectHeroUI Picker => UIMgr.Ins.getView<SelectHeroUI>()!;
    private static string[] Offered =>
        [.. Picker.itemsList.Select(static token => $"{token.id}"), .. Picker.rolesList.Select(static hero => hero.id)];

    public override void Prepare()
    {
        base.Prepare();
        AddHero("target", Immortal, level: 80, star: 5);
        AddHero("copy", Immortal, level: 30, star: 5);
        AddHero("resonant", OtherImmortal, level: 1, star: 5, sync: 1);
        AddHero("demon", Demon, level: 2, star: 5);
        AddHero("fourStars", Immortal, level: 3, star: 4);
        // The hero in resonance is listed by this level.
        NetworkMgr.inst.m_syncInfo!.sync_lv = 20;
        SetItem(E_ITEM_EASY.all5, 3);
        SetItem(E_ITEM_EASY.mo5, 1);
    }

    protected override void Steps()
    {
        Step("for any camp: tokens first, then the weakest heroes", () =>
        {
            Pick(CostKind.AnyHero, star: 5, count: 2);
            Assert.Equal(["806", "801", "801", "801", "demon", "resonant", "copy"], Offered);
        });
        Step("one tap picks as many as needed, and a tap on another card is ignored", () =>
        {
            Tap(Picker.m_okSelectBtn);
            Tap("SelectHeroUI.m_heroList[5]");
            Assert.Equal("请选择【2/2】个5星英雄", Picker.m_title.text);
        });
        Step("closing the selection also returns what was picked", () =>
        {
            Tap(Picker.m_closeBtn);
            Assert.Equal(["806", "801"], picks!);
        });
        Step("material picked for another slot isn't offered again", () =>
        {
            Pick(CostKind.SameCamp, star: 5, count: 2, others: ["801", "801"]);
            Assert.Equal(["801", "resonant", "copy"], Offered);
        });
        Step("one tap doesn't pick the hero in resonance", () =>
        {
            Tap(Picker.m_okSelectBtn);
            Assert.Equal(["801", "copy"], Picker.getUIDList());
        });
        // checkRoleUpStarRed gives a digit for each cost of the next star: 1 if the player can pay it.
        Step("one tap also doesn't pick heroes who fight, lead the resonance or are mythic; a message says that nobody is left", () =>
        {
            Assert.Equal("11", UsefulStuff.checkRoleUpStarRed("target"));
            AddHero("mythic", MythicImmortal, level: 1, star: 5);
            NetworkMgr.inst.m_HttpFormationData = new() { [E_BATTLE_STAGE.Story] = new() { heros = ["demon"] } };
            NetworkMgr.inst.m_syncInfo!.top_hero_1 = "copy";
            Pick(CostKind.AnyHero, star: 5, count: 1, others: ["806", "801", "801", "801"]);
            Wait(600);
            Tap(Picker.m_okSelectBtn);
            Assert.Equal(["mythic", "demon", "resonant", "copy"], Offered);
            Assert.Empty(Picker.getUIDList());
            Assert.Contains("没有可以一键选择的英雄", UiReader.Texts());
            Assert.Equal("01", UsefulStuff.checkRoleUpStarRed("target"));
        });
        Step("a copy pays only one of two costs, and is picked last for the cost that accepts other heroes", () =>
        {
            NetworkMgr.inst.m_syncInfo!.top_hero_1 = "";
            SetItem(E_ITEM_EASY.all5, 0);
            Assert.Equal("10", UsefulStuff.checkRoleUpStarRed("target"));
            AddHero("other", OtherImmortal, level: 90, star: 5);
            Assert.Equal("11", UsefulStuff.checkRoleUpStarRed("target"));
            Pick(CostKind.SameCamp, star: 5, count: 1);
            Wait(600);
            Tap(Picker.m_okSelectBtn);
            Assert.Equal(["other"], Picker.getUIDList());
            SetItem(E_ITEM_EASY.all5, 3);
        });
        Step("for copies of the target: no tokens, and the earlier pick is still selected", () =>
        {
            Pick(CostKind.SameHero, star: 5, count: 1, picked: ["copy"]);
            Assert.Equal(["copy"], Offered);
            Assert.Equal(["copy"], Picker.getUIDList());
        });
        Step("for a resonance slot: one hero, the strongest first", () =>
        {
            UIMgr.Ins.OpenView<SelectHeroUI>()
                .init((int)CostKind.None, id: 0, count: 1, info: null, selectUIDs: [], others: ["copy"], sort: -1);
            Tap("SelectHeroUI.m_heroList[0]");
            Tap("SelectHeroUI.m_heroList[2]");
            Assert.Equal(["other", "target", "fourStars", "demon", "mythic"], Offered);
            Assert.Equal(["fourStars"], Picker.getUIDList());
        });
        Step("no hero has enough stars", () => Pick(CostKind.SameCamp, star: 9, count: 1));
    }

    /// <summary>Opens the selection for one cost of the next star of "target". Sort 1 lists the weakest heroes first, -1 the strongest.</summary>
    private void Pick(CostKind kind, int star, int count, string[]? picked = null, string[]? others = null) =>
        UIMgr.Ins.OpenView<SelectHeroUI>(closeEvent: result => picks = (string[]?)result)
            .init((int)kind, star, count, new(NetworkMgr.inst.getRoleInfo("target")!), picked ?? [], others ?? [], sort: 1);
}

/// <summary>The selection of gear: pieces for a hero's slot, copies of a piece as material, and runes.</summary>
public sealed class SelectEquipScene : WidgetScene
{
    private const int WoodenSword = 1;

    /// <summary>30 equal spears, and one that has stars.</summary>
    private readonly HttpEquipInfo stack = new() { equipmentId = StarSpear, position = 1, count = 30 };
    private readonly HttpEquipInfo withStars = new() { id = "withStars", equipmentId = StarSpear, position = 1, star = 3, count = 1 };
    /// <summary>What the caller has received when the selection of copies was closed.</summary>
    private List<HttpEquipInfo>? copies;

    private static SelectEquipUI Picker => UIMgr.Ins.getView<SelectEquipUI>()!;
    private static RoleInfo Hero => new(NetworkMgr.inst.getRoleInfo("hero")!);

    public override void Prepare()
    {
        base.Prepare();
        AddHero("hero", ChangE, level: 80, star: 6);
        NetworkMgr.inst.m_httpEquipInfo =
        [
            new() { equipmentId = WoodenSword, position = 1, count = 1 }, stack, withStars,
            new() { id = "worn", heroId = "other", equipmentId = StarSpear, position = 1, count = 1 },
        ];
        NetworkMgr.inst.m_httpRuneInfo =
        [
            new() { id = "free", runeId = 2, baseProp1 = 1, basePropValue1 = 120 },
            new() { id = "worn", heroId = "other", runeId = 5, baseProp1 = 2, basePropValue1 = 9000, baseProp2 = 12,
                basePropValue2 = 8, baseAbility1 = 101 },
        ];
    }

    protected override void Steps()
    {
        Step("weapons that nobody wears, the best first", () =>
        {
            // The 30 spears of the stack, the one with stars, and the wooden sword.
            OpenForSlot(1, Hero);
            Assert.Equal((32, withStars, WoodenSword), (Picker.m_equipList.numItems, Picker.m_equipData[0], Picker.m_equipData[^1].equipmentId));
        });
        Step("a piece isn't offered as material for itself", () =>
        {
            Assert.Equal(30, OpenForMaterial(withStars).m_equipList.numItems);
            Assert.Equal(30, OpenForMaterial(stack).m_equipList.numItems);
        });
        Step("only the picked row is marked, although the list reuses its rows while it scrolls", () =>
        {
            Tap("SelectEquipUI.m_equipList[1].m_equipBtn");
            Picker.m_equipList.ScrollToItem(25);
            Wait(100);
            Assert.Equal(0, MarkedRows());
            Picker.m_equipList.ScrollToItem(0);
            Wait(100);
            Assert.Equal(1, MarkedRows());
        });
        Step("after the second copy, the selection closes", () =>
        {
            Tap("SelectEquipUI.m_equipList[2].m_equipBtn");
            Assert.Equal([(StarSpear, 1), (StarSpear, 1)], copies!.Select(static copy => (copy.equipmentId, copy.count)));
            Assert.Equal(30, stack.count);
        });
        Step("for a hero's slot only unused runes, for the growth screen all runes", () =>
        {
            const int firstRuneSlot = SelectEquipUI.EquipSlots + 1;
            Assert.Equal(1, OpenForSlot(firstRuneSlot, Hero).m_equipList.numItems);
            Assert.Equal(["worn", "free"], OpenForSlot(firstRuneSlot, hero: null).m_runeData.Select(static rune => rune.m_httpInfo.id));
        });
        Step("a slot for which the player has no gear", () => OpenForSlot(4, Hero));
    }

    private static SelectEquipUI OpenForSlot(int position, RoleInfo? hero) =>
        UIMgr.Ins.OpenView<SelectEquipUI>(view => view.onOpened(position, hero));

    /// <summary>Opens the selection of two copies.</summary>
    private SelectEquipUI OpenForMaterial(HttpEquipInfo target) =>
        UIMgr.Ins.OpenView<SelectEquipUI>(view => view.onOpened(new EquipInfo(target), copies: 2),
            closeEvent: result => copies = (List<HttpEquipInfo>?)result);

    private static int MarkedRows() =>
        Enumerable.Range(0, Picker.m_equipList.ChildCount).Count(static i => ((equipLine)Picker.m_equipList.ChildAt(i)).IsChosen);
}
