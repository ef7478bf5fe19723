namespace Toybox.Battle;

// What a skill does to the fighters. Its table row lists three kinds of results: start results come before the hits, each hit has a base
// result, and extra results follow a hit if their conditions are met. A result can have several effects.
public abstract partial class BaseSkillControl
{
    /// <summary>What each hit has done, by the number of the hit.</summary>
    private readonly List<ResultOutcome?> resultOutcome = [];
    /// <summary>The index of the fighter's skill that is used right after this one; -1 for none.</summary>
    private int isNewSkill = -1;

    /// <summary>The maximum number of times that an extra result can happen in one hit.</summary>
    protected virtual int ExtraLimit => 1;

    /// <summary>The delay of a hit, in milliseconds.</summary>
    /// <param name="blow">The number of the hit, from 0.</param>
    protected int Delay(int blow)
    {
        if (skillInfo.AtkDelay is { } delays && blow < delays.Length) return delays[blow];
        Fight.ReportProblem($"Skill {skillInfo.id} has {skillInfo.AtkTimes} hits and only {skillInfo.AtkDelay?.Length ?? 0} delays.");
        return 0;
    }

    private ResultOutcome Outcome(int blow)
    {
        while (resultOutcome.Count <= blow) resultOutcome.Add(null);
        return resultOutcome[blow] ??= new(roleInfo, skillInfo.otherResults.Count);
    }

    /// <summary>The record of a hit on one fighter, with the user's stat bonuses against him.</summary>
    private OutcomeNode NodeOf(BattleProperties target, int blow)
    {
        var node = Outcome(blow)[target];
        node.tempProp = roleInfo.buffControl.ResetTempProp(target);
        return node;
    }

    /// <summary>Applies the start results, each to its own targets.</summary>
    private void doStartResult()
    {
        foreach (var row in skillInfo.startResults)
        {
            if (row is null)
            {
                ReportMissing();
                continue;
            }
            Fight.Note($"执行起手效果：{KindOf(row)}");
            foreach (var target in SkillTool.ComputeSkillTarget(this, row.Targets, triggerNode))
            {
                var node = NodeOf(target, blow: 0);
                for (int i = 0; i < row.Effects.Length; i++) Apply(row, node[ResultStage.Start, i], target, i);
            }
        }
    }

    /// <summary>Applies one hit to one fighter, with its extra results.</summary>
    protected void doBaseResult(BattleProperties target)
    {
        var rows = skillInfo.baseResults;
        if (rows.Count == 0) return;
        // If there are more hits than results, the first result is repeated.
        var row = rows[curResultTimes < rows.Count ? curResultTimes : 0];
        var node = NodeOf(target, curResultTimes);
        if (row is null)
        {
            ReportMissing();
            return;
        }
        Fight.Note($"执行基础效果：{KindOf(row)}");
        for (int i = 0; i < row.Effects.Length; i++)
        {
            Fight.Note($"atk_log:{ResultStage.Base}效果{row.Id},生效。");
            var record = node[ResultStage.Base, i];
            // Apply sets these two as well, but the passives triggered before it already need them.
            record.result = row;
            record.skill = skillInfo;
            if (triggerNode is null && roleInfo.HasTrigger(TriggerType.FrontAttack))
                roleInfo.TriggerSkill(TriggerType.FrontAttack, PayloadOf(record));
            Apply(row, record, target, i);
            CreateEffect(SkillEffectType.Hit, target);
            doExtraResult(record);
        }
    }

