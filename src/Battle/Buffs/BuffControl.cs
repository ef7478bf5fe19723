namespace Toybox.Battle;

/// <summary>The buffs of a fighter.</summary>
public sealed partial class BuffControl(BattleProperties fighter)
{
    private readonly record struct Function(BuffNode Node, CellRule<BuffResultType> Rule);

    private readonly List<Function>?[] resultDictionary = new List<Function>?[(int)BuffResultType.ContinueReviseHp + 1];

    public readonly BattleProperties roleInfo = fighter;

    /// <summary>All of this fight, those that have ended too.</summary>
    public readonly List<BuffNode> buffs = [];

    /// <summary>The stat bonuses from all buffs.</summary>
    public readonly TempPropDic prop = new();

    private Fight Fight => roleInfo.Fight;

    public bool HaveBuff(int id) => GetBuff(id) is not null;

    public BuffNode? GetBuff(int id)
    {
        foreach (var node in buffs)
            if (!node.isInvalid && node.buffInfo.Id == id) return node;
        return null;
    }

    public bool CheckBuffStatus(BuffResultType type) => Live(type).Count > 0;

    /// <summary>The taunting enemy that this fighter must attack; null once that enemy is dead.</summary>
    public BattleProperties? Taunter() =>
        Live(BuffResultType.Mock) is [{ Node.sponsor: { isDead: false } sponsor }, ..] ? sponsor : null;

    public bool IsImmuneToHurt()
    {
        foreach (var (node, rule) in Live(BuffResultType.ImmunoHurt))
            if (node.hitCount < rule.Int(0)) return true;
        return false;
    }

    /// <param name="outcome">The effect that adds it, if any.</param>
    /// <param name="prob">The chance of a control buff that no effect adds.</param>
    public void AddBuff(BuffInfo buffInfo, BattleProperties? sponsor, OutcomeResultInfo? outcome, float prob)
    {
        // The buff ends with its carrier's death, which has happened but isn't announced yet.
        if (roleInfo.isDead && buffInfo.DieClear) return;
        if (buffInfo.Type != BuffType.Buff && CheckBuffStatus(BuffResultType.ImmunoBuff))
        {
            Fight.Note($"log:角色: {sponsor?.Name} 对 {roleInfo.Name} 的debuff被免疫失效。");
            Refuse(buffInfo, outcome);
            return;
        }
        if (buffInfo.Stack != 0 && GetBuff(buffInfo.Id) is { } existing)
        {
            if (buffInfo.Stack == 1) existing.ResetInvalid();
            else existing.SetStacks(Math.Min(buffInfo.Stack, existing.overlayCount + 1));
            if (!existing.isInvalid) Fight.Publish(new BuffChanged(existing));
        }
        else
        {
            if (buffInfo.Type == BuffType.DeBuff_Control
                && !(outcome is null ? SkillTool.OnControl(sponsor, roleInfo, prob) : SkillTool.OnControl(outcome)))
            {
                Fight.Note($"log:角色: {sponsor?.Name} 对 {roleInfo.Name} 的控制类buff判定失败。");
                Refuse(buffInfo, outcome);
                return;
            }
            Attach(new(this, buffInfo, sponsor));
        }
        if (outcome is not null) outcome.hurtType = HurtType.Ordinary;
        ResetBuffProp();
    }

    private void Refuse(BuffInfo buffInfo, OutcomeResultInfo? outcome)
    {
        if (outcome is not null) outcome.hurtType = HurtType.Out;
        Fight.Publish(new BuffRefused(roleInfo, buffInfo));
    }

    private void Attach(BuffNode node)
    {
        buffs.Add(node);
        Fight.Note($"log:角色: {node.sponsor?.Name} 对 {roleInfo.Name} 添加buff:{node.buffInfo.Id}");
        Fight.Publish(new BuffBegan(node));
        if (node.isInvalid) return;
        foreach (var function in node.buffInfo.buffResults)
            if ((uint)function.type < resultDictionary.Length) (resultDictionary[(int)function.type] ??= []).Add(new(node, function));
        if (node.buffInfo.IsGlobalBuff != 0)
            Fight.addGlobalBuff(node.buffInfo.IsGlobalBuff == 2 ? TeamSide.All : roleInfo.side, node);
    }

