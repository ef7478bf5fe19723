using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// Double taps on screens where the second tap would hit something else, because the first one has changed the page. Each case is named
/// after the element that is tapped. <c>expected</c> is a number that the first tap alone leads to: a level, an amount, or 1 for "yes".
/// </summary>
public sealed class DoubleTapOnScreensTests : PlayerTest
{
    // Ids in the tables: a hero, a talent, the book that teaches it, a piece of equipment, and the two materials for runes.
    private const int ChangE = 10401, Talent = 25, TalentBook = 325, StarSpear = 17, RuneMaterial1 = 211, RuneMaterial2 = 212;

    /// <summary>The first level of the material dungeon. It can be swept after it was won once.</summary>
    private const int FirstStuffLevel = 101;

    /// <summary>A slot in the upper row, far enough to the right to be at the position of a question's buttons.</summary>
    private const int SlotAboveAnswers = 6;

    private static NetworkMgr Net => NetworkMgr.inst;

    [Theory]
    [InlineData("the awakening tab", 3)]
    [InlineData("the talents tab", 1)]
    [InlineData("an empty talent slot", 7)]
    [InlineData("a learned talent", 1)]
    [InlineData("a locked resonance slot", 5000)]
    [InlineData("a filled resonance slot", 1)]
    [InlineData("a milestone", 1)]
    // The second tap would deselect him again.
    [InlineData("a hero to dismiss", 1)]
    // This button stays where it is, so both taps count: from level 1 to 3.
    [InlineData("the level-up button", 3)]
    public void A_quick_second_tap_counts_only_on_the_same_element(string target, long expected) =>
        TapTwice(target, expected, x: .5f, y: .5f, pace: 100);

    /// <param name="x">Where the finger taps the target, as a share of its width.</param>
    /// <param name="y">The same for its height.</param>
    [Theory]
    [InlineData("the awakening tab", 3, .5f, .5f)]
    [InlineData("a locked resonance slot", 5000, .5f, .2f)]
    [InlineData("a filled resonance slot", 1, .5f, .2f)]
    [InlineData("the rank-up button", 0, .5f, .2f)]
    [InlineData("the chosen material", 5, .8f, .2f)]
    [InlineData("a remake of equipment", 1, .1f, .5f)]
    [InlineData("a remake of equipment", 1, .9f, .5f)]
    [InlineData("a remake of a rune", 1, .1f, .5f)]
    [InlineData("a remake of a rune", 1, .9f, .5f)]
    [InlineData("a hero reset", 50, .3f, .5f)]
    [InlineData("more room for heroes", 5000, .5f, .8f)]
    public void A_slow_second_tap_hits_no_button_that_costs_or_destroys_something(string target, long expected, float x, float y) =>
        TapTwice(target, expected, x, y, pace: 500);

    /// <param name="right">How far the second tap is to the right of the first, in pixels: a hand is never steady.</param>
    /// <param name="down">How far the second tap is below the first.</param>
    [Theory]
    [InlineData("a hero reset", 50, .7f, -10, 0)]
    [InlineData("more room for heroes", 5000, .5f, 0, 30)]
    public void A_slow_second_tap_right_beside_the_first_hits_no_such_button(string target, long expected, float x, float right, float down) =>
        TapTwice(target, expected, x, y: .5f, pace: 500, new(right, down));

