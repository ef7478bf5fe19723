using Main;

namespace Toybox.Client;

/// <summary>
/// Shows a fight on the battlefield: places the line-ups, advances the fight
/// in game time, and displays its events. It contains no battle rules.
/// </summary>
public sealed partial class BattleControl : SceneComponent
{
    public const string SpeedKey = "BattleSpeed";
    private const float LastBlowsSpeed = .5f;
    private const double StepSeconds = .5;

    private sealed class Instance
    {
        public BattleControl? Now;
        public BattleUI? Screen;
    }

    private readonly Dictionary<BattleProperties, FieldRole> roles = [];
    private bool isShowing, isOut, hasStarted, isGameSkip;

    public static BattleControl? Current => GameContext.Current.Get<Instance>().Now;
    public static BattleControl Inst => Current ?? throw new InvalidOperationException("There is no battlefield.");

    /// <summary>True when the fight on the field is over and was lost only because the rounds ran out.</summary>
    public static bool IsLostByRounds => Current?.Fight?.Result is { IsLostByRounds: true };

    /// <summary>The battle screen, while it is open.</summary>
    public static BattleUI? battleUIExt
    {
        get => GameContext.Current.Get<Instance>().Screen;
        set => GameContext.Current.Get<Instance>().Screen = value;
    }

    /// <summary>How fast the player wants to see fights.</summary>
    public static float TimeScale
    {
        get => Math.Max(1, Preferences.GetFloat(SpeedKey, 0));
        set => Preferences.SetFloat(SpeedKey, value);
    }

    public Camera? mainCamera;

    /// <summary>The parent of flying projectiles.</summary>
    public SceneObject? effectBox;

    /// <summary>The player's team, then the enemy's.</summary>
    public TeamControl[] teams = [];

    /// <summary>Handles heroes being dragged between seats, while a screen for the line-up is open; otherwise null.</summary>
    public LineUpBoard? LineUp;

    public BattleCameraControl battleCameraControl { get; private set; } = null!;
    public Fight? Fight { get; private set; }
    public BattleMode? mode { get; private set; }

    /// <summary>All fighters on the field.</summary>
    public IEnumerable<FieldRole> Roles => teams.SelectMany(static team => team.Roles);

    protected override void OnWake()
    {
        GameContext.Current.Get<Instance>().Now = this;
        battleCameraControl = mainCamera!.Object.Get<BattleCameraControl>()!;
    }

    protected override void OnDestroyed()
    {
        var here = GameContext.Current.Get<Instance>();
        if (here.Now == this) here.Now = null;
    }

    /// <summary>Prepares the field for arranging the line-up.</summary>
    public void init()
    {
        Clear();
        foreach (var team in teams)
        {
            team.Form(0);
            foreach (var seat in team.seats) seat.OnReady();
        }
    }

    /// <summary>Shows the enemies of the first wave.</summary>
    public void InitEnemyFormation()
    {
        mode = BattleModes.Ins[StartMgr.inst.stage];
        if (mode.Enemies() is [var first, ..]) CreateTeam(TeamSide.OtherSide, first.Seats, first.Formation);
    }

    /// <summary>Shows a line-up. Fighters who were already on the field get no new entrance animation.</summary>
    public void CreateTeam(TeamSide side, IReadOnlyList<FighterBuild?> builds, int formation)
    {
        var team = teams[(int)side];
        var before = team.Roles.Select(static role => Identity(role.build)).ToHashSet();
        team.Form(formation);
        for (int i = 0; i < team.seats.Length; i++)
        {
            var seat = team.seats[i];
            if (builds[i] is not { } build) seat.Clear();
            else if (seat.role is { } there && Identity(there.build) is var known && known.Equals(Identity(build))) seat.ResetPlace();
            else seat.Init(build, isNew: !before.Contains(Identity(build)));
        }
        // The player's own heroes stay on their tiles while he arranges them.
        if (side == TeamSide.OtherSide) team.SpreadOut(battleCameraControl);
    }

    /// <summary>Starts the fight with the line-up that the player has arranged.</summary>
    public void ReadyStart(LineUpOnField own, ulong seed)
    {
        mode ??= BattleModes.Ins[StartMgr.inst.stage];
        Begin(mode.Begin(own, seed));
        CheckPlayPlot().Forget("the start of a fight");
    }

