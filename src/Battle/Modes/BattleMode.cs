namespace Toybox.Battle;

/// <summary>
/// The fights of one game mode: their enemies and rules, and where the result goes. Each mode has a subclass in its own folder; the client
/// finds them all and adds them to <see cref="BattleModes"/>.
/// </summary>
public abstract class BattleMode
{
    public abstract E_BATTLE_STAGE Stage { get; }

    /// <summary>The current enemies; read when the player arranges the line-up, and again when the fight begins.</summary>
    public abstract IReadOnlyList<LineUpOnField> Enemies();

    /// <summary>Changes what a fighter of the player starts with: health, buffs, more skills.</summary>
    public virtual void Equip(FighterBuild fighter) { }

    /// <summary>Called for every event of the fight. After a won wave it may pause the fight to offer a choice.</summary>
    public virtual void Follow(Fight fight, BattleEvent battleEvent) { }

    /// <summary>Reports the result to the server. If this fails, the player can try again or leave.</summary>
    /// <param name="closing">Completes when the last animations on the field are over. The report is sent at once, but the result is shown
    /// only after this.</param>
    public abstract Task Report(FightResult result, Task closing);

    public virtual bool AnnouncesEveryWave => false;

    public virtual int MaxRound => MaxRoundOf(CfgMgr.inst, Stage);

    /// <summary>One global parameter lists the limits of all modes, beginning with the mode that has number 1.</summary>
    public static int MaxRoundOf(CfgMgr cfg, E_BATTLE_STAGE stage)
    {
        string limits = cfg.globalParCfg.getItem((int)E_GLOBALPAR.玩法战斗回合数上限).parameter;
        return UsefulStuff.toCfgInt(limits, index: (int)stage - 1, splitChar: '|');
    }

    /// <summary>Creates the fight; the caller starts it.</summary>
    public Fight Begin(LineUpOnField own, ulong seed)
    {
        var waves = Enemies();
        if (!HasEnemies(waves)) throw new InvalidOperationException($"A fight of the mode {Stage} has no enemies.");
        foreach (var fighter in own.Seats)
            if (fighter is not null) Equip(fighter);
        var fight = new Fight(new()
        {
            Tables = BattleTables.Current, OwnSide = own, Waves = waves, MaxRound = MaxRound, Seed = seed, AnnouncesEveryWave = AnnouncesEveryWave,
        });
        fight.Happened += battleEvent => Follow(fight, battleEvent);
        return fight;
    }

    protected static bool HasEnemies(IReadOnlyList<LineUpOnField> waves) => waves.Any(static wave => wave.Seats.Any(static enemy => enemy != null));
}

/// <summary>The modes that the game has.</summary>
public sealed class BattleModes
{
    private readonly Dictionary<E_BATTLE_STAGE, BattleMode> modes = [];

    public static BattleModes Ins => GameContext.Current.Get<BattleModes>();

    public IEnumerable<BattleMode> All => modes.Values;

    public void Add(BattleMode mode) => modes[mode.Stage] = mode;

    public BattleMode? Find(E_BATTLE_STAGE stage) => modes.GetValueOrDefault(stage);

    public BattleMode this[E_BATTLE_STAGE stage] =>
        Find(stage) ?? throw new ArgumentOutOfRangeException(nameof(stage), stage, "No fights take place in this mode.");
}
