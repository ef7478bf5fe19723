namespace Toybox.Battle;

public sealed partial class Fight
{
    /// <summary>If one turn triggers more skills than this, they are triggering each other endlessly.</summary>
    private const int MaxTriggered = 200;

    private readonly Dictionary<TriggerType, List<TriggerSkillNode>> triggerStartSkills = [];
    private readonly List<TriggerSkillNode> triggerPassiveSkills = [], triggerActiveSkills = [];
    private int triggered;

    /// <summary>The number of skills used so far. An event queues a passive only once for each use.</summary>
    internal int PlayedSkills { get; private set; }

    internal void AddTriggerSkill(TriggerSkillNode node, bool isFront)
    {
        if (++triggered > MaxTriggered)
        {
            ReportProblem($"Skill {node.skillInfo.id} and others call each other without end.");
            return;
        }
        switch (node.useType)
        {
            case TriggerUseType.AtOnce:
                queue.Start(useSkill(node.skillInfo, node));
                break;
            case TriggerUseType.Start:
                if (!triggerStartSkills.TryGetValue(node.triggerType, out var list)) triggerStartSkills[node.triggerType] = list = [];
                list.Add(node);
                break;
            default:
                var waiting = node.skillInfo.Mode == SkillMode.无 ? triggerPassiveSkills : triggerActiveSkills;
                waiting.Insert(isFront ? 0 : waiting.Count, node);
                break;
        }
    }

    private IEnumerable<int> UseStartSkills(TriggerType type)
    {
        while (triggerStartSkills.TryGetValue(type, out var list) && list.Count > 0)
            foreach (int wait in UseFirst(list)) yield return wait;
    }

    /// <summary>
    /// Uses the skills that were triggered during the turn: all skills without animation first, then the others one by one. These can
    /// trigger more: a fighter killed by a counterattack can still revive, for example.
    /// </summary>
    private IEnumerable<int> SettleTriggerSkill()
    {
        while (!isGameFinish)
            if (triggerPassiveSkills is [var node, ..])
            {
                triggerPassiveSkills.RemoveAt(0);
                Note($"log:角色:{node.user.Name},触发被动技能,id:{node.skillInfo.id},name:{node.skillInfo.name}");
                queue.Start(useSkill(node.skillInfo, node));
            }
            else if (triggerActiveSkills.Count > 0)
                foreach (int wait in UseFirst(triggerActiveSkills)) yield return wait;
            else yield break;
    }

    private IEnumerable<int> UseFirst(List<TriggerSkillNode> list)
    {
        var node = list[0];
        list.RemoveAt(0);
        // A stunned fighter doesn't counterattack. Skills without an animation still work.
        if (node.skillInfo.Mode != SkillMode.无 && node.user.buffControl.CheckBuffStatus(BuffResultType.NoAction)) return [];
        Note($"log:角色:{node.user.Name},触发主动技能,id:{node.skillInfo.id},name:{node.skillInfo.name}");
        return useSkill(node.skillInfo, node);
    }

    private void ClearTriggered()
    {
        triggered = 0;
        triggerActiveSkills.Clear();
        triggerPassiveSkills.Clear();
    }

    /// <summary>
    /// Makes a fighter use a skill outside the turns, ignoring its cooldown, for trying out skills. No triggered skills follow it. Does
    /// nothing while another fighter is acting.
    /// </summary>
    public void Cast(BattleProperties user, SkillInfo skill)
    {
        if (IsTest && curActor is not null) return;
        curActor = user;
        queue.Start(CastAlone(user, skill));
    }

    private IEnumerable<int> CastAlone(BattleProperties user, SkillInfo skill)
    {
        foreach (int wait in useSkill(skill, new(TriggerUseType.AtOnce, skill, user, TriggerType.None, null))) yield return wait;
        AnnounceDeaths();
        ClearTriggered();
        curActor = null;
    }

    /// <param name="node">What triggered the skill; null for the normal skill of the turn.</param>
    private IEnumerable<int> useSkill(SkillInfo skill, TriggerSkillNode? node)
    {
        var user = node?.user ?? curActor!;
        // A dead fighter only uses skills that are triggered by his own death.
        if (node is not null && user.isDead && node.triggerType != TriggerType.Dead) yield break;
        if (skill.Type != SkillType.Passive)
        {
            yield return BeforeSkillMs;
            if (isGameFinish) yield break;
        }
        else if (skill.TriggerLimt is { } limit && node?.triggerType is not TriggerType.None && !MayTrigger(user, skill, limit)) yield break;

        PlayedSkills++;
        if (skill.Cd != -1 && user.OwnSkill(skill) is { Cd: >= 0 } own) own.Cd = skill.Cd;
        Note($"创建技能模板{skill.Mode}");
        var control = CreateSkillControl(skill, user, node);
        Note($"skill_log:角色:{user.Name}, 使用技能 id:{skill.id},name:{skill.name}");
        foreach (int wait in CatchErrors(PlaySkill(control, node), $"Skill {skill.id}", control.OnSkillFinish)) yield return wait;
    }

    private static IEnumerable<int> PlaySkill(BaseSkillControl control, TriggerSkillNode? node)
    {
        control.targets = SkillTool.ComputeSkillTarget(control, control.skillInfo.Targets, node);
        control.targets.Sort((a, b) => a.seatId != b.seatId ? a.seatId.CompareTo(b.seatId) : a.gamingId.CompareTo(b.gamingId));
        foreach (int wait in control.doSkill()) yield return wait;
    }

    /// <summary>A passive with a limit only works in the turns of other fighters, and only this many times in a round.</summary>
    private bool MayTrigger(BattleProperties user, SkillInfo skill, int[] limit)
    {
        if (user == curActor || user.OwnSkill(skill) is not { } own || own.roundTimes >= limit[^1]) return false;
        own.roundTimes++;
        return true;
    }

    private BaseSkillControl CreateSkillControl(SkillInfo skill, BattleProperties user, TriggerSkillNode? node) => skill.Mode switch
    {
        SkillMode.近战劈砍 => new MeleeSkillControl(this, skill, user, node),
        SkillMode.远程射击 => new ShootSkillControl(this, skill, user, node),
        SkillMode.作用魔法 => new SingleSkillControl(this, skill, user, node),
        SkillMode.范围魔法 => new RangeSkillControl(this, skill, user, node),
        _ => new NoneSkillControl(this, skill, user, node),
    };
}
