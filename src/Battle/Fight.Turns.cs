namespace Toybox.Battle;

// Rounds and turns. In a round every living fighter has one turn. The methods that return a sequence of numbers are steps of the fight's
// queue: each number is a time to wait, in milliseconds.
public sealed partial class Fight
{
    private const int BeforeFightMs = 400, BeforeSkillMs = 200, NoSkillMs = 300, BetweenTurnsMs = 300;

    public int curRound { get; private set; } = 1;
    public int maxRound { get; }
    /// <summary>The number of turns so far, including the current one.</summary>
    public int Turn { get; private set; }
    /// <summary>The fighters of this round, in the order of their turns.</summary>
    public List<BattleProperties> actorOrder { get; private set; } = [];
    /// <summary>The place of the current actor in the order.</summary>
    public int curOrderIndex { get; private set; }
    /// <summary>The fighter whose turn it is.</summary>
    public BattleProperties? curActor { get; private set; }
    public SkillInfo? curSkill { get; private set; }

    /// <summary>True once a side is defeated: the current turn finishes, but no new skill begins.</summary>
    public bool isGameFinish { get; private set; }

    private TeamSide winner;
    /// <summary>Whether <see cref="OnRoundEnd"/> has been called for this round.</summary>
    private bool isRoundOver;

    /// <summary>The whole fight, from its start to its result.</summary>
    private IEnumerable<int> StartBattle()
    {
        yield return BeforeFightMs;
        // These buffs were added when the line-ups were created, before anything listened to events, so they are announced now.
        foreach (var fighter in inCallOrder)
            foreach (var buff in fighter.buffControl.buffs.ToArray()) Publish(new BuffBegan(buff));
        if (setup.AnnouncesEveryWave) yield return Announce(curWave);
        foreach (var fighter in inCallOrder) fighter.TriggerSkill(TriggerType.BattleStart);
        Publish(new FightBegan());
        StartRound();
        CheckDefeatedSides();
        // These were triggered above, and are used in the first round.
        foreach (int wait in UseStartSkills(TriggerType.BattleStart)) yield return wait;

        while (true)
        {
            if (!isGameFinish && curActor is not null)
            {
                Turn++;
                foreach (int wait in CatchErrors(StartOwnRound(curActor), $"turn {Turn}")) yield return wait;
                SettleRound(curActor);
            }
            if (isGameFinish && (winner == TeamSide.OtherSide || curWave >= maxWave))
            {
                Finish(winner);
                yield break;
            }
            // The last round has only one turn.
            if (curRound >= maxRound)
            {
                Finish(TeamSide.OtherSide);
                yield break;
            }
            if (isGameFinish)
                foreach (int wait in EnterNextWave()) yield return wait;
            yield return BetweenTurnsMs;
            GetNextActor();
        }
    }

    /// <summary>The turn of one fighter.</summary>
    private IEnumerable<int> StartOwnRound(BattleProperties actor)
    {
        Publish(new TurnBegan(Turn, actor, curOrderIndex));
        // Triggered by the start of the round, and used in its first turn.
        foreach (int wait in UseStartSkills(TriggerType.RoundStart)) yield return wait;
        curSkill = null;
        bool wasAlive = !actor.isDead;
        if (wasAlive)
        {
            Note($"选择技能");
            actor.TriggerSkill(TriggerType.FrontStart);
            curSkill = actor.CheckUseSkill();
        }
        foreach (int wait in UseStartSkills(TriggerType.FrontStart)) yield return wait;
        // The fighter may have died in the meantime, for example of reflected damage.
        if (curSkill is not null && !actor.isDead)
            foreach (int wait in useSkill(curSkill, node: null)) yield return wait;
        else
        {
            Note($"没有可执行的技能");
            Publish(new TurnPassed(actor));
            yield return NoSkillMs;
        }
        Note($"技能执行结束,进入技能结算.");
        // Also for an actor who has just died: he may be revived before the triggered skill is used.
        if (wasAlive) actor.TriggerSkill(TriggerType.SelfSkillFinish);
        foreach (int wait in SettleTriggerSkill()) yield return wait;
    }

    /// <summary>Ends a turn, and with the last turn also the round.</summary>
    private void SettleRound(BattleProperties actor)
    {
        AnnounceDeaths();
        if (++curOrderIndex == actorOrder.Count) OnRoundEnd();
        ClearTriggered();
        Note($"log:角色:{actor.Name},第{curRound}回合结束");
        Publish(new TurnEnded(actor));
        curActor = null;
    }

    /// <summary>Finds the next living fighter in the turn order. If none is left, the next round begins.</summary>
    private void GetNextActor()
    {
        if (actorOrder.Count == 0) GetActors();
        while (curActor is null && !isGameFinish)
        {
            while (curOrderIndex < actorOrder.Count && actorOrder[curOrderIndex].isDead) curOrderIndex++;
            if (curOrderIndex < actorOrder.Count) curActor = actorOrder[curOrderIndex];
            else if (teams[0].CheckTeamDead() || teams[1].CheckTeamDead()) CheckDefeatedSides(); // Sets isGameFinish, which ends the loop.
            else
            {
                // The round's last turn ends the round, but the last fighters of the order may have died before their turns.
                if (!isRoundOver) OnRoundEnd();
                curRound++;
                GetActors();
                StartRound();
            }
        }
    }

    /// <summary>Sets the order of the round: the fastest fighters act first.</summary>
    private void GetActors()
    {
        actorOrder = rolesProp.FindAll(fighter => !fighter.isDead);
        Dice.Shuffle(actorOrder);
        SortRolesBySpeed();
    }

    /// <summary>Fighters with the same speed keep the random order from before.</summary>
    private void SortRolesBySpeed() => actorOrder = [.. actorOrder.OrderByDescending(fighter => fighter[PropType.Speed])];

    private void StartRound()
    {
        isRoundOver = false;
        curOrderIndex = 0;
        Publish(new RoundBegan(curRound, maxRound, actorOrder));
        foreach (var fighter in rolesProp) fighter.buffControl.OnRoundStart();
        AnnounceDeaths();
        foreach (var fighter in inCallOrder) fighter.TriggerSkill(TriggerType.RoundStart);
    }

    private void OnRoundEnd()
    {
        isRoundOver = true;
        foreach (var fighter in inCallOrder) fighter.OnRoundEnd();
    }

    /// <summary>Runs the steps. If one of them fails, the error is logged and the others are left out, so that the fight can continue.</summary>
    /// <param name="name">What the steps belong to, for the log.</param>
    private IEnumerable<int> CatchErrors(IEnumerable<int> steps, string name, Action? onFailure = null)
    {
        using var waits = steps.GetEnumerator();
        while (true)
        {
            try
            {
                if (!waits.MoveNext()) yield break;
            }
            catch (Exception e)
            {
                ReportProblem($"{name}: {e.Message}");
                onFailure?.Invoke();
                yield break;
            }
            yield return waits.Current;
        }
    }
}
