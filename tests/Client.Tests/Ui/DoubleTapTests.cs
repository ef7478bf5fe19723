using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Double taps on screens where the second tap would hit something else.</summary>
public sealed class DoubleTapOnScreensTests : PlayerTest
{
    private const int ChangE = 10401, Talent = 25, OwnBook = 325, StarSpear = 17;

    /// <summary>A slot in the upper row, far enough to the right to be at the position of a question's buttons.</summary>
    private const int SlotAboveAnswers = 6;

    private static NetworkMgr Net => NetworkMgr.inst;

    [Theory]
    [InlineData("the tag of the awakening", 3)]
    [InlineData("the tag of the talents", 1)]
    [InlineData("an empty talent slot", 7)]
    [InlineData("a studied talent", 1)]
    [InlineData("a locked resonance slot", 5000)]
    [InlineData("a filled resonance slot", 1)]
    [InlineData("a milestone", 1)]
    [InlineData("the way to the next level", 3)]
    public void Only_what_the_first_tap_met_is_tapped(string target, long expected) => TapTwice(target, expected, .5f, .5f, pace: 100);

    // Where on the target the finger is, as shares of its width and height.
    [Theory]
    [InlineData("the tag of the awakening", 3, .5f, .5f)]
    [InlineData("a locked resonance slot", 5000, .5f, .2f)]
    [InlineData("a filled resonance slot", 1, .5f, .2f)]
    [InlineData("the way to the next rank", 0, .5f, .2f)]
    [InlineData("chosen material", 5, .8f, .2f)]
    [InlineData("a remake of gear", 1, .1f, .5f)]
    [InlineData("a remake of gear", 1, .9f, .5f)]
    [InlineData("a remake of a rune", 1, .1f, .5f)]
    [InlineData("a remake of a rune", 1, .9f, .5f)]
    [InlineData("a rebirth", 50, .3f, .5f)]
    [InlineData("more room for heroes", 5000, .5f, .8f)]
    public void What_costs_or_destroys_does_not_come_under_the_finger(string target, long expected, float x, float y) =>
        TapTwice(target, expected, x, y, pace: 500);

    /// <param name="right">Pixels from the first tap to the second one, because a hand is never steady.</param>
    [Theory]
    [InlineData("a rebirth", 50, .7f, -10, 0)]
    [InlineData("more room for heroes", 5000, .5f, 0, 30)]
    public void Nor_does_it_come_right_beside_the_finger(string target, long expected, float x, float right, float down) =>
        TapTwice(target, expected, x, .5f, pace: 500, new(right, down));

    /// <summary>The target may have been hidden until now by a page that was left or a reward that was closed in the same place.</summary>
    [Theory]
    [InlineData("ten summons")]
    [InlineData("the world boss")]
    [InlineData("the fight against him")]
    [InlineData("a sweep")]
    [InlineData("a weak opponent")]
    [InlineData("a trapped chest")]
    [InlineData("a healing place")]
    [InlineData("the merchant's goods")]
    public void What_costs_at_once_is_not_for_a_slow_second_tap(string target)
    {
        Player.Stage(75).Team(60).Item(E_ITEM_EASY.gem, 5000).Item(E_ITEM_EASY.gold, 9_000_000);
        var (button, state) = PrepareCostly(target);
        System.Numerics.Vector2 place = new(button.CanvasBox.MidX, button.CanvasBox.MidY);
        var before = state();
        UiButton cover = new();
        cover.SetSize(UiRoot.Ins.width, UiRoot.Ins.height);
        cover.onClick.Add(cover.Dispose);
        UiRoot.Ins.AddChild(cover);
        // A third or fourth tap must not count either, until the player has paused.
        for (int i = 0; i < 4; i++)
        {
            Finger.Tap(place);
            Wait(850);
        }
        Assert.Equal(before, state());
        Wait(350);
        Finger.Tap(place);
        Wait(1500);
        Assert.NotEqual(before, state());
    }

    [Theory]
    [InlineData(300)]
    [InlineData(1200)]
    public void A_players_card_has_no_button_under_the_finger_that_opened_it(float y)
    {
        System.Numerics.Vector2 touch = new(500, y);
        playerCard.Open(new() { user = Net.GetUserInfo() }, touch);
        Wait(600);
        Assert.DoesNotContain(UiPath.Find("playerCard.m_refuseBtn").Parent!._children.OfType<UiButton>(),
            button => button.CanvasBox.Contains(touch.X, touch.Y));
    }

