namespace Toybox.Battle;

/// <summary>
/// What a mode of the game brings to its fights. Each mode keeps its own in its own folder; the client finds them all and
/// adds them to <see cref="BattleModes"/>.
/// </summary>
public abstract class BattleMode
{
    public abstract E_BATTLE_STAGE Stage { get; }

    /// <summary>The current enemies; read when the player arranges the line-up.</summary>
    public abstract IReadOnlyList<LineUpOnField> Enemies();

    /// <summary>Changes what an own fighter starts with: health, buffs, more skills.</summary>
    public virtual void Equip(FighterBuild own) { }

    /// <summary>Called for every event of the fight. After a won wave it may hold the fight to offer a choice.</summary>
    public virtual void Follow(Fight fight, BattleEvent what) { }

    /// <summary>Reports the result to the server. If this fails, the player can try again or leave.</summary>
    /// <param name="closing">Completes when the last animations on the field are over. The report is sent at once, but the result is shown
    /// only after this.</param>
    public abstract Task Report(FightResult result, Task closing);

    public virtual bool AnnouncesEveryWave => false;

    /// <summary>Global parameter 14 has the limit of each mode.</summary>
    public virtual int MaxRound => MaxRoundOf(CfgMgr.inst, Stage);

    public static int MaxRoundOf(CfgMgr cfg, E_BATTLE_STAGE stage) =>
        UsefulStuff.toCfgInt(cfg.globalParCfg.getItem((int)E_GLOBALPAR.玩法战斗回合数上限).parameter, (int)stage - 1, '|');

    public Fight Begin(LineUpOnField own, ulong seed)
    {
        var waves = Enemies();
        if (!HasEnemies(waves)) throw new InvalidOperationException($"A fight of the mode {Stage} has no enemies.");
        foreach (var fighter in own.Seats)
            if (fighter is not null) Equip(fighter);
        var fight = new Fight(new()
        {
            Tables = BattleTables.Current, Own = own, Waves = waves, MaxRound = MaxRound, Seed = seed, AnnouncesEveryWave = AnnouncesEveryWave,
        });
        fight.Happened += what => Follow(fight, what);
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
