/*
 * Tests the hub's red dots against a running client and its server-backed player. The main theory
 * gives the player what a dot needs, opens the hub, and then repeats one matching action after
 * another until the dot goes out. IsShown reads the dot from the hub's controls, while
 * DoWhatTheDotMeans picks an action from the client's current data and reports whether it was
 * accepted. The remaining tests ask the rules behind the dots directly, for locked features, gear,
 * runes, talents and surplus heroes. Server data must have reached the client before a rule is
 * asked, so calls are awaited and the hub gets time to update.
 */
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>A red dot in the hub must lead to something that can be done, and disappear when it is done.</summary>
public sealed class RedDotTests : PlayerTest
{
    /// <summary>The id of a hero with three stars.</summary>
    private const int WeakHero = 30001;

    /// <summary>The most actions that one red dot may ask for.</summary>
    private const int MaxActions = 60;

    private static NetworkMgr Net => NetworkMgr.inst;

    /// <summary>
    /// Each dot listed here needs an arm in both IsShown and DoWhatTheDotMeans, which throw for any
    /// other. GiveWhatIsNeeded needs a case only if stage 30 and three hours of idling don't light
    /// the dot.
    /// </summary>
    [Theory]
    [InlineData(Dot.Summon), InlineData(Dot.HeroHall), InlineData(Dot.Beast), InlineData(Dot.Resonance), InlineData(Dot.Tower), InlineData(Dot.Arena)]
    [InlineData(Dot.Rent), InlineData(Dot.Road), InlineData(Dot.Story), InlineData(Dot.Heroes), InlineData(Dot.Milestones)]
    public void A_red_dot_appears_and_disappears_when_everything_is_done(Dot dot)
    {
        // After three hours, idle rewards can be claimed.
        Player.PassTime(TimeSpan.FromHours(3)).Stage(30);
        GiveWhatIsNeeded(dot);
        var hub = OpenHub();
        Wait(1500);
        Assert.True(IsShown(hub, dot));
        // One pass does one action, so a dot with several causes takes several passes. The dot may
        // stay lit through 60 actions; if it is still lit after the 60th, the assertion below
        // fails instead of looping forever.
        for (int actions = 0; IsShown(hub, dot); actions++)
        {
            Assert.True(actions < MaxActions, "The dot stays.");
            Assert.True(Player.Await(() => DoWhatTheDotMeans(dot)), "The dot leads to something that is refused.");
            // Actions can leave other screens open or the camera elsewhere, as the visit to the
            // tower does. The variable hub isn't assigned again, so the loop relies on the same
            // view object being shown after this.
            UIMgr.Ins.CloseScreens();
            StartUI.Open(StartUI.HomeArea);
            Wait(1500);
        }
    }

    [Fact]
    public void Locked_features_show_no_red_dot()
    {
        // Hero hall and resonance get what would light them, so that only their locks can keep
        // them dark.
        GiveWhatIsNeeded(Dot.HeroHall);
        GiveWhatIsNeeded(Dot.Resonance);
        Player.PassTime(TimeSpan.FromHours(3));
        OpenHub();
        Wait(1500);
        Dot[] unlocked = [Dot.Summon, Dot.Mail, Dot.Bag, Dot.Online, Dot.Story, Dot.Heroes];
        // Asks the rules instead of the hub's controls, which also covers dots that IsShown
        // doesn't know.
        Assert.DoesNotContain(Enum.GetValues<Dot>().Except(unlocked), RedDots.Current.IsLit);
    }

    [Fact]
    public void Gear_and_runes_show_no_red_dot_while_their_upgrades_are_locked()
    {
        // A fighter with gear and a rune, and everything that their upgrades cost.
        const int TemperingStone = 210;
        // Thirty levels and six stars are set before the gear is put on below, and the rune exists
        // before it is used.
        string hero = Player.Hero(WeakHero, level: 30, star: 6), rune = Player.Rune(6);
        Player.Item(E_ITEM_EASY.gold, 50_000_000).Item(TemperingStone, 500);
        Player.Change(static account =>
        {
            foreach (var piece in account.World.Tables.equipCfg.cfgData.Where(static piece => piece.lv == 4)) account.AddGear(piece.id, 2);
        });
        Assert.True(Player.Await(() => Net.okUseEquip(hero)) && Player.Await(() => Net.useRune(hero, rune, pos: 1)));
        Assert.True(Player.Await(() => Net.CommitFormation(formID: 0, [hero, "", "", "", ""], E_BATTLE_STAGE.Story)));
        // Read only after okUseEquip has succeeded, because the piece's id comes from what the
        // hero now wears.
        string piece = Net.getRoleInfo(hero)!.equipment[0];

        // Upgrades of gear are unlocked at stage 10, those of runes at stage 28.
        Assert.Equal([(false, false), (true, false), (true, true)], [DotsAt(stage: 9), DotsAt(stage: 10), DotsAt(stage: 28)]);

        (bool Gear, bool Rune) DotsAt(int stage)
        {
            // The array above calls this in order, so the stage only rises: 9, 10, 28. Nothing
            // else changes between the calls, which leaves the stage as the sole cause of a
            // different answer.
            Player.Stage(stage);
            return (UsefulStuff.checkEquipGrowth(piece), UsefulStuff.checkRuneGrowth(rune));
        }
    }