    /// <summary>Applies the extra results that follow a hit.</summary>
    private void doExtraResult(OutcomeResultInfo hit)
    {
        var rows = skillInfo.otherResults;
        if (rows.Count == 0) return;
        if (roleInfo.buffControl.CheckBuffStatus(BuffResultType.Seal))
        {
            Fight.Note($"log:{roleInfo.Name}被封印使用额外效果失效。");
            return;
        }
        int[] counts = Outcome(curResultTimes).otherResultCount;
        for (int rowIndex = 0; rowIndex < rows.Count; rowIndex++)
        {
            if (rows[rowIndex] is not { } row)
            {
                ReportMissing();
                continue;
            }
            Fight.Note($"执行额外效果：{KindOf(row)}");
            // If the same row is in the list twice, both entries share one count.
            ref int count = ref counts[rows.IndexOf(row)];
            // A result without its own targets is for the fighter that was hit. One with its own targets has a limit, because it would otherwise be
            // repeated for each fighter that was hit.
            if (row.target.Length == 0) DoResult(row, rowIndex, hit, hit.carrier, ref count);
            else if (count < ExtraLimit)
                foreach (var target in SkillTool.ComputeSkillTarget(this, row.Targets, trigger: null))
                    DoResult(row, rowIndex, hit, target, ref count);
        }
    }

    /// <summary>Applies one extra result to one fighter, if its conditions are met.</summary>
    /// <param name="count">How often this result has been applied in this hit.</param>
    private void DoResult(ResultInfo row, int rowIndex, OutcomeResultInfo hit, BattleProperties target, ref int count)
    {
        if (FirstFailed(row.Conditions, row.Probability, hit) is { } failed)
        {
            Fight.Note($"extra_log:{roleInfo.Name}额外效果.索引:{failed},id:{row.Id} 未通过额外效果条件判断");
            return;
        }
        count++;
        Fight.Note($"atk_log:{ResultStage.Other}效果{row.Id},生效。");
        for (int i = 0; i < row.Effects.Length; i++)
        {
            Apply(row, hit.outcomeNode!.Extra(rowIndex, i), target, i);
            Fight.Note($"extra_log:额外效果生效");
        }
    }

    /// <summary>Applies one effect of a result. Before each of them, the result's first effects are applied to the fighter that was hit.</summary>
    private void Apply(ResultInfo row, OutcomeResultInfo record, BattleProperties target, int index)
    {
        record.result = row;
        record.skill = skillInfo;
        DoFirstResult(row, record);
        doResult(row.Effects[index], record, target);
    }

    private void DoFirstResult(ResultInfo row, OutcomeResultInfo record)
    {
        if (row.FirstEffects.Length == 0) return;
        if (FirstFailed(row.FirstConditions, row.FirstProbability, record) is { } failed)
        {
            Fight.Note($"extra_log:{roleInfo.Name}先行效果.index:{failed},id:{row.Id} 未通过先行效果条件判断");
            return;
        }
        for (int i = 0; i < row.FirstEffects.Length; i++)
        {
            doResult(row.FirstEffects[i], record, record.carrier);
            Fight.Note($"first_log:先行效果index:{i}生效");
        }
    }

