namespace Toybox.Battle;

/// <summary>
/// A fight. It runs on its own queue of timed steps: <see cref="Advance"/> lets time pass, <see cref="RunToEnd"/> runs everything at once.
/// Listeners of <see cref="Happened"/> are told what happens, but the fight needs none.
/// </summary>
public sealed partial class Fight
{
    private readonly FightSetup setup;
    private readonly FightQueue queue = new();
    /// <summary>The buffs that other buffs count to become stronger: by <see cref="TeamSide"/>, then by buff id.</summary>
    private readonly Dictionary<int, List<BuffNode>>[] globalBuff = [[], [], []];
    private readonly List<FighterResult> fighterResults = [];
    /// <summary>The game time that <see cref="Advance"/> has reached, in milliseconds.</summary>
    private double clock;
    /// <summary>Set by <see cref="RunToEnd"/>: after a pause the fight runs to its end again.</summary>
    private bool isSkipping;

    public readonly BattleTables Tables;
    public readonly BattleDice Dice;
    /// <summary>The player's side, then the enemy's, as the numbers of <see cref="TeamSide"/>.</summary>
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
        teams[0].CreateTeam(this, setup.OwnSide);
        NextWave();
        // The enemies are first, as for all events. With another order, the same seed would give another fight.
        GiveStartBuffs(teams[1]);
        GiveStartBuffs(teams[0]);
        // On the test bench the fight is never started: nobody acts until a skill is cast.
        if (IsTest) GetActors();
        else GetNextActor();
    }

    public bool IsTest => setup.IsTest;
    public long Now => queue.Now;
    public FightResult? Result { get; private set; }

    /// <summary>Milliseconds until the next step; null while the fight waits for <see cref="Resume"/>, or when it has ended.</summary>
    public double? DueIn => queue.NextAt - clock;

    /// <summary>Begins the fight. If the rules fail with an error, the player loses, so that the fight ends in any case.</summary>
    public void Start() => queue.Start(CatchErrors(StartBattle(), "The fight", onFailure: () => Finish(TeamSide.OtherSide)));

    /// <summary>Lets game time pass.</summary>
    public void Advance(double ms)
    {
        const double roundingError = 1e-6;
        clock += ms;
        while (Result is null && queue.Step(until: (long)Math.Floor(clock + roundingError))) { }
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
        while (Result is null && queue.Step(until: long.MaxValue)) { }
        clock = Math.Max(clock, queue.Now);
        return Result;
    }

    /// <summary>Call this when a wave was won: the fight then waits for <see cref="Resume"/>.</summary>
    public void PauseAfterWave() => isPaused = true;

    /// <summary>Continues after <see cref="PauseAfterWave"/>.</summary>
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
        foreach (var fighter in teams[(int)side].rolesProp) fighter.buffControl.AddBuff(buff);
    }

    internal void Publish(BattleEvent battleEvent)
    {
        battleEvent.At = queue.Now;
        foreach (var listener in Delegate.EnumerateInvocationList(Happened))
            try
            {
                listener(battleEvent);
            }
            catch (Exception e)
            {
                // An exception in a listener must not affect the fight.
                Log.Error(e, Guard.NameOf(listener));
            }
    }

    /// <summary>Lets a buff be counted for a side, or for both sides.</summary>
    internal void addGlobalBuff(TeamSide side, BuffNode node)
    {
        var byId = globalBuff[(int)side];
        if (!byId.TryGetValue(node.buffInfo.Id, out var list)) byId[node.buffInfo.Id] = list = [];
        list.Add(node);
    }

    /// <summary>The buffs with this id that are counted for a side and haven't ended.</summary>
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

    /// <summary>Adds the final state of a side's fighters to the result.</summary>
    private void RecordFighters(FightTeam team)
    {
        int wave = team.side == TeamSide.OwnSide ? 0 : curWave;
        foreach (var f in team.rolesProp)
            fighterResults.Add(new(team.side, wave, f.seatId, f.build, f.prop[PropType.Hp], IsAlive: !f.isDead, f.Totals));
    }
}