    [Fact]
    public void A_talent_that_the_hero_has_already_is_not_offered_for_his_second_place()
    {
        // The id of a talent's book is that of the talent plus 300.
        const int KnownTalent = 1, OtherTalent = 20, FirstBook = 300;
        string hero = Player.Stage(75).Hero(WeakHero, star: 9);
        // The bag now has book 301 only, and its talent 1 is in the hero's first place. Book 320
        // for talent 20, added next, is what makes the dot appear.
        Player.Item(FirstBook + KnownTalent, 1).Change(account => account.Hero(hero).talent_id_1 = KnownTalent);
        Assert.False(UsefulStuff.checkRoleTalentRed(hero));
        Player.Item(FirstBook + OtherTalent, 1);
        Assert.True(UsefulStuff.checkRoleTalentRed(hero));
        const int SecondPlace = 2;
        var study = UIMgr.Ins.OpenView<TalentStudyUI>(view => view.onOpened(new(Net.getRoleInfo(hero)!), SecondPlace));
        Assert.Equal(OtherTalent, study.m_talentID);
        Wait(600);
        // The second section of the list has the talents that aren't recommended for the hero.
        Assert.True(UiReader.IsVisible(((talentList)study.m_talentList.ChildAt(1)).m_talentList.ChildAt(study.otherIDs.IndexOf(OtherTalent))));
    }

    [Fact]
    public void A_hero_who_is_needed_for_a_fighters_next_star_is_not_proposed_for_dismissal()
    {
        string[] heroes = [.. Enumerable.Range(0, 3).Select(_ => Player.Hero(WeakHero, star: 1))];
        Assert.True(Player.Await(() => Net.CommitFormation(formID: 0, [heroes[0], "", "", "", ""], E_BATTLE_STAGE.Story)));
        // Makes sure that the star can be paid with these copies. Otherwise no copy would have to
        // be kept back and the check below would prove nothing.
        Assert.True(HeroBadges.CanPayStar(heroes[0]));
        // The first hero fights, the second is needed for his next star.
        var surplus = HeroBadges.Surplus(Net.m_httpRoleInfo!);
        // Of the two copies that don't fight, the earlier one is kept and only the last is
        // surplus, so the order in which the heroes were added matters here.
        Assert.Equal([false, false, true], heroes.Select(uid => surplus.Exists(hero => hero.id == uid)));
    }

    [Fact]
    public void A_hero_who_was_removed_from_one_line_up_is_not_proposed_as_material()
    {
        Player.Team(100);
        // Taken before the line-up shrinks to one hero, so that the check still covers the four
        // who were removed.
        string[] team = Net.m_HttpFormationData![E_BATTLE_STAGE.Story].heros;
        Assert.True(Player.Await(() => Net.CommitFormation(formID: 0, [team[0], "", "", "", ""], E_BATTLE_STAGE.Story)));
        Assert.DoesNotContain(team, static uid => HeroBadges.IsSpare(Net.getRoleInfo(uid)!, CostKind.AnyHero));
    }

    /// <summary>
    /// The summon dot counts as shown only if both the building and the main button show it. If
    /// just one goes out, the loop above regards the dot as gone.
    /// </summary>
    private static bool IsShown(StartUI hub, Dot dot) => dot switch
    {
        Dot.Summon => hub.m_zh.m_red.visible && hub.m_mainBtn.m_rednewState.SelectedPage == "red",
        Dot.HeroHall => hub.m_yxcz.m_red.visible,
        Dot.Beast => hub.m_sqgf.m_red.visible,
        Dot.Resonance => hub.m_wg.m_red.visible,
        Dot.Tower => hub.m_wjjq.m_red.visible,
        Dot.Arena => hub.m_jjc.m_red.visible,
        Dot.Rent => hub.m_rentRed.visible,
        Dot.Road => hub.m_growBtn.m_rednewState.SelectedPage == "red",
        Dot.Story => hub.m_storyBtn.m_rednewState.SelectedPage == "red",
        Dot.Heroes => hub.m_heroBtn.m_rednewState.SelectedPage == "red",
        Dot.Milestones => hub.m_mapUI.m_customButton.m_status.SelectedPage == "red",
        _ => throw new ArgumentOutOfRangeException(nameof(dot), dot, "No test uses this dot."),
    };

    private void GiveWhatIsNeeded(Dot dot)
    {
        // Adds the price of one slot, the next one, in the currency that costType 2 spends.
        if (dot == Dot.Resonance) Player.Item(E_ITEM_EASY.syncStone, ResonanceState.NextSlot.cost2);
        if (dot == Dot.Beast) Player.Team(100);
        if (dot != Dot.HeroHall) return;
        // Up to thirty heroes, none is proposed for dismissal.
        for (int i = 0; i < 31; i++) Player.Hero(WeakHero);
    }

