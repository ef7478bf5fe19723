using Main;

namespace Toybox.Client;

/// <summary>
/// Shows a fight on the battlefield: places the line-ups, advances the fight in game time, and displays its events. It contains no battle
/// rules. A "role" is a fighter as the player sees him, while <see cref="BattleProperties"/> is the same fighter in the rules.
/// </summary>
public sealed partial class BattleControl : SceneComponent
{
    /// <summary>The preference that stores <see cref="TimeScale"/>.</summary>
    public const string SpeedKey = "BattleSpeed";
    /// <summary>The speed of the rest of the turn in which the last enemy is defeated.</summary>
    private const float SlowMotion = .5f;
    /// <summary>How long the fighters take to move apart when the fight begins.</summary>
    private const double SpreadSeconds = .5;

    /// <summary>Stored in the <see cref="GameContext"/> and not in static fields, because tests run several games at once.</summary>
    private sealed class Instance
    {
        public BattleControl? Current;
        public BattleUI? Screen;
    }

    private readonly Dictionary<BattleProperties, FieldRole> roles = [];

    /// <summary>False while a part of the fight is calculated without being shown.</summary>
    private bool isShowing;
    /// <summary>Whether the end of the fight has been shown and reported.</summary>
    private bool isOut;
    private bool hasStarted;
    /// <summary>Whether the player has skipped the fight.</summary>
    private bool isGameSkip;

    /// <summary>The battlefield that is open; null when there is none.</summary>
    public static BattleControl? Current => GameContext.Current.Get<Instance>().Current;
    public static BattleControl Inst => Current ?? throw new InvalidOperationException("There is no battlefield.");

    /// <summary>True when the fight on the field is over and was lost only because the rounds ran out.</summary>
    public static bool IsLostByRounds => Current?.Fight?.Result is { IsLostByRounds: true };

    /// <summary>The battle screen, while it is open.</summary>
    public static BattleUI? battleUIExt
    {
        get => GameContext.Current.Get<Instance>().Screen;
        set => GameContext.Current.Get<Instance>().Screen = value;
    }

    /// <summary>How fast the player wants to see fights: 1 is normal.</summary>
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
    /// <summary>The fight on the field; null while the line-up is arranged.</summary>
    public Fight? Fight { get; private set; }
    public BattleMode? mode { get; private set; }

    /// <summary>All fighters on the field.</summary>
    public IEnumerable<FieldRole> Roles => teams.SelectMany(static team => team.Roles);

    protected override void OnWake()
    {
        GameContext.Current.Get<Instance>().Current = this;
        battleCameraControl = mainCamera!.Object.Get<BattleCameraControl>()!;
    }

    protected override void OnDestroyed()
    {
        var instance = GameContext.Current.Get<Instance>();
        if (instance.Current == this) instance.Current = null;
    }