    /// <summary>Applies a single effect of any result. (<see cref="DoResult"/> applies a whole extra result.)</summary>
    private void doResult(CellRule<ResultType> effect, OutcomeResultInfo record, BattleProperties target)
    {
        // These never miss. Damage and buffs set the kind of hit themselves.
        bool alwaysLands = effect.type is ResultType.Revive or ResultType.ReleaseSkill or ResultType.TriggerBuff or ResultType.DispelBuff
            or ResultType.DispelDebuff or ResultType.DispelControl or ResultType.DispelUncontrol;
        if (alwaysLands) record.hurtType = HurtType.Ordinary;
        switch (effect.type)
        {
            case ResultType.Restore:
                SkillTool.DoRestore(target, effect, record);
                NoteValue(target, record, "治疗效果");
                break;
            case ResultType.PhysHurt or ResultType.MatkHurt:
                SkillTool.DoHurt(target, effect, record);
                if (record.hurtType == HurtType.Crt) Fight.Note($"log:角色: {roleInfo.Name} 对目标: {target.Name} 造成的伤害产生暴击");
                NoteValue(target, record, "伤害值");
                OnAttack(record);
                break;
            case ResultType.SharePhysHurt or ResultType.ShareMatkHurt:
                SkillTool.DoShareHurt(target, targets.Count, effect, record);
                OnAttack(record);
                break;
            case ResultType.RealHurt:
                SkillTool.DoRealHurt(target, effect, record);
                NoteValue(target, record, "真实伤害值");
                OnAttack(record);
                break;
            case ResultType.Addbuff: DoAddBuff(target, effect, record); break;
            // A stat bonus for this effect: stat:amount.
            case ResultType.FirstProp: record.firstProp.Add(effect.Stat(0), effect.Float(1)); break;
            // The health as a share of a stat: stat:ratio.
            case ResultType.Revive: target.Revive(target[effect.Stat(0)] * effect.Float(1)); break;
            // The number of buffs to remove.
            case ResultType.DispelBuff: target.buffControl.DeleteBuff(BuffType.Buff, effect.Int(0)); break;
            case ResultType.DispelDebuff: target.buffControl.DeleteBuff(BuffType.Debuff, effect.Int(0)); break;
            case ResultType.DispelControl: target.buffControl.DeleteBuff(BuffType.DeBuff_Control, effect.Int(0)); break;
            case ResultType.DispelUncontrol: target.buffControl.DeleteBuff(BuffType.DeBuff_Uncontrol, effect.Int(0)); break;
            case ResultType.ReleaseSkill: isNewSkill = effect.Int(0); break;
            case ResultType.TriggerBuff:
                if (target.buffControl.GetBuff(effect.Int(0)) is { } node) target.buffControl.DoTrigger(node);
                break;
        }
    }

    private void DoAddBuff(BattleProperties target, CellRule<ResultType> effect, OutcomeResultInfo record)
    {
        for (int i = 0; i < effect.prop.Length; i++)
            if (Fight.Tables.Buff(effect.Int(i)) is { } buff) target.buffControl.AddBuff(buff, roleInfo, record);
            else Fight.ReportProblem($"Result {record.result!.Id} adds the buff {effect[i]}, which doesn't exist.");
    }

    /// <summary>Only the hits themselves are attacks. Results before and after them trigger no skills.</summary>
    private void OnAttack(OutcomeResultInfo record)
    {
        if (record.stageType != ResultStage.Base) return;
        var payload = PayloadOf(record);
        var team = Fight.teams[(int)roleInfo.side];
        team.TriggerSkill(TriggerType.OwnAttack, payload);
        roleInfo.TriggerSkill(TriggerType.Attack, payload);
        if (record.hurtType == HurtType.Crt) team.TriggerSkill(TriggerType.OwnCrt, payload);
    }

    private SkillTriggerOutcome PayloadOf(OutcomeResultInfo record) =>
        new() { trigger = [roleInfo], relative = targets, resultInfo = record, skillInfo = skillInfo };

    /// <summary>Queues the skill that an effect wants to be used next.</summary>
    private void DoReleaseSkill()
    {
        if (isNewSkill >= roleInfo.skill.Count)
        {
            Fight.ReportProblem($"Skill {skillInfo.id} uses skill {isNewSkill} of {roleInfo.Name}, who has only {roleInfo.skill.Count}.");
            return;
        }
        var next = roleInfo.skill[isNewSkill].Info;
        Fight.AddTriggerSkill(new(TriggerUseType.WhenFinish, next, roleInfo, TriggerType.None, reference: null), isFront: true);
    }

    private void NoteValue(BattleProperties target, OutcomeResultInfo record, string what) =>
        Fight.Note($"log:角色: {roleInfo.Name} 对目标: {target.Name} 的{what}value:{record.value},效果阶段:{record.stageType}");

    private static ResultType KindOf(ResultInfo row) => row.Effects is [var first, ..] ? first.type : ResultType.None;

    private void ReportMissing() => Fight.ReportProblem($"Skill {skillInfo.id} names a result that doesn't exist.");
}
