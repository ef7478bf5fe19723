using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The heroes and cards that are offered as material, and the result that the opener gets.</summary>
public sealed class SelectHeroScene : WidgetScene
{
    private const int Immortal = 10401, OtherImmortal = 10402, RareImmortal = 10601, Demon = 20401;

    private string[]? picks;

    private static SelectHeroUI Picker => UIMgr.Ins.getView<SelectHeroUI>()!;
    private static string[] Offered =>
        [.. Picker.itemsList.Select(static token => $"{token.id}"), .. Picker.rolesList.Select(static hero => hero.id)];

    public override void Prepare()
    {
        base.Prepare();
        AddHero("target", Immortal, 80, 5);
        AddHero("copy", Immortal, 30, 5);
        AddHero("resonant", OtherImmortal, 1, 5, sync: 1);
        AddHero("demon", Demon, 2, 5);
        AddHero("small", Immortal, 3, 4);
        // He fights at this level.
        NetworkMgr.inst.m_syncInfo!.sync_lv = 20;
        SetItem(E_ITEM_EASY.all5, 3);
        SetItem(E_ITEM_EASY.mo5, 1);
    }

    protected override void Steps()
    {
        Step("any camp: tokens first, then the weakest heroes", () =>
        {
            Pick(CostKind.AnyHero, 5, 2);
            Assert.Equal(["806", "801", "801", "801", "demon", "resonant", "copy"], Offered);
        });
        Step("one tap fills the count, and a further card is ignored", () =>
        {
            Tap(Picker.m_okSelectBtn);
            Tap("SelectHeroUI.m_heroList[5]");
            Assert.Equal("请选择【2/2】个5星英雄", Picker.m_title.text);
        });
        Step("the cross hands over the picks too", () =>
        {
            Tap(Picker.m_closeBtn);
            Assert.Equal(["806", "801"], picks!);
        });
        Step("what another slot has taken is not offered again", () =>
        {
            Pick(CostKind.SameCamp, 5, 2, others: ["801", "801"]);
            Assert.Equal(["801", "resonant", "copy"], Offered);
        });
        Step("one tap spares the hero in resonance", () =>
        {
            Tap(Picker.m_okSelectBtn);
            Assert.Equal(["801", "copy"], Picker.getUIDList());
        });
        Step("and who fights, who bears the resonance, and who is rare; if nobody is left, it says so, and no dot lights", () =>
        {
            Assert.Equal("11", UsefulStuff.checkRoleUpStarRed("target"));
            AddHero("rare", RareImmortal, 1, 5);
            NetworkMgr.inst.m_HttpFormationData = new() { [E_BATTLE_STAGE.Story] = new() { heros = ["demon"] } };
            NetworkMgr.inst.m_syncInfo!.top_hero_1 = "copy";
            Pick(CostKind.AnyHero, 5, 1, others: ["806", "801", "801", "801"]);
            Wait(600);
            Tap(Picker.m_okSelectBtn);
            Assert.Equal(["rare", "demon", "resonant", "copy"], Offered);
            Assert.Empty(Picker.getUIDList());
            Assert.Contains("没有可以一键选择的英雄", UiReader.Texts());
            Assert.Equal("01", UsefulStuff.checkRoleUpStarRed("target"));
        });
        Step("one copy fills one slot, and is the last that another slot takes", () =>
        {
            NetworkMgr.inst.m_syncInfo!.top_hero_1 = "";
            SetItem(E_ITEM_EASY.all5, 0);
            Assert.Equal("10", UsefulStuff.checkRoleUpStarRed("target"));
            AddHero("other", OtherImmortal, 90, 5);
            Assert.Equal("11", UsefulStuff.checkRoleUpStarRed("target"));
            Pick(CostKind.SameCamp, 5, 1);
            Wait(600);
            Tap(Picker.m_okSelectBtn);
            Assert.Equal(["other"], Picker.getUIDList());
            SetItem(E_ITEM_EASY.all5, 3);
        });
        Step("copies: no tokens, and the last pick is kept", () =>
        {
            Pick(CostKind.SameHero, 5, 1, picked: ["copy"]);
            Assert.Equal(["copy"], Offered);
            Assert.Equal(["copy"], Picker.getUIDList());
        });
        Step("one hero for the resonance, the strongest first", () =>
        {
            UIMgr.Ins.OpenView<SelectHeroUI>().init(0, 0, 1, null, [], ["copy"], -1);
            Tap("SelectHeroUI.m_heroList[0]");
            Tap("SelectHeroUI.m_heroList[2]");
            Assert.Equal(["other", "target", "small", "demon", "rare"], Offered);
            Assert.Equal(["small"], Picker.getUIDList());
        });
        Step("nobody fits", () => Pick(CostKind.SameCamp, 9, 1));
    }