    private void TapTwice(string target, long expected, float x, float y, double pace, System.Numerics.Vector2 hop = default)
    {
        Player.Stage(75).Team(60).Item(E_ITEM_EASY.gem, 5000).Item(OwnBook, 7).Item(E_ITEM_EASY.book, 40);
        var (element, state) = Prepare(target);
        var box = element.CanvasBox;
        System.Numerics.Vector2 place = new(box.Left + box.Width * x, box.Top + box.Height * y);
        Finger.Tap(place);
        Wait(pace);
        Finger.Tap(place + hop);
        Wait(1500);
        Assert.Equal(expected, state());
    }

    private (UiObject Element, Func<long> State) Prepare(string target)
    {
        switch (target)
        {
            case "the tag of the awakening":
                string awakened = Player.Hero(ChangE, level: 50, star: 10);
                Player.Change(account => account.Hero(awakened).setPointLv(1, 3));
                return (Grow(awakened).m_awakeBtn, () => Net.getRoleInfo(awakened)!.getTotalLv());
            case "the tag of the talents":
                return (Grow(Player.Hero(ChangE, level: 50, star: 6)).m_talentTag, () => UIMgr.Ins.isOpen<HeroGrowthUI>() ? 1 : 0);
            case "an empty talent slot":
                return (Talents(Player.Hero(ChangE, level: 50, star: 6)).m_talentCell1, () => Net.getItemCount(OwnBook));
            case "a studied talent":
                string student = Player.Hero(ChangE, level: 50, star: 6);
                Assert.True(Player.Await(() => Net.studyHeroTalent(student, 1, Talent)));
                return (Talents(student).m_talentCell1, () => CfgMgr.inst.runeSkillCfg.getItem(Net.getRoleInfo(student)!.talent_id_1).lv);
            case "a locked resonance slot":
                return (Resonance().m_syncCellList.ChildAt(SlotAboveAnswers), () => Net.getItemCount(E_ITEM_EASY.gem));
            case "a filled resonance slot":
                string guest = Player.Hero(ChangE);
                Player.Change(static account => account.Part<Server.Resonance>().cells.ForEach(static cell => cell.lock_state = 1));
                Assert.True(Player.Await(() => Net.setSyncCellHero(SlotAboveAnswers + 1, guest)));
                return (Resonance().m_syncCellList.ChildAt(SlotAboveAnswers), () => Net.getRoleInfo(guest)!.sync > 0 ? 1 : 0);
            case "the way to the next rank":
                Player.Item(E_ITEM_EASY.gold, 50_000).Item(E_ITEM_EASY.heroExp, 50_000).Item(E_ITEM_EASY.lvStone, 500);
                string ready = Player.Hero(ChangE);
                Player.Change(account => account.Hero(ready).level = 10);
                return (Grow(ready).m_upgradeBtn, () => Net.getRoleInfo(ready)!.advance);
            case "chosen material":
                string eater = Player.Hero(ChangE, level: 50, star: 5);
                for (int copies = 0; copies < 2; copies++) Player.Hero(ChangE, star: 5);
                Player.Item(E_ITEM_EASY.all5, 5);
                Tap(Grow(eater).m_upstarTag);
                Tap("HeroGrowthUI.m_heroNeed2");
                Tap("SelectHeroUI.m_okSelectBtn");
                Tap("SelectHeroUI.m_okBtn");
                Tap("HeroGrowthUI.m_heroNeed1");
                Tap("SelectHeroUI.m_okSelectBtn");
                return (UiPath.Find("SelectHeroUI.m_okBtn"), () => Net.getRoleInfo(eater)!.star);
            case "a remake of gear":
                Player.Item(E_ITEM_EASY.equipRemakeRnd, 9).Gear(StarSpear);
                var forge = UIMgr.Ins.OpenView<EquipGrowthUI>(static view =>
                    view.onOpened(new EquipInfo(Net.m_httpEquipInfo!.Find(static piece => piece.equipmentId == StarSpear)!)));
                Wait(600);
                Tap(forge.m_remakeTagBtn);
                return (forge.m_remakeBtn, () => forge.m_equipInfo.m_httpInfo.newExclusive > 0 ? 1 : 0);
            case "a remake of a rune":
                const int gold = 50_000_000;
                Player.Item(E_ITEM_EASY.gold, gold).Item(211, 500).Item(212, 500);
                string rune = Player.Rune(GearRules.BestRune);
                var smithy = UIMgr.Ins.OpenView<RuneGrowthUI>(view => view.onOpened(Net.m_httpRuneInfoDic![rune]));
                Wait(600);
                Tap(smithy.m_remakeTagBtn);
                // It was paid once, and the result is waiting.
                int price = CfgMgr.inst.runeInfoCfg[GearRules.BestRune].RemakeCosts[0].Count;
                return (smithy.m_remakeBtn, () => smithy.m_runeInfo.rebuildStatus == null ? 0 : (gold - Net.getItemCount(E_ITEM_EASY.gold)) / price);
            case "a rebirth":
                string grown = Player.Hero(ChangE, level: 50);
                var hall = UIMgr.Ins.OpenView<HeroMgrUI>();
                Wait(600);
                Tap(hall.m_rebornTagBtn);
                Tap(hall.m_heroList2.ChildAt(0));
                return (hall.m_rebornBtn, () => Net.getRoleInfo(grown)!.level);
            case "more room for heroes":
                UIMgr.Ins.openTTWindow("?", rightCb: HeroCapacity.ShowOptions);
                Wait(600);
                return (UiPath.Find("ttWindow.m_confirmBtn"), () => Net.getItemCount(E_ITEM_EASY.gem));
            case "a milestone":
                UIMgr.Ins.openDialog<CustomsUI>();
                Wait(600);
                int claimed = Claimed();
                return (UiPath.Find("CustomsUI.m_list[0].m_receiveBtn"), () => Claimed() - claimed);
            default:
                Player.Item(E_ITEM_EASY.gold, 50_000).Item(E_ITEM_EASY.heroExp, 200);
                string beginner = Player.Hero(ChangE);
                return (Grow(beginner).m_upgradeBtn, () => Net.getRoleInfo(beginner)!.level);
        }
    }

