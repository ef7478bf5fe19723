using Main;
using Toybox.Client;

namespace Test;

/// <summary>Controls the battlefield of the test bench: skills are cast by hand instead of in turns, and no fight ends.</summary>
public sealed class TestBattleControl : SceneComponent
{
    /// <summary>Stored in the game's context, because several games can run in one process.</summary>
    private sealed class Holder
    {
        public TestBattleControl? Control;
    }

    /// <summary>By <see cref="TeamSide"/>.</summary>
    private readonly LineUpOnField[] lineUps = [new([], formation: 0), new([], formation: 0)];
    private BattleControl battle = null!;

    public static TestBattleControl testBattleControl =>
        GameContext.Current.Get<Holder>().Control ?? throw new InvalidOperationException("The test bench is not running.");

    public TestBattleUI? testUI;

    /// <summary>The side whose skill was tapped last.</summary>
    public TeamSide playSide;

    /// <summary>The skill that was tapped last.</summary>
    public SkillInfo? curSkill;

    protected override void OnWake() => GameContext.Current.Get<Holder>().Control = this;

    public void Create(BattleControl control)
    {
        battle = control;
        GameManager.isTest = true;
        UIMgr.Ins.OpenView<TestBattleUI>();
    }

    public void InitRoleTeam(IEnumerable<RoleInfo?> seats, int form) => Place(TeamSide.OwnSide, seats, form);
    public void InitEnemyTeam(IEnumerable<RoleInfo?> seats, int form) => Place(TeamSide.OtherSide, seats, form);

    /// <summary>Shows a fight whose turns never start: its fighters only act when a skill is tapped.</summary>
    public void ReadyStart()
    {
        var fight = BeginFight();
        BattleControl.battleUIExt?.StartBattle(fight).Forget();
    }

    public void OnSkillClick(TeamSide side, SkillInfo? skillInfo)
    {
        playSide = side;
        curSkill = skillInfo;
        StartOwnRound();
    }

    /// <summary>The test hero of the tapped side casts the skill, unless another cast hasn't ended yet.</summary>
    public void StartOwnRound()
    {
        if (battle.Fight is not { } fight) return;
        var hero = fight.teams[(int)playSide].rolesProp.Find(static fighter => fighter is { isDead: false, build.Info.isTestSkill: true });
        if (hero == null) return;
        if (curSkill == null) Log.Info("没有可执行的技能");
        else fight.Cast(hero, curSkill);
    }

    /// <summary>Clears the field, and closes the battle screen with everything that a cast has left on it.</summary>
    public void Clear()
    {
        battle.init();
        UIMgr.Ins.CloseView<BattleUI>();
    }

    private void Place(TeamSide side, IEnumerable<RoleInfo?> seats, int form)
    {
        var lineUp = new LineUpOnField([.. seats.Select(static role => role == null ? null : FighterBuild.Of(role))], form);
        lineUps[(int)side] = lineUp;
        if (battle.Fight == null)
        {
            battle.teams[(int)side].Clear();
            battle.CreateTeam(side, lineUp.Seats, form);
            return;
        }
        // The fighters of a running fight can't be changed, so the test continues in a new one.
        battle.init();
        BeginFight();
    }

    private Fight BeginFight()
    {
        var fight = new Fight(new()
        {
            Tables = BattleTables.Current, OwnSide = lineUps[(int)TeamSide.OwnSide], Waves = [lineUps[(int)TeamSide.OtherSide]],
            // The test has no rounds. The screen only shows this number.
            IsTest = true, MaxRound = 1,
        });
        fight.StepLog = Log.Info;
        battle.Begin(fight);
        return fight;
    }
}