    /// <summary>Prepares the field for arranging the line-up.</summary>
    public void init()
    {
        Clear();
        foreach (var team in teams)
        {
            team.Form(formation: 0);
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
        var idsBefore = team.Roles.Select(static role => Identity(role.build)).ToHashSet();
        team.Form(formation);
        for (int i = 0; i < team.seats.Length; i++)
        {
            var seat = team.seats[i];
            if (builds[i] is not { } build) seat.Clear();
            else if (seat.role is { } role && IsSame(role.build, build)) seat.ResetPlace();
            else seat.Init(build, isNew: !idsBefore.Contains(Identity(build)));
        }
        // The player's own heroes stay on their tiles while he arranges them.
        if (side == TeamSide.OtherSide) team.SpreadOut(battleCameraControl);
    }

    /// <summary>Starts the fight with the line-up that the player has arranged.</summary>
    public void ReadyStart(LineUpOnField own, ulong seed)
    {
        // Already set if the enemies were shown before.
        mode ??= BattleModes.Ins[StartMgr.inst.stage];
        Begin(mode.Begin(own, seed));
        CheckPlayPlot().Forget("the start of a fight");
    }

    /// <summary>Connects a fight to the fighters on the field.</summary>
    public void Begin(Fight fight)
    {
        FreePicturesSoon().Forget();
        Fight = fight;
        isShowing = true;
        isOut = hasStarted = isGameSkip = false;
        fight.Happened += OnHappened;
        foreach (var team in teams)
            foreach (var seat in team.seats) seat.OnFight();
        Bind(fight.teams[0], isNew: false);
        Bind(fight.teams[1], isNew: false);
        foreach (var team in teams) team.SpreadOut(battleCameraControl, SpreadSeconds);
        battleUIExt?.Init();
    }

    /// <summary>Frees cached pictures once the formation screen has faded: a fight needs the memory, and opens no screens.</summary>
    private static async Task FreePicturesSoon()
    {
        const int fadeMs = 1200;
        await GameTask.Delay(fadeMs);
        GameContext.Current.Get<ProgramControl>().FreePictures();
    }

    /// <summary>Calculates the rest of the fight immediately. The result is the same as without skipping.</summary>
    public void Skip()
    {
        if (Fight is not { Result: null } || !isShowing) return;
        isGameSkip = true;
        // A fight that hasn't started yet is skipped by CheckPlayPlot, right after its start.
        if (hasStarted) RunWithoutView(() => Fight.RunToEnd());
    }

    /// <summary>Continues a fight that was paused between two waves. A skipped fight runs to its next pause immediately.</summary>
    public void ResumeFight()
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
        foreach (var projectile in effectBox!.Children.ToArray()) projectile.Destroy();
    }

    protected override void OnFrame() => Fight?.Advance(GameClock.Current.FrameSeconds * 1000);

    /// <summary>Runs a part of the fight without showing its events, and then shows the outcome.</summary>
    private void RunWithoutView(Action run)
    {
        isShowing = false;
        GameClock.Current.TimeScale = 1;
        run();
        isShowing = true;
        ShowOutcome();
    }

    /// <summary>Plays the dialogue (the plot) before the fight, if there is one, and starts the fight.</summary>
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

    /// <summary>Shows the fighters of a side, each on his seat.</summary>
    /// <param name="isNew">Whether they have just entered the field, as those of a new wave have.</param>
    private void Bind(FightTeam side, bool isNew)
    {
        var seats = teams[(int)side.side].seats;
        foreach (var seat in seats)
            if (!side.rolesProp.Exists(fighter => fighter.seatId == seat.seatId)) seat.Clear();
        foreach (var fighter in side.rolesProp)
        {
            var seat = seats[fighter.seatId];
            bool isShown = !isNew && seat.role != null && Shows(seat.role, fighter);
            var role = isShown ? seat.role! : seat.Init(fighter.build, isNew);
            role.prop = fighter;
            roles[fighter] = role;
        }
    }

    /// <summary>Whether the role already shows this fighter, or was placed for him while the line-up was arranged.</summary>
    private bool Shows(FieldRole role, BattleProperties fighter)
    {
        bool isFromThisFight = role.prop?.Fight == Fight;
        return isFromThisFight ? role.prop == fighter : !role.isDead && IsSame(role.build, fighter.build);
    }

    /// <summary>How a fighter is shown; null for none.</summary>
    private FieldRole? RoleOf(BattleProperties? fighter) => fighter == null ? null : roles.GetValueOrDefault(fighter);

    private static bool IsSame(FighterBuild first, FighterBuild second) => Identity(first).Equals(Identity(second));

    /// <summary>A player's hero is identified by his record's id, an enemy by his hero id.</summary>
    private static object Identity(FighterBuild build) => build.Info?.m_httpInfo?.id is { Length: > 0 } uid ? uid : build.HeroId;
}

/// <summary>Plays the dialogues before and after the fights that have them. This base class plays none.</summary>
public class BattleStory
{
    public static BattleStory Ins => GameContext.Current.Get<BattleStory>();

    /// <summary>Completes when the dialogue is over, or immediately if the fight has none.</summary>
    /// <param name="atEnd">Whether the fight is over; otherwise it is about to begin.</param>
    public virtual Task Play(E_BATTLE_STAGE stage, bool atEnd) => Task.CompletedTask;
}