    /// <summary>Does one of the things to which the red dot points. Returns whether it was accepted.</summary>
    private static async Task<bool> DoWhatTheDotMeans(Dot dot) => dot switch
    {
        Dot.Summon => await Draw(),
        Dot.HeroHall => await DismissWeakHero(),
        Dot.Beast => await AdvanceBeast(Net.m_httpBeastInfo!.First(static beast => new BeastStep(beast).CanAdvance)),
        // The costs are 1 for diamonds and 2 for resonance stones.
        Dot.Resonance => await Net.unlockSyncCell(costType: 2),
        Dot.Tower => await VisitTower(),
        Dot.Arena => await FightInArena(),
        Dot.Rent => await Net.claimRentReward(rentType: 1),
        Dot.Road => await AdvanceOnRoad(Net.m_httpGrowRoadInfo!),
        Dot.Story => await ClaimIdle(),
        Dot.Heroes => await ImproveHero(
            Net.m_httpRoleInfo!.First(static hero => UsefulStuff.checkHeroInForm(hero.id) && UsefulStuff.checkRoleRed(hero.id))),
        Dot.Milestones => await NetworkTask.inst.ReceiveReward([NetworkTask.inst.customTasks.First(NetworkTask.IsClaimable).id]) != null,
        _ => throw new ArgumentOutOfRangeException(nameof(dot), dot, "No test uses this dot."),
    };

    /// <summary>
    /// Takes a single hero who isn't in a line-up, so the loop comes back here until the hall's dot
    /// is out. First throws if no such hero is left.
    /// </summary>
    private static Task<bool> DismissWeakHero()
    {
        var hero = Net.m_httpRoleInfo!.First(static hero => hero.heroId == WeakHero && !UsefulStuff.checkHeroInForm(hero.id));
        return Net.deleteHero([hero.id]);
    }

    private static async Task<bool> Draw()
    {
        int pool = Net.m_httpSummonInfoDic.Keys.First(SummonStock.HasRedDot);
        bool isDrawn = await Net.getSummonResult(pool, count: 1) != null;
        // Fetches the pool's state again after the draw, so that its dot is judged by new data.
        // The result of the draw is kept apart, since this call doesn't decide whether it was
        // accepted.
        await Net.getSummonInfo(pool);
        return isDrawn;
    }

    /// <summary>
    /// A beast at level 0 isn't owned yet and is claimed through a finished task; from level 1 on
    /// it is upgraded.
    /// </summary>
    private static Task<bool> AdvanceBeast(HttpBeastInfo beast) => beast.level > 0
        ? Net.UpgradeBeast(beast.beast_id)
        : Net.ClaimBeast(beast.beast_id, beast.Tasks.First(NetworkTask.IsClaimable).id);

    /// <summary>
    /// The visit itself is the action, so nothing can be refused. The scene loads over time, hence
    /// the wait for its screen.
    /// </summary>
    private static async Task<bool> VisitTower()
    {
        StartMgr.inst.LoadTower();
        await Engine.GameTask.WaitUntil(UIMgr.Ins.isOpen<TowerUI>);
        return true;
    }

    private static async Task<bool> FightInArena()
    {
        var arena = NetworkIntegral.inst;
        // Opening the screen loads its data.
        UIMgr.Ins.OpenView<IntegralView>().close();
        // Chests that are ready come before another fight, one per call. Find gives null when
        // there is none, and the pattern then falls through to the fight.
        if (arena.fightReward.Find(static chest => chest is { valid: true, received: false }) is { } chest)
            return await arena.OnOpenTreasure(chest.totalFightCount);
        // The opponent is set before the result is reported. No battle is played; a win is
        // reported directly.
        arena.challenged = arena.challengeList[0];
        return await arena.OnIntegralChallenge(isWin: true) != null;
    }

    private static Task<bool> AdvanceOnRoad(HttpGrowRoadInfo road)
    {
        // Finished tasks come first, then the daily reward. The rank is raised only when neither
        // is left.
        if (road.Tasks.Find(NetworkTask.IsClaimable) is { } task) return Net.ClaimGrowTask(task.id);
        return road.HasDailyReward ? Net.ClaimGrowDaily() : Net.UpgradeGrowRank();
    }

    private static async Task<bool> ClaimIdle()
    {
        // Free quick claims come first.
        bool isClaimed = Net.checkAfkFreeCount() > 0 ? await Net.ClaimQuickReward() != null : await Net.ClaimAfkReward() != null;
        // Runs after either kind of claim, so that the next look at the dot uses the new idle
        // state.
        await Net.RefreshAfk();
        return isClaimed;
    }

    /// <summary>Puts on better gear, or raises the hero's level or rank.</summary>
    private static Task<bool> ImproveHero(HttpRoleInfo hero)
    {
        // The caller chose a hero with a red dot, so if neither level nor rank causes it, better
        // gear is taken to be the reason.
        if (!UsefulStuff.checkRoleUpgradeRed(hero.id)) return Net.okUseEquip(hero.id);
        var step = HeroStep.Of(hero);
        // A step with a rank must go through the rank call; only without one does Levels say how
        // far to raise the hero.
        return step.Rank != null ? Net.heroRankUp(hero.id) : Net.heroLvUp(hero.id, step.Levels);
    }
}
