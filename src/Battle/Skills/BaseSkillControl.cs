namespace Toybox.Battle;

/// <summary>
/// One use of a skill. It processes a list of timed steps: strikes and the end of the movement come from the animation clip, hits and
/// bullet arrivals follow from them. The use is over when no step is left, so missing data can't block the fight. Each kind of skill is a
/// subclass that decides when the hits land.
/// </summary>
public abstract partial class BaseSkillControl(Fight fight, SkillInfo skillInfo, BattleProperties roleInfo, TriggerSkillNode? triggerNode)
{
    protected enum Step { StartEffects, Blackout, ClipHit, ApplyResults, BulletArrival, Finish }

    /// <summary>A step with its time, in milliseconds since the performance began.</summary>
    /// <param name="Index">The strike of the clip that it belongs to, counted from 0.</param>
    /// <param name="Target">An index into <see cref="targets"/>.</param>
    protected readonly record struct Moment(int At, Step Step, int Index = 0, int Target = 0);

    /// <summary>The time for running to the target and back, if the skill doesn't give its own.</summary>
    public const int RunMs = 800, ReturnMs = 400;

    // The parts of SkillInfo.newAction. Each has a clip, and for the two movements also a time. Part 2 is the performance itself, whose clip is
    // SkillInfo.ActionClip.
    private const int LeadIn = 0, Run = 1, Return = 3;

    protected readonly Fight Fight = fight;
    public readonly SkillInfo skillInfo = skillInfo;
    /// <summary>The user of the skill.</summary>
    public readonly BattleProperties roleInfo = roleInfo;
    /// <summary>What triggered the skill; null for the normal skill of a turn.</summary>
    public readonly TriggerSkillNode? triggerNode = triggerNode;

    /// <summary>Chosen once, so fighters who die in the meantime stay in the list.</summary>
    public List<BattleProperties> targets = [];

    /// <summary>The number of the current hit; its results are stored under it.</summary>
    protected int curResultTimes;

    /// <summary>The steps that are still to come, sorted by time.</summary>
    private readonly List<Moment> moments = [];
    /// <summary>Whether the user has run to a target and must run back.</summary>
    private bool isMoved;

    /// <summary>Whether the skill can't begin without any targets.</summary>
    protected virtual bool NeedsTargets => false;

    /// <summary>Called at each strike of the clip; adds the steps for its hits.</summary>
    /// <param name="index">The number of the strike, from 0.</param>
    /// <param name="now">The time, in milliseconds since the performance began.</param>
    protected virtual void OnHit(int index, int now) { }

    /// <summary>Uses the skill, step by step; each number is a time to wait, in milliseconds.</summary>
    internal IEnumerable<int> doSkill()
    {
        Fight.Note($"执行技能;{skillInfo.id}");
        Fight.Publish(new SkillBegan(roleInfo, skillInfo, targets, triggerNode?.triggerType));
        // The first formation (原地) stays in place, and all others run; the first mode (无) has no animation.
        bool isMoving = skillInfo.Formation is > SkillFormation.原地 and <= SkillFormation.敌方队列前方 && skillInfo.Mode != SkillMode.无;
        bool canBegin = targets.Count > 0 || (!NeedsTargets && !isMoving);
        if (canBegin)
        {
            string leadIn = ClipOf(LeadIn, other: "");
            if (leadIn.Length > 0)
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
        for (int i = 0; i < timing.Hits.Length; i++) Add(new(timing.Hits[i], Step.ClipHit, Index: i));
        if (timing.Hits.Length == 0)
        {
            Fight.ReportProblem($"Skill {skillInfo.id}: the movement \"{clip}\" has no strike.");
            Add(new(timing.Length, Step.ClipHit));
        }
        Add(new(timing.Length, Step.Finish));
    }

    /// <summary>Adds a step after all others that come at the same time or earlier.</summary>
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
            case Step.StartEffects: CreateEffect(SkillEffectType.Start, target: null); break;
            case Step.Blackout: Fight.Publish(new Darkened(roleInfo, targets)); break;
            case Step.ClipHit: OnHit(moment.Index, now); break;
            case Step.ApplyResults: OnBaseTrigger(); break;
            case Step.BulletArrival: OnBulletArrive(moment.Index, moment.Target); break;
            case Step.Finish: MoveBack(); break;
        }
    }

    /// <param name="volley">The strike that fired the bullet, from 0.</param>
    /// <param name="target">An index into <see cref="targets"/>.</param>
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

    /// <summary>Shows the skill's visual effects for this moment at the target, or at the user if there is no target.</summary>
    protected void CreateEffect(SkillEffectType stage, BattleProperties? target)
    {
        if (skillInfo.GetEffect(stage) is not { Length: > 0 } effects) return;
        bool isEmptyCell = effects[0] is [""];
        if (!isEmptyCell) Fight.Publish(new EffectShown(roleInfo, target, stage, effects));
    }

    /// <summary>Sends the user to the first target, and returns how long this takes.</summary>
    private int OnMove()
    {
        isMoved = true;
        int ms = MsOf(Run, RunMs);
        Fight.Publish(new RanToTarget(roleInfo, targets[0], skillInfo.Formation, ClipOf(Run, ClipTimes.Run), ms, skillInfo));
        return ms;
    }

    private void MoveBack()
    {
        if (!isMoved) return;
        isMoved = false;
        Fight.Publish(new RanBack(roleInfo, ClipOf(Return, ClipTimes.Return), MsOf(Return, ReturnMs), skillInfo));
    }

    private string[]? ActionPart(int part) => skillInfo.newAction is { } parts && part < parts.Length ? parts[part] : null;

    /// <summary>The clip of a part of the action; the other one if the skill doesn't name any.</summary>
    private string ClipOf(int part, string other) => ActionPart(part) is [{ Length: > 0 } clip, ..] ? clip : other;

    private int MsOf(int part, int other) => ActionPart(part) is [_, var ms, ..] ? PubUtils.ToInt(ms) : other;

    private ClipTiming TimingOf(string clip)
    {
        if (ClipTimes.Find(clip) is { } timing) return timing;
        Fight.ReportProblem($"Skill {skillInfo.id}: no fighter can do the movement \"{clip}\".");
        return ClipTimes.Find("Attack")!;
    }
}
