namespace Toybox.Battle;

/// <summary>
/// A fight. It runs on its own queue of timed steps: <see cref="Advance"/> lets time pass, <see cref="RunToEnd"/> runs everything at once.
/// Listeners of <see cref="Happened"/> are told what happens, but the fight needs none.
/// </summary>
public sealed partial class Fight
{
    private readonly FightSetup setup;
    private readonly FightQueue queue = new();
    private readonly Dictionary<int, List<BuffNode>>[] globalBuff = [[], [], []];
    private readonly List<FighterResult> fighterResults = [];
    private double clock;
    private bool isSkipping;

    public readonly BattleTables Tables;
    public readonly BattleDice Dice;
    public readonly FightTeam[] teams = [new(TeamSide.OwnSide), new(TeamSide.OtherSide)];

    /// <summary>All fighters on the field, the player's side first.</summary>
    public readonly List<BattleProperties> rolesProp = [];

    public event Action<BattleEvent>? Happened;

    /// <summary>Places both sides and fixes the order of the first round. <see cref="Start"/> begins the fight.</summary>
    public Fight(FightSetup setup)
    {
        this.setup = setup;
        Tables = setup.Tables;
        Dice = new(setup.Seed);
        maxRound = setup.MaxRound;
        teams[0].CreateTeam(this, setup.Own);
        NextWave();
        GiveStartBuffs(teams[1]);
        GiveStartBuffs(teams[0]);
        if (IsTest) GetActors();
        else GetNextActor();
    }

    public bool IsTest => setup.IsTest;
    public long Now => queue.Now;
    public FightResult? Result { get; private set; }

    /// <summary>Milliseconds until something happens; null when it waits for <see cref="Resume"/> or has ended.</summary>
    public double? DueIn => queue.NextAt - clock;

    public void Start() => queue.Start(CatchErrors(StartBattle(), "The fight", () => Finish(TeamSide.OtherSide)));

    /// <summary>Lets game time pass.</summary>
    public void Advance(double ms)
    {
        clock += ms;
        while (Result is null && queue.Step((long)Math.Floor(clock + 1e-6))) { }
        // No time passes before the fight starts, or while it waits for the player's choice.
        if (queue.NextAt == null) clock = queue.Now;
    }

    /// <summary>
    /// Runs the rest of the fight at once. If a listener calls <see cref="PauseAfterWave"/>, it stops there, and continues by itself after <see
    /// cref="Resume"/>.
    /// </summary>
    public FightResult? RunToEnd()
    {
        isSkipping = true;
        while (Result is null && queue.Step(long.MaxValue)) { }
        clock = Math.Max(clock, queue.Now);
        return Result;
    }

    /// <summary>Call this when a wave was won: the fight then waits for <see cref="Resume"/>.</summary>
    public void PauseAfterWave() => isPaused = true;

    public void Resume()
    {
        if (!isPaused) return;
        isPaused = false;
        queue.Resume();
        if (isSkipping) RunToEnd();
    }

    /// <summary>Gives all fighters of a side a buff that no fighter has cast.</summary>
    public void GiveBuff(TeamSide side, BuffInfo buff)
    {
        foreach (var fighter in teams[(int)side].rolesProp) fighter.buffControl.AddBuff(buff, null, null, 0);
    }

    internal void Publish(BattleEvent what)
    {
        what.At = queue.Now;
        foreach (var listener in Delegate.EnumerateInvocationList(Happened))
            try
            {
                listener(what);
            }
            catch (Exception e)
            {
                // An exception in a listener must not affect the fight.
                Log.Error(e, Guard.NameOf(listener));
            }
    }

    internal void addGlobalBuff(TeamSide side, BuffNode node)
    {
        var table = globalBuff[(int)side];
        if (!table.TryGetValue(node.buffInfo.Id, out var list)) table[node.buffInfo.Id] = list = [];
        list.Add(node);
    }

    /// <summary>Live buffs of an id that are counted for a side.</summary>
    internal List<BuffNode> GlobalBuffs(TeamSide side, int id)
    {
        if (!globalBuff[(int)side].TryGetValue(id, out var list)) return [];
        list.RemoveAll(node => node.isInvalid);
        return list;
    }

    private void Finish(TeamSide winner)
    {
        RecordFighters(teams[0]);
        RecordFighters(teams[1]);
        Result = new(winner, Turn, curRound, curWave, maxWave, fighterResults);
        queue.Clear();
        Publish(new FightEnded(Result));
    }

    private void RecordFighters(FightTeam team)
    {
        foreach (var f in team.rolesProp)
            fighterResults.Add(new(team.side, team.side == TeamSide.OwnSide ? 0 : curWave, f.seatId, f.build, f.prop[PropType.Hp],
                !f.isDead, f.Totals));
    }
}
