namespace Toybox.Battle;

public sealed partial class Fight
{
    private const int BeforeFightMs = 400, BeforeSkillMs = 200, NoSkillMs = 300, BetweenTurnsMs = 300;

    public int curRound { get; private set; } = 1;
    public int maxRound { get; }
    /// <summary>The number of turns so far, including the current one.</summary>
    public int Turn { get; private set; }
    public List<BattleProperties> actorOrder { get; private set; } = [];
    public int curOrderIndex { get; private set; }
    public BattleProperties? curActor { get; private set; }
    public SkillInfo? curSkill { get; private set; }

    /// <summary>True once a side is defeated: the current turn finishes, but no new skill begins.</summary>
    public bool isGameFinish { get; private set; }

    private TeamSide winner;
    private bool isRoundOver;

    private IEnumerable<int> StartBattle()
    {
        yield return BeforeFightMs;
        // These buffs were added when the line-ups were created, before anything listened to events, so they are announced now.
        foreach (var fighter in inCallOrder)
            foreach (var buff in fighter.buffControl.buffs.ToArray()) Publish(new BuffBegan(buff));
        if (setup.AnnouncesEveryWave) yield return Announce(curWave);
        foreach (var fighter in inCallOrder) fighter.TriggerSkill(TriggerType.BattleStart, (SkillTriggerOutcome?)null);
        Publish(new FightBegan());
        StartRound();
        CheckFallenSides();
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

    private IEnumerable<int> StartOwnRound(BattleProperties actor)
    {
        Publish(new TurnBegan(Turn, actor, curOrderIndex));
        foreach (int wait in UseStartSkills(TriggerType.RoundStart)) yield return wait;
        curSkill = null;
        bool wasAlive = !actor.isDead;
        if (wasAlive)
        {
            Note($"选择技能");
            actor.TriggerSkill(TriggerType.FrontStart, (SkillTriggerOutcome?)null);
            curSkill = actor.CheckUseSkill();
        }
        foreach (int wait in UseStartSkills(TriggerType.FrontStart)) yield return wait;
        // The fighter may have died in the meantime, for example of reflected damage.
        if (curSkill is not null && !actor.isDead)
            foreach (int wait in useSkill(curSkill, null)) yield return wait;
        else
        {
            Note($"没有可执行的技能");
            Publish(new TurnPassed(actor));
            yield return NoSkillMs;
        }
        Note($"技能执行结束,进入技能结算.");
        if (wasAlive) actor.TriggerSkill(TriggerType.SelfSkillFinish, (SkillTriggerOutcome?)null);
        foreach (int wait in SettleTriggerSkill()) yield return wait;
    }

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
            else if (teams[0].CheckTeamDead() || teams[1].CheckTeamDead()) CheckFallenSides();
            else
            {
                if (!isRoundOver) OnRoundEnd();
                curRound++;
                GetActors();
                StartRound();
            }
        }
    }

    private void GetActors()
    {
        actorOrder = rolesProp.FindAll(fighter => !fighter.isDead);
        Dice.Shuffle(actorOrder);
        SortRolesBySpeed();
    }

    /// <summary>The sort is stable, so the shuffle decides among equals.</summary>
    private void SortRolesBySpeed() => actorOrder = [.. actorOrder.OrderByDescending(fighter => fighter[PropType.Speed])];

    private void StartRound()
    {
        isRoundOver = false;
        curOrderIndex = 0;
        Publish(new RoundBegan(curRound, maxRound, actorOrder));
        foreach (var fighter in rolesProp) fighter.buffControl.OnRoundStart();
        AnnounceDeaths();
        foreach (var fighter in inCallOrder) fighter.TriggerSkill(TriggerType.RoundStart, (SkillTriggerOutcome?)null);
    }

    private void OnRoundEnd()
    {
        isRoundOver = true;
        foreach (var fighter in inCallOrder) fighter.OnRoundEnd();
    }

    /// <summary>Runs a sequence. If it fails, the error is logged and the sequence ends, so that whatever waits for it can go on.</summary>
    private IEnumerable<int> CatchErrors(IEnumerable<int> course, string what, Action? onFailure = null)
    {
        using var steps = course.GetEnumerator();
        while (true)
        {
            try
            {
                if (!steps.MoveNext()) yield break;
            }
            catch (Exception e)
            {
                ReportProblem($"{what}: {e.Message}");
                onFailure?.Invoke();
                yield break;
            }
            yield return steps.Current;
        }
    }
}