    /// <summary>The active functions of this kind; those of ended buffs are removed.</summary>
    private List<Function> Live(BuffResultType type)
    {
        if (resultDictionary[(int)type] is not { } list) return None;
        list.RemoveAll(function => function.Node.isInvalid);
        return list;
    }

    private static readonly List<Function> None = [];

    /// <summary>
    /// Removes random buffs of this type, or all of them when the count is 0. It stops at the first buff that can't be removed. Blessings
    /// are never chosen.
    /// </summary>
    public void DeleteBuff(BuffType type, int count)
    {
        var list = buffs.FindAll(node => !node.isInvalid && !node.buffInfo.IsBlessing && IsListedAs(type, node.buffInfo.Type));
        if (count == 0) count = list.Count;
        else Fight.Dice.Shuffle(list);
        for (int i = 0; i < count && i < list.Count && list[i].buffInfo.IsToBeClear; i++) list[i].OnBuffInvalid();
        ResetBuffProp();
    }

    private static bool IsListedAs(BuffType asked, BuffType own) => asked == own || (asked, own) is
        (BuffType.Debuff, BuffType.DeBuff_Control) or (BuffType.DeBuff_Uncontrol, BuffType.Debuff);

    internal void DeadClear()
    {
        foreach (var node in buffs)
            if (node.buffInfo.DieClear) node.OnBuffInvalid();
        ResetBuffProp();
    }

    internal void OnRoundStart()
    {
        foreach (var (node, rule) in Live(BuffResultType.ContinueReviseHp).ToArray())
        {
            if (roleInfo.isDead) return;
            if (!node.isInvalid) DoReviseHp(rule, node);
        }
    }

    internal void OnRoundEnd()
    {
        if (roleInfo.isDead) return;
        for (int i = 0; i < buffs.Count; i++)
            if (!buffs[i].isInvalid) buffs[i].SetRounds(buffs[i].roundCount + 1);
    }

    /// <summary>Called when the fighter was attacked, even if the attack missed, and is still alive.</summary>
    internal void OnBeAttack(OutcomeResultInfo outcome)
    {
        DoBreed();
        if (outcome.sponsor is { } attacker) DoInfect(attacker);
        if (roleInfo.isDead) return;
        for (int i = 0; i < buffs.Count; i++)
        {
            buffs[i].CheckInvalidHit();
            buffs[i].hurtValue += outcome.value;
        }
    }

    private void DoBreed() => Spread(BuffResultType.Breed, roleInfo);

    private void DoInfect(BattleProperties target) => Spread(BuffResultType.Infect, target);

    private void Spread(BuffResultType kind, BattleProperties to)
    {
        if (resultDictionary[(int)kind] is null) return;
        foreach (var (_, rule) in Live(kind).ToArray())
        {
            if (Fight.Tables.Buff(rule.Int(1)) is not { } row) continue;
            // A control buff makes its own roll when it is added; a plain debuff is always added.
            if (row.Type is BuffType.Debuff or BuffType.DeBuff_Control) to.buffControl.AddBuff(row, roleInfo, null, rule.Float(0));
            else if (Fight.Dice.Value() <= rule.Float(0)) to.buffControl.AddBuff(row, roleInfo, null, 0);
        }
    }

    /// <summary>Applies the effects of a buff immediately.</summary>
    public void DoTrigger(BuffNode node)
    {
        if (node.isInvalid) return;
        foreach (var function in node.buffInfo.buffResults)
            if (function.type == BuffResultType.Breed) DoBreed();
            else if (function.type is BuffResultType.ReviseHp or BuffResultType.ContinueReviseHp) DoReviseHp(function, node);
    }

    private float BaseOfShare(PropType stat) => roleInfo[stat] * (stat is PropType.MaxHp or PropType.Hp ? roleInfo.build.HpShareScale : 1);

    private void DoReviseHp(CellRule<BuffResultType> p, BuffNode node)
    {
        float amount = BaseOfShare(p.Stat(1)) * p.Float(2);
        if (p[0] == "1") amount = -amount;
        if (p.type == BuffResultType.ContinueReviseHp)
            amount *= Math.Max(0, 1 + roleInfo[PropType.Continue_hurt_add] - roleInfo[PropType.Continue_hurt_reduce]);
        roleInfo.DoReviseHp(amount, null, credit: node.sponsor);
    }
}
