namespace Toybox.Battle;

// The use of skills, and the skills that events trigger.
public sealed partial class Fight
{
    /// <summary>If one turn triggers more skills than this, they are triggering each other endlessly.</summary>
    private const int MaxTriggered = 200;

    // The triggered skills that wait for their use: at the start of the fight, a round or a turn; and after the current skill, those without
    // an animation (passive) separate from those with one (active).
    private readonly Dictionary<TriggerType, List<TriggerSkillNode>> triggerStartSkills = [];
    private readonly List<TriggerSkillNode> triggerPassiveSkills = [], triggerActiveSkills = [];
    private int triggeredThisTurn;

    /// <summary>The number of skills used so far. During one use, a passive is triggered only once.</summary>
    internal int PlayedSkills { get; private set; }

    /// <summary>Uses a triggered skill, or queues it for its moment.</summary>
    /// <param name="isFront">Whether it goes before the skills that already wait.</param>
    internal void AddTriggerSkill(TriggerSkillNode node, bool isFront)
    {
        if (++triggeredThisTurn > MaxTriggered)
        {
            ReportProblem($"Skill {node.skillInfo.id} and others trigger each other without end.");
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
                var waiting = HasAnimation(node.skillInfo) ? triggerActiveSkills : triggerPassiveSkills;
                waiting.Insert(isFront ? 0 : waiting.Count, node);
                break;
        }
    }

    /// <summary>The mode 无 means "none".</summary>
    private static bool HasAnimation(SkillInfo skill) => skill.Mode != SkillMode.无;

    /// <summary>Uses the skills that wait for this start: of the fight, a round or a turn.</summary>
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
            if (triggerPassiveSkills.Count > 0)
            {
                var node = triggerPassiveSkills[0];
                triggerPassiveSkills.RemoveAt(0);
                Note($"log:角色:{node.user.Name},触发被动技能,id:{node.skillInfo.id},name:{node.skillInfo.name}");
                queue.Start(useSkill(node.skillInfo, node));
            }
            else if (triggerActiveSkills.Count > 0)
                foreach (int wait in UseFirst(triggerActiveSkills)) yield return wait;
            else yield break;
    }

    /// <summary>Takes the first skill from the list, and uses it if its user can act.</summary>
    private IEnumerable<int> UseFirst(List<TriggerSkillNode> list)
    {
        var node = list[0];
        list.RemoveAt(0);
        // A stunned fighter doesn't counterattack. Skills without an animation still work.
        if (HasAnimation(node.skillInfo) && node.user.buffControl.CheckBuffStatus(BuffResultType.NoAction)) return [];
        Note($"log:角色:{node.user.Name},触发主动技能,id:{node.skillInfo.id},name:{node.skillInfo.name}");
        return useSkill(node.skillInfo, node);
    }

    private void ClearTriggered()
    {
        triggeredThisTurn = 0;
        triggerActiveSkills.Clear();
        triggerPassiveSkills.Clear();
    }

    /// <summary>
    /// Makes a fighter use a skill outside the turns, ignoring its cooldown, for trying out skills. No triggered skills follow it. On the test
    /// bench, it does nothing while another skill is still being used.
    /// </summary>
    public void Cast(BattleProperties user, SkillInfo skill)
    {
        if (IsTest && curActor is not null) return;
        curActor = user;
        queue.Start(CastAlone(user, skill));
    }

    private IEnumerable<int> CastAlone(BattleProperties user, SkillInfo skill)
    {
        var node = new TriggerSkillNode(TriggerUseType.AtOnce, skill, user, TriggerType.None, reference: null);
        foreach (int wait in useSkill(skill, node)) yield return wait;
        AnnounceDeaths();
        ClearTriggered();
        curActor = null;
    }

    /// <summary>Uses a skill, if this is still possible.</summary>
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
        // The limit counts for passives that an event has triggered, not for those that another skill uses.
        else if (node?.triggerType != TriggerType.None && !TryCountUse(user, skill)) yield break;

        PlayedSkills++;
        // Skills without a cooldown have -1, and so do all passives of a fighter: these keep it.
        if (skill.Cd != -1 && user.FindSkill(skill) is { Cd: >= 0 } used) used.Cd = skill.Cd;
        Note($"创建技能模板{skill.Mode}");
        var control = CreateSkillControl(skill, user, node);
        Note($"skill_log:角色:{user.Name}, 使用技能 id:{skill.id},name:{skill.name}");
        foreach (int wait in CatchErrors(PlaySkill(control, node), $"Skill {skill.id}", control.OnSkillFinish)) yield return wait;
    }

    private static IEnumerable<int> PlaySkill(BaseSkillControl control, TriggerSkillNode? node)
    {
        control.targets = SkillTool.ComputeSkillTarget(control, control.skillInfo.Targets, node);
        // The hits go from the front to the back; on equal seats, the player's side comes first.
        control.targets.Sort((a, b) => a.seatId != b.seatId ? a.seatId.CompareTo(b.seatId) : a.gamingId.CompareTo(b.gamingId));
        foreach (int wait in control.doSkill()) yield return wait;
    }

    /// <summary>
    /// Counts one use of a passive. False if it can't be used now: a passive with a limit only works in the turns of other fighters, and only
    /// this many times in a round.
    /// </summary>
    private bool TryCountUse(BattleProperties user, SkillInfo skill)
    {
        if (skill.TriggerLimt is not [.., var usesPerRound]) return true;
        if (user == curActor || user.FindSkill(skill) is not { } passive || passive.roundTimes >= usesPerRound) return false;
        passive.roundTimes++;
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