    /// <summary>A button that costs something may appear under the finger when a tap closes what has covered it.</summary>
    [Theory]
    [InlineData("ten summons")]
    [InlineData("the world boss")]
    [InlineData("the fight against the world boss")]
    [InlineData("a sweep")]
    [InlineData("an arena opponent")]
    [InlineData("a trapped chest")]
    [InlineData("a healing place")]
    [InlineData("the merchant's goods")]
    public void A_button_that_costs_at_once_ignores_the_taps_that_uncovered_it(string target)
    {
        Player.Stage(75).Team(level: 60).Item(E_ITEM_EASY.gem, 5000).Item(E_ITEM_EASY.gold, 9_000_000);
        var (button, state) = PrepareCostly(target);
        System.Numerics.Vector2 place = new(button.CanvasBox.MidX, button.CanvasBox.MidY);
        var before = state();
        // The first tap closes this cover, and the others hit the button.
        UiButton cover = new();
        cover.SetSize(UiRoot.Ins.width, UiRoot.Ins.height);
        cover.onClick.Add(cover.Dispose);
        UiRoot.Ins.AddChild(cover);
        // None of the later taps may count before the player has paused.
        for (int i = 0; i < 4; i++)
        {
            Finger.Tap(place);
            Wait(850);
        }
        Assert.Equal(before, state());
        // Together with the wait after the last tap, this is the required pause of 1.2 seconds.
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

    /// <param name="pace">The milliseconds between the two taps.</param>
    /// <param name="shift">From the first tap to the second, in pixels.</param>
    private void TapTwice(string target, long expected, float x, float y, double pace, System.Numerics.Vector2 shift = default)
    {
        Player.Stage(75).Team(level: 60).Item(E_ITEM_EASY.gem, 5000).Item(TalentBook, 7).Item(E_ITEM_EASY.book, 40);
        var (element, state) = Prepare(target);
        var box = element.CanvasBox;
        System.Numerics.Vector2 place = new(box.Left + box.Width * x, box.Top + box.Height * y);
        Finger.Tap(place);
        Wait(pace);
        Finger.Tap(place + shift);
        Wait(1500);
        Assert.Equal(expected, state());
    }

    /// <summary>Opens the screen of a case. Returns the element to tap, and a function that reads what the taps have led to.</summary>
    private (UiObject Element, Func<long> State) Prepare(string target)
    {
        switch (target)
        {
            case "the awakening tab":
                string awakened = Player.Hero(ChangE, level: 50, star: 10);
                Player.Change(account => account.Hero(awakened).setPointLv(1, value: 3));
                return (OpenGrowth(awakened).m_awakeBtn, () => Net.getRoleInfo(awakened)!.getTotalLv());
            case "the talents tab":
                return (OpenGrowth(Player.Hero(ChangE, level: 50, star: 6)).m_talentTag, () => UIMgr.Ins.isOpen<HeroGrowthUI>() ? 1 : 0);
            case "an empty talent slot":
                return (OpenTalents(Player.Hero(ChangE, level: 50, star: 6)).m_talentCell1, () => Net.getItemCount(TalentBook));
            case "a learned talent":
                string student = Player.Hero(ChangE, level: 50, star: 6);
                Assert.True(Player.Await(() => Net.studyHeroTalent(student, pos: 1, Talent)));
                return (OpenTalents(student).m_talentCell1, () => CfgMgr.inst.runeSkillCfg.getItem(Net.getRoleInfo(student)!.talent_id_1).lv);
            case "a locked resonance slot":
                return (OpenResonance().m_syncCellList.ChildAt(SlotAboveAnswers), () => Net.getItemCount(E_ITEM_EASY.gem));
            case "a filled resonance slot":
                string guest = Player.Hero(ChangE);
                Player.Change(static account => account.Part<Server.Resonance>().cells.ForEach(static cell => cell.lock_state = 1));
                Assert.True(Player.Await(() => Net.setSyncCellHero(SlotAboveAnswers + 1, guest)));
                return (OpenResonance().m_syncCellList.ChildAt(SlotAboveAnswers), () => Net.getRoleInfo(guest)!.sync > 0 ? 1 : 0);
            case "the rank-up button":
                Player.Item(E_ITEM_EASY.gold, 50_000).Item(E_ITEM_EASY.heroExp, 50_000).Item(E_ITEM_EASY.lvStone, 500);
                string ready = Player.Hero(ChangE);
                Player.Change(account => account.Hero(ready).level = 10);
                return (OpenGrowth(ready).m_upgradeBtn, () => Net.getRoleInfo(ready)!.advance);
            case "the chosen material":
                string eater = Player.Hero(ChangE, level: 50, star: 5);
                for (int copies = 0; copies < 2; copies++) Player.Hero(ChangE, star: 5);
                Player.Item(E_ITEM_EASY.all5, 5);
                Tap(OpenGrowth(eater).m_upstarTag);
                Tap("HeroGrowthUI.m_heroNeed2");
                Tap("SelectHeroUI.m_okSelectBtn");
                Tap("SelectHeroUI.m_okBtn");
                Tap("HeroGrowthUI.m_heroNeed1");
                Tap("SelectHeroUI.m_okSelectBtn");
                return (UiPath.Find("SelectHeroUI.m_okBtn"), () => Net.getRoleInfo(eater)!.star);
            case "a remake of equipment":
                Player.Item(E_ITEM_EASY.equipRemakeRnd, 9).Gear(StarSpear);
                var forge = UIMgr.Ins.OpenView<EquipGrowthUI>(static view =>
                    view.onOpened(new EquipInfo(Net.m_httpEquipInfo!.Find(static piece => piece.equipmentId == StarSpear)!)));
                Wait(600);
                Tap(forge.m_remakeTagBtn);
                return (forge.m_remakeBtn, () => forge.m_equipInfo.m_httpInfo.newExclusive > 0 ? 1 : 0);
            case "a remake of a rune":
                const int gold = 50_000_000;
                Player.Item(E_ITEM_EASY.gold, gold).Item(RuneMaterial1, 500).Item(RuneMaterial2, 500);
                string rune = Player.Rune(GearRules.BestRune);
                var smithy = UIMgr.Ins.OpenView<RuneGrowthUI>(view => view.onOpened(Net.m_httpRuneInfoDic![rune]));
                Wait(600);
                Tap(smithy.m_remakeTagBtn);
                // How often the price was paid, while the result waits for the player's decision.
                int price = CfgMgr.inst.runeInfoCfg[GearRules.BestRune].RemakeCosts[0].Count;
                return (smithy.m_remakeBtn, () => smithy.m_runeInfo.rebuildStatus == null ? 0 : (gold - Net.getItemCount(E_ITEM_EASY.gold)) / price);
            case "a hero reset":
                string grown = Player.Hero(ChangE, level: 50);
                var hall = UIMgr.Ins.OpenView<HeroMgrUI>();
                Wait(600);
                Tap(hall.m_rebornTagBtn);
                Tap(hall.m_heroList2.ChildAt(0));
                return (hall.m_rebornBtn, () => Net.getRoleInfo(grown)!.level);
            case "a hero to dismiss":
                Player.Hero(ChangE);
                var office = UIMgr.Ins.OpenView<HeroMgrUI>();
                Wait(600);
                return (office.m_heroList1.ChildAt(0), () => office.m_deleteHeroList.numItems);
            case "more room for heroes":
                UIMgr.Ins.openTTWindow("?", rightCb: HeroCapacity.OfferMoreRoom);
                Wait(600);
                return (UiPath.Find("ttWindow.m_confirmBtn"), () => Net.getItemCount(E_ITEM_EASY.gem));
            case "a milestone":
                UIMgr.Ins.openDialog<CustomsUI>();
                Wait(600);
                int claimed = Claimed();
                return (UiPath.Find("CustomsUI.m_list[0].m_receiveBtn"), () => Claimed() - claimed);
            case "the level-up button":
                Player.Item(E_ITEM_EASY.gold, 50_000).Item(E_ITEM_EASY.heroExp, 200);
                string beginner = Player.Hero(ChangE);
                return (OpenGrowth(beginner).m_upgradeBtn, () => Net.getRoleInfo(beginner)!.level);
            default:
                throw new ArgumentException(target);
        }
    }

    /// <summary>The same for buttons that cost something as soon as they are tapped.</summary>
    private (UiObject Element, Func<object> State) PrepareCostly(string target)
    {
        switch (target)
        {
            case "ten summons":
                Player.Item(SummonStock.Row(SummonPools.High).item, 30);
                JumpTo<SummonUI>(E_SYSTEM_TYPE.Summon);
                return (UiPath.Find("SummonUI.m_tenBtn"), static () => SummonStock.OwnedTickets(SummonPools.High));
            case "the world boss":
                JumpTo<BossUI>(E_SYSTEM_TYPE.WorldBoss);
                return (UiPath.Find("BossUI.m_startChallenge"), static () => UIMgr.Ins.isOpen<BossUI>());
            case "the fight against the world boss":
                JumpTo<BossUI>(E_SYSTEM_TYPE.WorldBoss);
                Tap("BossUI.m_startChallenge", thenMs: 1500);
                return (UiPath.Find("ReadyUI.m_fightBtn"), static () => UIMgr.Ins.isOpen<ReadyUI>());
            case "a sweep":
                Player.Change(static account => account.Part<Server.ZoneState>().passed.Add(FirstStuffLevel));
                Player.Await(NetworkInstance.inst.PlayerZoneInfo);
                var instances = JumpTo<StuffUI>(E_SYSTEM_TYPE.Stuff);
                return (UiPath.Find("StuffUI.m_stuffList[0].m_btn"), () => instances.m_freeCount.text);
            case "an arena opponent":
                var arena = JumpTo<IntegralView>(E_SYSTEM_TYPE.JJC);
                return (UiPath.Find("IntegralView.m_integrals[0].m_challenge"), () => arena.m_freeCount.text);
            case "a trapped chest":
                EnterIsland(ExploreMapType.Treasure1);
                return (UiPath.Find("ExploreUI.m_dialogBox[0].m_open"), static () => NetworkExplore.inst.exploreInfo!.curMapNodeId);
            case "a healing place":
                EnterIsland(ExploreMapType.Hospital);
                return (UiPath.Find("ExploreUI.m_dialogBox[0].m_blessing"), static () => NetworkExplore.inst.exploreInfo!.curMapNodeId);
            case "the merchant's goods":
                EnterIsland(ExploreMapType.Shop);
                var buy = UiPath.Find("ExploreUI.m_dialogBox[0].m_goodsList[0].m_button");
                return (buy, () => buy.IsShown);
            default:
                throw new ArgumentException(target);
        }
    }

    private void EnterIsland(ExploreMapType kind)
    {
        JumpTo<ExploreUI>(E_SYSTEM_TYPE.Explore);
        Tap(ExpeditionSetup.CellOf(Player.StandBefore(kind)), thenMs: 1500);
    }

    private static int Claimed() => NetworkTask.inst.customTasks.Count(static task => task.rewarded);

    private HeroGrowthUI OpenGrowth(string uid)
    {
        var screen = UIMgr.Ins.OpenView<HeroGrowthUI>(view => view.onOpened([Net.getRoleInfo(uid)!], index: 0));
        Wait(600);
        return screen;
    }

    private HeroGrowthUI OpenTalents(string uid)
    {
        var screen = OpenGrowth(uid);
        Tap(screen.m_talentTag);
        return screen;
    }

    private SyncInfoUI OpenResonance() => JumpTo<SyncInfoUI>(E_SYSTEM_TYPE.Sync);

    private T JumpTo<T>(E_SYSTEM_TYPE feature) where T : UiComponent
    {
        OpenHub();
        UIMgr.Ins.jumpSystem((int)feature);
        Host.Until(static () => UIMgr.Ins.isOpen<T>(), what: $"{feature}");
        Wait(600);
        return UIMgr.Ins.getView<T>()!;
    }
}