    private void Pick(CostKind kind, int star, int count, string[]? picked = null, string[]? others = null) =>
        UIMgr.Ins.OpenView<SelectHeroUI>(closeEvent: result => picks = (string[]?)result)
            .init((int)kind, star, count, new(NetworkMgr.inst.getRoleInfo("target")!), picked ?? [], others ?? [], 1);
}

/// <summary>Pieces for a slot, copies as material, and runes.</summary>
public sealed class SelectEquipScene : WidgetScene
{
    private const int Sword = 17, WeakSword = 1;

    private readonly HttpEquipInfo stack = new() { equipmentId = Sword, position = 1, count = 30 };
    private readonly HttpEquipInfo forged = new() { id = "forged", equipmentId = Sword, position = 1, star = 3, count = 1 };
    private List<HttpEquipInfo>? copies;

    private static SelectEquipUI Picker => UIMgr.Ins.getView<SelectEquipUI>()!;
    private static RoleInfo Hero => new(NetworkMgr.inst.getRoleInfo("hero")!);

    public override void Prepare()
    {
        base.Prepare();
        AddHero("hero", 10401, 80, 6);
        NetworkMgr.inst.m_httpEquipInfo =
        [
            new() { equipmentId = WeakSword, position = 1, count = 1 }, stack, forged,
            new() { id = "worn", heroId = "other", equipmentId = Sword, position = 1, count = 1 },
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
        Step("free weapons, the best first", () =>
        {
            Slot(1, Hero);
            Assert.Equal((32, forged, WeakSword), (Picker.m_equipList.numItems, Picker.m_equipData[0], Picker.m_equipData[^1].equipmentId));
        });
        Step("a piece is not offered to itself", () =>
        {
            Assert.Equal(30, Material(forged).m_equipList.numItems);
            Assert.Equal(30, Material(stack).m_equipList.numItems);
        });
        Step("the mark stays with the pick while rows are used again", () =>
        {
            Tap("SelectEquipUI.m_equipList[1].m_equipBtn");
            Picker.m_equipList.ScrollToItem(25);
            Wait(100);
            Assert.Equal(0, MarkedRows());
            Picker.m_equipList.ScrollToItem(0);
            Wait(100);
            Assert.Equal(1, MarkedRows());
        });
        Step("the second copy closes it", () =>
        {
            Tap("SelectEquipUI.m_equipList[2].m_equipBtn");
            Assert.Equal([(Sword, 1), (Sword, 1)], copies!.Select(static copy => (copy.equipmentId, copy.count)));
            Assert.Equal(30, stack.count);
        });
        Step("a slot lists free runes, the forge all of them", () =>
        {
            Assert.Equal(1, Slot(5, Hero).m_equipList.numItems);
            Assert.Equal(["worn", "free"], Slot(5, null).m_runeData.Select(static rune => rune.m_httpInfo.id));
        });
        Step("nothing for this slot", () => Slot(4, Hero));
    }

    private static SelectEquipUI Slot(int position, RoleInfo? hero) => UIMgr.Ins.OpenView<SelectEquipUI>(view => view.onOpened(position, hero));

    private SelectEquipUI Material(HttpEquipInfo target) =>
        UIMgr.Ins.OpenView<SelectEquipUI>(view => view.onOpened(new EquipInfo(target), 2),
            closeEvent: result => copies = (List<HttpEquipInfo>?)result);

    private static int MarkedRows() =>
        Enumerable.Range(0, Picker.m_equipList.ChildCount).Count(static i => ((equipLine)Picker.m_equipList.ChildAt(i)).IsChosen);
}
