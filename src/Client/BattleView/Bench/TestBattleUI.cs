/*
 * Keeps one picked hero per side and turns the picks into line-ups on demand. While the page is
 * "Start", a new pick goes into a fresh fight; on other pages it is only placed on the field.
 * Begin listens to the fight's events so that Cast accepts one skill at a time, and End rebuilds
 * both sides from the same picks. A separate class at the end handles the visibility of the battle
 * screen and the clock's speed.
 */
using Toybox.Client;

namespace Main;

/// <summary>
/// The test bench for skills: one hero on each side, two dummies beside him, and every skill at a tap. Nobody dies of a blow and
/// no fight ends.
/// </summary>
public partial class TestBattleUI
{
    /// <summary>
    /// Dummy and FirstHero are ids in the hero table; HeroSeat, like DummySeats, is an index into
    /// the seats that Team fills.
    /// </summary>
    private const int Dummy = 10602, FirstHero = 10001, HeroSeat = 4;
    private static readonly int[] DummySeats = [6, 8];

    // The hero of each side.
    private readonly RoleProperties?[] picks = new RoleProperties?[2];
    /// <summary>
    /// True from a cast until the fight reports SkillEnded, or until Begin resets it.
    /// </summary>
    private bool isCasting;

    /// <summary>
    /// Indexed by TeamSide, so the order must match that of picks.
    /// </summary>
    private TestRow[] Labels => [m_selfRole, m_otherRole];

    public override void onStart()
    {
        base.onStart();
        // False sorts before true, so ids from 10001 up come first and lower ones, such as 9999,
        // go to the end.
        RoleProperties[] heroes = [.. CfgMgr.inst.roleCfg.cfgData.OrderBy(static row => row.id < FirstHero)];
        foreach (var (list, side) in new[] { (m_self, TeamSide.OwnSide), (m_other, TeamSide.OtherSide) })
        {
            list.SetVirtual();
            list.itemRenderer = (index, item) => Fill((TestRow)item, heroes[index].name, heroes[index].icon, heroes[index]);
            list.numItems = heroes.Length;
            // The tapped row carries its hero in data, where Fill put it; the cast relies on that.
            list.onClickItem.Add(tap => Pick(side, (RoleProperties)((UiObject)tap.data!).data!));
        }
        foreach (var (list, side) in new[] { (m_selfSkillList, TeamSide.OwnSide), (m_otherSkillList, TeamSide.OtherSide) })
            list.onClickItem.Add(tap => Cast(side, (SkillInfo)((UiObject)tap.data!).data!));
        m_selfRole.onClick.Add(() => Pick(TeamSide.OwnSide, null));
        m_otherRole.onClick.Add(() => Pick(TeamSide.OtherSide, null));
        m_startBtn.onClick.Add(Begin);
        m_exitBtn.onClick.Add(End);
        m_clearBtn.onClick.Add(Clear);
        sortingOrder = 1000;
    }

    /// <summary>Puts a hero on a side, or takes him away.</summary>
    public void Pick(TeamSide side, RoleProperties? hero)
    {
        picks[(int)side] = hero;
        var label = Labels[(int)side];
        label.visible = hero != null;
        if (hero != null) Fill(label, hero.name, hero.icon, hero);
        if (m_status.selectedPage == "Start") Begin();
        else BattleControl.Inst.Place(side, Team(side).Seats, 0);
    }

    /// <summary>Starts a test: from now on skills are cast.</summary>
    public void Begin()
    {
        // A restart can cut off a skill whose end is then not reported; without this reset,
        // casting could stay blocked.
        isCasting = false;
        var fight = new Fight(new() { Tables = BattleTables.Current, Own = Team(TeamSide.OwnSide), Waves = [Team(TeamSide.OtherSide)], IsTest = true, MaxRound = 2 });
        // SkillEnded clears the flag, and other events leave it as it is.
        fight.Happened += what => isCasting &= what is not SkillEnded;
        BattleControl.Inst.Begin(fight);
        ShowSkills(m_selfSkillList, TeamSide.OwnSide);
        ShowSkills(m_otherSkillList, TeamSide.OtherSide);
        m_status.selectedPage = "Start";
    }

    /// <summary>Casts a skill, unless another one is under way.</summary>
    public void Cast(TeamSide side, SkillInfo skill)
    {
        var fight = BattleControl.Inst.fight;
        // Without a picked hero, seat 4 is empty and the tap does nothing.
        if (isCasting || fight?.teams[(int)side].rolesProp.Find(static fighter => fighter.seatId == HeroSeat) is not { } user) return;
        // Set before the call, so that a SkillEnded raised during it isn't overwritten.
        isCasting = true;
        fight.Cast(user, skill);
    }

    /// <summary>The same heroes stand there again, unhurt.</summary>
    private void End()
    {
        BattleControl.Inst.init();
        // Must precede the loop, because Pick would start a new fight while the page is still
        // "Start".
        m_status.selectedPage = "Ready";
        for (int side = 0; side < picks.Length; side++) Pick((TeamSide)side, picks[side]);
    }

    private void Clear()
    {
        // Emptied first, so that End picks null for both sides, which hides the labels and leaves
        // just the dummies.
        Array.Clear(picks);
        End();
    }

    private LineUpOnField Team(TeamSide side)
    {
        var seats = new FighterBuild?[FieldPlan.Seats];
        foreach (int seat in DummySeats) seats[seat] = Build(Dummy);
        if (picks[(int)side] is { } hero) seats[HeroSeat] = Build(hero.id);
        return new(seats, 0);
    }

    private void ShowSkills(UiList list, TeamSide side)
    {
        // No hero gives an empty list, and OfType drops skills that the lookup returns as null.
        SkillInfo[] skills = [.. (picks[(int)side]?.Skill ?? []).Select(BattleTables.Current.Skill).OfType<SkillInfo>()];
        list.Show<TestRow, SkillInfo>(skills, static (row, skill) => Fill(row, skill.name, skill.icon, skill));
    }

    private static void Fill(TestRow row, string name, string picture, object what) => (row.title, row.icon, row.data) = (name, picture, what);

    private static FighterBuild Build(int hero)
    {
        var row = UsefulStuff.toRoleCfg(hero);
        return FighterBuild.Of(new RoleInfo(new HttpRoleInfo { heroId = hero, name = row.name, quality = (int)row.Quality, camp = (int)row.Camp, level = 1 }));
    }
}

/// <summary>Hides the battle screen, and changes the speed of the test.</summary>
public partial class SetControl
{
    public override void onStart()
    {
        base.onStart();
        m_hideUI.onChanged.Add(() =>
        {
            if (BattleControl.battleUIExt is { } screen) screen.visible = !m_hideUI.selected;
        });
        m_timeScale.onChanged.Add(() =>
        {
            // With the invariant culture, "0.5" parses the same on every system; text that isn't a
            // number leaves the speed unchanged.
            if (float.TryParse(m_timeScale.text, System.Globalization.CultureInfo.InvariantCulture, out float speed)) GameClock.Current.TimeScale = speed;
        });
    }
}
