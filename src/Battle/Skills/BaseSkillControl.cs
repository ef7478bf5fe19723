namespace Toybox.Battle;

/// <summary>
/// One use of a skill. It processes a list of timed steps: strikes and the end of the movement come from the animation clip, hits and
/// bullet arrivals follow from them. The use is over when no step is left, so missing data can't block the fight.
/// </summary>
public abstract partial class BaseSkillControl(Fight fight, SkillInfo skillInfo, BattleProperties roleInfo, TriggerSkillNode? triggerNode)
{
    protected enum Step { StartEffects, Blackout, ClipHit, ApplyResults, BulletArrival, Finish }

    protected readonly record struct Moment(int At, Step Step, int Index = 0, int Target = 0);

    public const int RunMs = 800, ReturnMs = 400;

    protected readonly Fight Fight = fight;
    public readonly SkillInfo skillInfo = skillInfo;
    public readonly BattleProperties roleInfo = roleInfo;
    public readonly TriggerSkillNode? triggerNode = triggerNode;

    /// <summary>Chosen once, so fighters who die in the meantime stay in the list.</summary>
    public List<BattleProperties> targets = [];

    /// <summary>The number of the current hit; its results are stored under it.</summary>
    protected int curResultTimes;

    private readonly List<Moment> moments = [];
    private bool isMoved;

    /// <summary>Whether the skill can't begin without any targets.</summary>
    protected virtual bool NeedsTargets => false;

    protected virtual void OnHit(int index, int now) { }

    internal IEnumerable<int> doSkill()
    {
        Fight.Note($"执行技能;{skillInfo.id}");
        Fight.Publish(new SkillBegan(roleInfo, skillInfo, targets, triggerNode?.triggerType));
        bool isMoving = skillInfo.Formation is > SkillFormation.原地 and <= SkillFormation.敌方队列前方 && skillInfo.Mode != SkillMode.无;
        if (targets.Count > 0 || !(NeedsTargets || isMoving))
        {
            if (Group(0) is [{ Length: > 0 } leadIn, ..])
            {
                Fight.Publish(new ClipPlayed(roleInfo, leadIn));
                yield return TimingOf(leadIn).Length;
            }
            if (isMoving) yield return OnMove();

            for (int performance = 1; ; performance++)
            {
                Fight.Note($"开始展示效果");
                curResultTimes = 0;
                doStartResult();
                OnStartResult();
                for (int now = 0; moments.Count > 0;)
                {
                    var next = moments[0];
                    moments.RemoveAt(0);
                    if (next.At > now)
                    {
                        yield return next.At - now;
                        now = next.At;
                    }
                    Do(next, now);
                }
                if (performance >= skillInfo.Times) break;
                Fight.Note($"end_log;技能{skillInfo.id}第{performance}次执行结束");
            }
        }
        OnSkillFinish();
    }

    /// <summary>Called once, even if the skill was aborted by an error.</summary>
    internal void OnSkillFinish()
    {
        MoveBack();
        Fight.AnnounceDeaths();
        Fight.Note($"end_log:{roleInfo.Name}结束执行技能:{skillInfo.id}");
        Fight.Publish(new SkillEnded(roleInfo, skillInfo));
        if (isNewSkill >= 0) DoReleaseSkill();
    }

    /// <summary>Starts one performance of the skill and adds the timed steps of its clip.</summary>
    protected virtual void OnStartResult()
    {
        string clip = skillInfo.ActionClip;
        var timing = TimingOf(clip);
        Fight.Publish(new ClipPlayed(roleInfo, clip));
        if (timing.Start >= 0) Add(new(timing.Start, Step.StartEffects));
        if (timing.Black >= 0 && skillInfo.Type == SkillType.Kill) Add(new(timing.Black, Step.Blackout));
        for (int i = 0; i < timing.Hits.Length; i++) Add(new(timing.Hits[i], Step.ClipHit, i));
        if (timing.Hits.Length == 0)
        {
            Fight.ReportProblem($"Skill {skillInfo.id}: the movement \"{clip}\" has no strike.");
            Add(new(timing.Length, Step.ClipHit));
        }
        Add(new(timing.Length, Step.Finish));
    }

    protected void Add(Moment moment)
    {
        int i = moments.Count;
        while (i > 0 && moments[i - 1].At > moment.At) i--;
        moments.Insert(i, moment);
    }

    private void Do(Moment moment, int now)
    {
        switch (moment.Step)
        {
            case Step.StartEffects: CreateEffect(SkillEffectType.Start, null); break;
            case Step.Blackout: Fight.Publish(new Darkened(roleInfo, targets)); break;
            case Step.ClipHit: OnHit(moment.Index, now); break;
            case Step.ApplyResults: OnBaseTrigger(); break;
            case Step.BulletArrival: OnBulletArrive(moment.Index, moment.Target); break;
            case Step.Finish: MoveBack(); break;
        }
    }

    protected virtual void OnBulletArrive(int volley, int target) { }

    /// <summary>Applies one hit to all targets, and counts it.</summary>
    protected void OnBaseTrigger()
    {
        Fight.Note($"基础效果触发");
        foreach (var target in targets) doBaseResult(target);
        if (++curResultTimes >= skillInfo.AtkTimes) OnResultFinish();
    }

    /// <summary>After the last hit, the deaths can be announced.</summary>
    protected void OnResultFinish()
    {
        Fight.Note($"log:全部技能效果执行结束。");
        Fight.AnnounceDeaths();
    }

    protected void CreateEffect(SkillEffectType stage, BattleProperties? target)
    {
        if (skillInfo.GetEffect(stage) is { Length: > 0 } effects && effects[0] is not [""])
            Fight.Publish(new EffectShown(roleInfo, target, stage, effects));
    }

    private int OnMove()
    {
        isMoved = true;
        int ms = MsOf(1, RunMs);
        Fight.Publish(new RanToTarget(roleInfo, targets[0], skillInfo.Formation, Part(1, 0, ClipTimes.Run), ms, skillInfo));
        return ms;
    }

    private void MoveBack()
    {
        if (!isMoved) return;
        isMoved = false;
        Fight.Publish(new RanBack(roleInfo, Part(3, 0, ClipTimes.Return), MsOf(3, ReturnMs), skillInfo));
    }

    private string[]? Group(int group) => skillInfo.newAction is { } plan && group < plan.Length ? plan[group] : null;

    private string Part(int group, int part, string other) =>
        Group(group) is { } parts && part < parts.Length && parts[part].Length > 0 ? parts[part] : other;

    private int MsOf(int group, int other) => Group(group) is { Length: > 1 } parts ? PubUtils.ToInt(parts[1]) : other;

    private ClipTiming TimingOf(string clip)
    {
        if (ClipTimes.Find(clip) is { } timing) return timing;
        Fight.ReportProblem($"Skill {skillInfo.id}: no fighter can do the movement \"{clip}\".");
        return ClipTimes.Find("Attack")!;
    }
}