    /// <summary>Connects a fight to the fighters on the field.</summary>
    public void Begin(Fight fight)
    {
        FreePicturesSoon().Forget();
        Fight = fight;
        (isShowing, isOut, hasStarted, isGameSkip) = (true, false, false, false);
        fight.Happened += OnHappened;
        foreach (var team in teams)
            foreach (var seat in team.seats) seat.OnFight();
        Bind(fight.teams[0], isNew: false);
        Bind(fight.teams[1], isNew: false);
        foreach (var team in teams) team.SpreadOut(battleCameraControl, StepSeconds);
        battleUIExt?.Init();
    }

    /// <summary>Frees cached pictures once the formation screen has faded: a fight needs the memory, and opens no screens.</summary>
    private static async Task FreePicturesSoon()
    {
        await GameTask.Delay(1200);
        GameContext.Current.Get<ProgramControl>().FreePictures();
    }

    /// <summary>Calculates the rest of the fight immediately, with its real result.</summary>
    public void Skip()
    {
        if (Fight is not { Result: null } || !isShowing) return;
        isGameSkip = true;
        if (hasStarted) RunWithoutView(() => Fight.RunToEnd());
    }

    /// <summary>Continues a fight that was paused between two waves. A skipped fight runs to its next pause immediately.</summary>
    public void Release()
    {
        if (Fight is not { Result: null }) return;
        if (isGameSkip) RunWithoutView(Fight.Resume);
        else Fight.Resume();
    }

    /// <summary>Removes all fighters from the field.</summary>
    public void Clear()
    {
        if (Fight != null) Fight.Happened -= OnHappened;
        Fight = null;
        roles.Clear();
        battleCameraControl.maskControl?.Off();
        foreach (var team in teams) team.Clear();
        foreach (var flying in effectBox!.Children.ToArray()) flying.Destroy();
    }

    protected override void OnFrame() => Fight?.Advance(GameClock.Current.FrameSeconds * 1000);

    private void RunWithoutView(Action run)
    {
        isShowing = false;
        GameClock.Current.TimeScale = 1;
        run();
        isShowing = true;
        ShowOutcome();
    }

    private async Task CheckPlayPlot()
    {
        var started = Fight!;
        await BattleStory.Ins.Play(StartMgr.inst.stage, atEnd: false);
        if (battleUIExt is { } screen) await screen.StartBattle(started);
        // The player may have left meanwhile.
        if (Fight != started) return;
        GameClock.Current.TimeScale = TimeScale;
        started.Start();
        hasStarted = true;
        if (isGameSkip) Skip();
    }

    private void Bind(FightTeam side, bool isNew)
    {
        var seats = teams[(int)side.side].seats;
        foreach (var seat in seats)
            if (!side.rolesProp.Exists(fighter => fighter.seatId == seat.seatId)) seat.Clear();
        foreach (var fighter in side.rolesProp)
        {
            var seat = seats[fighter.seatId];
            var role = !isNew && seat.role is { } there && Shows(there, fighter) ? there : seat.Init(fighter.build, isNew);
            role.prop = fighter;
            roles[fighter] = role;
        }
    }

    /// <summary>Whether the figure already shows this fighter, or was placed for him while the line-up was arranged.</summary>
    private bool Shows(FieldRole role, BattleProperties fighter) =>
        role.prop?.Fight == Fight ? role.prop == fighter : !role.isDead && Identity(role.build).Equals(Identity(fighter.build));

    private FieldRole? Of(BattleProperties? fighter) => fighter == null ? null : roles.GetValueOrDefault(fighter);

    /// <summary>A player's hero is identified by his record's id, an enemy by his hero id.</summary>
    private static object Identity(FighterBuild build) => build.Info?.m_httpInfo?.id is { Length: > 0 } uid ? uid : build.HeroId;
}

/// <summary>Plays the dialogues before and after the fights that have them.</summary>
public class BattleStory
{
    public static BattleStory Ins => GameContext.Current.Get<BattleStory>();

    /// <summary>Completes when the dialogue is over.</summary>
    public virtual Task Play(E_BATTLE_STAGE stage, bool atEnd) => Task.CompletedTask;
}
