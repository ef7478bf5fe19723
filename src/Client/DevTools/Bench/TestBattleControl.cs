using Main;
using Toybox.Client;

namespace Test;

/// <summary>Controls the battlefield of the test bench: skills are cast by hand instead of in turns, and no fight ends.</summary>
public sealed class TestBattleControl : SceneComponent
{
    private sealed class Instance
    {
        public TestBattleControl? Now;
    }

    private readonly LineUpOnField[] sides = [new([], 0), new([], 0)];
    private BattleControl field = null!;

    public static TestBattleControl testBattleControl =>
        GameContext.Current.Get<Instance>().Now ?? throw new InvalidOperationException("The test bench is not running.");

    public TestBattleUI? testUI;

    /// <summary>The side whose skill was tapped last.</summary>
    public TeamSide playSide;

    public SkillInfo? curSkill;

    protected override void OnWake() => GameContext.Current.Get<Instance>().Now = this;

    public void Create(BattleControl control)
    {
        field = control;
        GameManager.isTest = true;
        UIMgr.Ins.OpenView<TestBattleUI>();
    }

    public void InitRoleTeam(IEnumerable<RoleInfo?> seats, int form) => Place(TeamSide.OwnSide, seats, form);
    public void InitEnemyTeam(IEnumerable<RoleInfo?> seats, int form) => Place(TeamSide.OtherSide, seats, form);

    public void ReadyStart()
    {
        var fight = Begin();
        BattleControl.battleUIExt?.StartBattle(fight).Forget();
    }

    public void OnSkillClick(TeamSide side, SkillInfo? skillInfo)
    {
        playSide = side;
        curSkill = skillInfo;
        StartOwnRound();
    }

    /// <summary>The side's test hero casts the skill, unless another cast is under way.</summary>
    public void StartOwnRound()
    {
        if (field.Fight is not { } fight) return;
        var hero = fight.teams[(int)playSide].rolesProp.Find(static fighter => fighter is { isDead: false, build.Info.isTestSkill: true });
        if (hero == null) return;
        if (curSkill == null) Log.Info("没有可执行的技能");
        else fight.Cast(hero, curSkill);
    }

    /// <summary>Clears the field, and closes the battle screen with everything that a cast has left on it.</summary>
    public void Clear()
    {
        field.init();
        UIMgr.Ins.CloseView<BattleUI>();
    }

    private void Place(TeamSide side, IEnumerable<RoleInfo?> seats, int form)
    {
        var lineUp = new LineUpOnField([.. seats.Select(static role => role == null ? null : FighterBuild.Of(role))], form);
        sides[(int)side] = lineUp;
        if (field.Fight == null)
        {
            field.teams[(int)side].Clear();
            field.CreateTeam(side, lineUp.Seats, form);
            return;
        }
        // The fighters of a running fight can't be changed, so the test continues in a new one.
        field.init();
        Begin();
    }

    private Fight Begin()
    {
        var fight = new Fight(new() { Tables = BattleTables.Current, OwnSide = sides[0], Waves = [sides[1]], IsTest = true, MaxRound = 1 });
        fight.StepLog = Log.Info;
        field.Begin(fight);
        return fight;
    }
}