    private (UiObject Element, Func<object> State) PrepareCostly(string target)
    {
        switch (target)
        {
            case "ten summons":
                Player.Item(SummonStock.Row(SummonPools.High).item, 30);
                Arrive<SummonUI>(E_SYSTEM_TYPE.Summon);
                return (UiPath.Find("SummonUI.m_tenBtn"), static () => SummonStock.Held(SummonPools.High));
            case "the world boss":
                Arrive<BossUI>(E_SYSTEM_TYPE.WorldBoss);
                return (UiPath.Find("BossUI.m_startChallenge"), static () => UIMgr.Ins.isOpen<BossUI>());
            case "the fight against him":
                Arrive<BossUI>(E_SYSTEM_TYPE.WorldBoss);
                Tap("BossUI.m_startChallenge", 1500);
                return (UiPath.Find("ReadyUI.m_fightBtn"), static () => UIMgr.Ins.isOpen<ReadyUI>());
            case "a sweep":
                Player.Change(static account => account.Part<Server.ZoneState>().passed.Add(101)).Await(NetworkInstance.inst.PlayerZoneInfo);
                var instances = Arrive<StuffUI>(E_SYSTEM_TYPE.Stuff);
                return (UiPath.Find("StuffUI.m_stuffList[0].m_btn"), () => instances.m_freeCount.text);
            case "a weak opponent":
                var arena = Arrive<IntegralView>(E_SYSTEM_TYPE.JJC);
                return (UiPath.Find("IntegralView.m_integrals[0].m_challenge"), () => arena.m_freeCount.text);
            case "a trapped chest":
                EnterIsland(ExploreMapType.Treasure1);
                return (UiPath.Find("ExploreUI.m_dialogBox[0].m_open"), static () => NetworkExplore.inst.exploreInfo!.curMapNodeId);
            case "a healing place":
                EnterIsland(ExploreMapType.Hospital);
                return (UiPath.Find("ExploreUI.m_dialogBox[0].m_blessing"), static () => NetworkExplore.inst.exploreInfo!.curMapNodeId);
            default:
                EnterIsland(ExploreMapType.Shop);
                var buy = UiPath.Find("ExploreUI.m_dialogBox[0].m_goodsList[0].m_button");
                return (buy, () => buy.IsShown);
        }
    }

    private void EnterIsland(ExploreMapType kind)
    {
        Arrive<ExploreUI>(E_SYSTEM_TYPE.Explore);
        Tap(ExpeditionSetup.CellOf(Player.StandBefore(kind)), 1500);
    }

    private static int Claimed() => NetworkTask.inst.customTasks.Count(static task => task.rewarded);

    private HeroGrowthUI Grow(string uid)
    {
        var screen = UIMgr.Ins.OpenView<HeroGrowthUI>(view => view.onOpened([Net.getRoleInfo(uid)!], 0));
        Wait(600);
        return screen;
    }

    private HeroGrowthUI Talents(string uid)
    {
        var screen = Grow(uid);
        Tap(screen.m_talentTag);
        return screen;
    }

    private SyncInfoUI Resonance() => Arrive<SyncInfoUI>(E_SYSTEM_TYPE.Sync);

    private T Arrive<T>(E_SYSTEM_TYPE feature) where T : UiComponent
    {
        OpenHub();
        UIMgr.Ins.jumpSystem((int)feature);
        Host.Until(static () => UIMgr.Ins.isOpen<T>(), what: $"{feature}");
        Wait(600);
        return UIMgr.Ins.getView<T>()!;
    }
}
