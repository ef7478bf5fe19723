using Test;
using Toybox.Client;

namespace Main;

/// <summary>
/// The screen of the test bench for skills: one hero on each side, two other heroes behind him as targets ("dummies"), and a button for every skill.
/// </summary>
public partial class TestBattleUI
{
    private const int DummyHeroId = 10602;
    private const double EndPauseSeconds = .5;

    /// <summary>Seats are counted from 0: the hero stands in the middle, and the dummies in the last row.</summary>
    private const int HeroSeat = 4;
    private static readonly int[] DummySeats = [6, 8];

    /// <summary>The formation of both sides.</summary>
    public const int form = 0;

    /// <summary>The heroes of each side, by seat.</summary>
    public readonly RoleInfo?[] selfRoleInfos = new RoleInfo?[FieldPlan.Seats], otherRoleInfos = new RoleInfo?[FieldPlan.Seats];

    /// <summary>All heroes and enemies that can be chosen.</summary>
    public List<RoleProperties> roleInfos = [];

    /// <summary>The hero that was tapped last.</summary>
    public RoleProperties? curSelectedRole;

    /// <summary>Null until the first start.</summary>
    public Action<TeamSide, SkillInfo?>? onSkillClick;

    private static TestBattleControl Control => TestBattleControl.testBattleControl;

    public override void onStart()
    {
        base.onStart();
        m_self.FillRow = m_other.FillRow = OnRoleRender;
        m_self.MakeVirtual();
        m_other.MakeVirtual();
        m_selfSkillList.FillRow = m_otherSkillList.FillRow = OnSkillRender;
        m_self.RowTapped.Add(OnSelfClick);
        m_other.RowTapped.Add(OnOtherClick);
        m_selfSkillList.RowTapped.Add(OnSelfSkillClick);
        m_otherSkillList.RowTapped.Add(OnOtherSkillClick);
        m_selfRole.onClick.Add(OnSelfRoleClick);
        m_otherRole.onClick.Add(OnOtherRoleClick);
        m_clearBtn.onClick.Add(OnClearButton);
        m_startBtn.onClick.Add(OnStart);
        m_exitBtn.onClick.Add(OnEnd);
        DrawOrder = 1000; // above the battle screen
    }

    public override void onOpened()
    {
        Control.testUI = this;
        roleInfos = CfgMgr.inst.roleCfg.cfgData;
        m_self.numItems = m_other.numItems = roleInfos.Count;
        ShowStatus(isStarted: false);
    }

    // ---- choosing heroes and skills ----

    public void OnRoleRender(int index, UiObject cell) => InitRoleNode((TestRow)cell, roleInfos[index]);

    public void OnSkillRender(int index, UiObject cell) => InitSkillNode((TestRow)cell, BattleTables.Current.Skill(curSelectedRole!.Skill[index]));

    public static void InitRoleNode(TestRow label, RoleProperties role) => Fill(label, role.name, role.pic + "_draw", role);

    public static void InitSkillNode(TestRow label, SkillInfo? skill) => Fill(label, skill?.name ?? "", skill?.icon, skill);

    public void OnSelfClick(UiEventArgs args) => ChooseHero(args, m_selfSkillList, selfRoleInfos);
    public void OnOtherClick(UiEventArgs args) => ChooseHero(args, m_otherSkillList, otherRoleInfos);

    /// <summary>A tap on a side's test hero removes him.</summary>
    public void OnSelfRoleClick() => PlaceTestHero(selfRoleInfos, hero: null);
    public void OnOtherRoleClick() => PlaceTestHero(otherRoleInfos, hero: null);

    public static HttpRoleInfo CreateHttpRole(RoleProperties role) =>
        new() { heroId = role.id, name = role.name, quality = (int)role.Quality, camp = (int)role.Camp, level = 1 };

    /// <summary>Creates a dummy.</summary>
    public static RoleInfo CreateTestRole() => new(CreateHttpRole(CfgMgr.inst.roleCfg.cfgDic[DummyHeroId]));

    private void ChooseHero(UiEventArgs tap, UiList skills, RoleInfo?[] seats)
    {
        curSelectedRole = DataOf<RoleProperties>(tap);
        if (curSelectedRole == null) return;
        skills.numItems = curSelectedRole.Skill.Length;
        foreach (int seat in DummySeats) seats[seat] = CreateTestRole();
        PlaceTestHero(seats, new(CreateHttpRole(curSelectedRole)) { isTestSkill = true });
    }

    /// <summary>Places a side's test hero on the field and shows his label. If the hero is null, it removes both.</summary>
    private void PlaceTestHero(RoleInfo?[] seats, RoleInfo? hero)
    {
        seats[HeroSeat] = hero;
        bool isOwn = seats == selfRoleInfos;
        if (isOwn) Control.InitRoleTeam(seats, form);
        else Control.InitEnemyTeam(seats, form);

        var label = isOwn ? m_selfRole : m_otherRole;
        if (hero == null) label.visible = false;
        else InitRoleNode(label, hero.cfg);
    }

    // ---- running the test ----

    public void OnStart()
    {
        Control.ReadyStart();
        onSkillClick = Control.OnSkillClick;
        ShowStatus(isStarted: true);
    }

    public void OnSelfSkillClick(UiEventArgs args) => onSkillClick?.Invoke(TeamSide.OwnSide, DataOf<SkillInfo>(args));
    public void OnOtherSkillClick(UiEventArgs args) => onSkillClick?.Invoke(TeamSide.OtherSide, DataOf<SkillInfo>(args));

    /// <summary>Removes the test heroes and everything that their skills have left on the field.</summary>
    public void OnClear()
    {
        Control.Clear();
        OnSelfRoleClick();
        OnOtherRoleClick();
    }

    public void OnClearButton()
    {
        OnClear();
        ReopenBattleScreen(own: null, other: null);
    }

    /// <summary>After a pause, puts the same heroes back with full health.</summary>
    public void OnEnd()
    {
        var (own, other) = (selfRoleInfos[HeroSeat], otherRoleInfos[HeroSeat]);
        OnClear();
        touchable = false;
        // In unscaled time: at speed 0, the screen would never accept touches again.
        Tween.Wait(EndPauseSeconds, () =>
        {
            touchable = true;
            ShowStatus(isStarted: false);
            ReopenBattleScreen(own, other);
        }).Unscaled();
    }

    /// <summary>Places the heroes again, because their health bars were closed with the old battle screen.</summary>
    private void ReopenBattleScreen(RoleInfo? own, RoleInfo? other)
    {
        UIMgr.Ins.OpenView<BattleUI>();
        // "m_set_2" has the box that hides the battle screen. If it is ticked, the new screen is hidden, too.
        m_set_2.OnSetUI();
        PlaceTestHero(selfRoleInfos, own);
        PlaceTestHero(otherRoleInfos, other);
    }

    private void ShowStatus(bool isStarted)
    {
        m_status.SelectedPage = isStarted ? "Start" : "Ready";
        m_selfSkill.SelectedPage = m_otherSkill.SelectedPage = isStarted ? "show" : "hide";
        m_selfControl.SelectedPage = m_otherControl.SelectedPage = isStarted ? "hide" : "show";
    }

    private static T? DataOf<T>(UiEventArgs tap) where T : class => (tap.Data as UiObject)?.data as T;

    /// <param name="data">The hero or skill that a tap on the row chooses.</param>
    private static void Fill(TestRow row, string name, string? picture, object? data)
    {
        row.title = name;
        row.icon = UsefulStuff.toKitUrl(picture);
        row.data = data;
        row.visible = true;
    }
}
