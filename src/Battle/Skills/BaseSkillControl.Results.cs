namespace Toybox.Battle;

public abstract partial class BaseSkillControl
{
    private readonly List<ResultOutcome?> resultOutcome = [];
    /// <summary>The index of the fighter's skill that is used right after this one; -1 = none.</summary>
    private int isNewSkill = -1;

    /// <summary>The maximum number of times that an extra result can happen in one hit.</summary>
    protected virtual int ExtraLimit => 1;

    protected int Delay(int blow)
    {
        if (skillInfo.AtkDelay is { } delays && blow < delays.Length) return delays[blow];
        Fight.ReportProblem($"Skill {skillInfo.id} has {skillInfo.AtkTimes} blows and only {skillInfo.AtkDelay?.Length ?? 0} delays.");
        return 0;
    }

    private ResultOutcome Outcome(int blow)
    {
        while (resultOutcome.Count <= blow) resultOutcome.Add(null);
        return resultOutcome[blow] ??= new(roleInfo, skillInfo.otherResults.Count);
    }

    private OutcomeNode NodeOf(BattleProperties target, int blow)
    {
        var node = Outcome(blow)[target];
        node.tempProp = roleInfo.buffControl.ResetTempProp(target);
        return node;
    }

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
                var node = NodeOf(target, 0);
                for (int i = 0; i < row.Effects.Length; i++) Apply(row, node[ResultStage.Start, i], target, i);
            }
        }
    }

    /// <summary>Applies one hit to one fighter, with its extra results.</summary>
    protected void doBaseResult(BattleProperties target)
    {
        var rows = skillInfo.baseResults;
        if (rows.Count == 0) return;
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
            record.result = row;
            record.skill = skillInfo;
            if (triggerNode is null && roleInfo.HasTrigger(TriggerType.FrontAttack))
                roleInfo.TriggerSkill(TriggerType.FrontAttack, PayloadOf(record));
            Apply(row, record, target, i);
            CreateEffect(SkillEffectType.Hit, target);
            doExtraResult(record);
        }
    }

    private void doExtraResult(OutcomeResultInfo blow)
    {
        var rows = skillInfo.otherResults;
        if (rows.Count == 0) return;
        if (roleInfo.buffControl.CheckBuffStatus(BuffResultType.Seal))
        {
            Fight.Note($"log:{roleInfo.Name}被封印使用额外效果失效。");
            return;
        }
        int[] done = Outcome(curResultTimes).otherResultCount;
        for (int a = 0; a < rows.Count; a++)
        {
            if (rows[a] is not { } row)
            {
                ReportMissing();
                continue;
            }
            Fight.Note($"执行额外效果：{KindOf(row)}");
            // If the same row is in the list twice, both entries share one count.
            int counted = rows.IndexOf(row);
            if (row.target.Length == 0) DoResult(row, a, blow, blow.carrier, ref done[counted]);
            else if (done[counted] < ExtraLimit)
                foreach (var target in SkillTool.ComputeSkillTarget(this, row.Targets, null))
                    DoResult(row, a, blow, target, ref done[counted]);
        }
    }

    private void DoResult(ResultInfo row, int a, OutcomeResultInfo blow, BattleProperties target, ref int done)
    {
        if (FirstFailed(row.Conditions, row.Probability, blow) is { } failed)
        {
            Fight.Note($"extra_log:{roleInfo.Name}额外效果.索引:{failed},id:{row.Id} 未通过额外效果条件判断");
            return;
        }
        done++;
        Fight.Note($"atk_log:{ResultStage.Other}效果{row.Id},生效。");
        for (int i = 0; i < row.Effects.Length; i++)
        {
            Apply(row, blow.outcomeNode!.Extra(a, i), target, i);
            Fight.Note($"extra_log:额外效果生效");
        }
    }

    /// <summary>Applies one effect of a row. Before each of them, the row's first effects are applied to the fighter that was hit.</summary>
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

    private void doResult(CellRule<ResultType> effect, OutcomeResultInfo record, BattleProperties target)
    {
        // These never miss. Damage and buffs set the kind of hit themselves.
        if (effect.type is ResultType.Revive or ResultType.ReleaseSkill or ResultType.TriggerBuff or ResultType.DispelBuff
            or ResultType.DispelDebuff or ResultType.DispelControl or ResultType.DispelUncontrol) record.hurtType = HurtType.Ordinary;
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
            case ResultType.FirstProp: record.firstProp.Add(effect.Stat(0), effect.Float(1)); break;
            case ResultType.Revive: target.Revive(target[effect.Stat(0)] * effect.Float(1)); break;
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
            if (Fight.Tables.Buff(effect.Int(i)) is { } buff) target.buffControl.AddBuff(buff, roleInfo, record, 0);
            else Fight.ReportProblem($"Result {record.result!.Id} adds the buff {effect[i]}, which is no row.");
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

    private void DoReleaseSkill()
    {
        if (isNewSkill < roleInfo.skill.Count)
            Fight.AddTriggerSkill(new(TriggerUseType.WhenFinish, roleInfo.skill[isNewSkill].Info, roleInfo, TriggerType.None, null), isFront: true);
        else Fight.ReportProblem($"Skill {skillInfo.id} asks for skill {isNewSkill} of {roleInfo.Name}, who has {roleInfo.skill.Count}.");
    }

    private void NoteValue(BattleProperties target, OutcomeResultInfo record, string what) =>
        Fight.Note($"log:角色: {roleInfo.Name} 对目标: {target.Name} 的{what}value:{record.value},效果阶段:{record.stageType}");

    private static ResultType KindOf(ResultInfo row) => row.Effects is [var first, ..] ? first.type : ResultType.None;

    private void ReportMissing() => Fight.ReportProblem($"Skill {skillInfo.id} names a result that is no row.");
}
