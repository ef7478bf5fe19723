namespace Toybox.Battle;

/// <summary>The buffs of a fighter.</summary>
public sealed partial class BuffControl(BattleProperties fighter)
{
    /// <summary>One thing that a buff does; a buff can have several.</summary>
    /// <param name="Cell">Its parameters, in the order in which the table cell has them.</param>
    private readonly record struct Function(BuffNode Node, CellRule<BuffResultType> Cell);

    /// <summary>The functions of all buffs by their kind, a <see cref="BuffResultType"/>. ContinueReviseHp is the last kind.</summary>
    private readonly List<Function>?[] resultDictionary = new List<Function>?[(int)BuffResultType.ContinueReviseHp + 1];

    /// <summary>The fighter who carries the buffs.</summary>
    public readonly BattleProperties roleInfo = fighter;

    /// <summary>All buffs that the fighter has had in this fight, including those that have ended.</summary>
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

    public bool CheckBuffStatus(BuffResultType type) => ActiveFunctions(type).Count > 0;

    /// <summary>The taunting enemy that this fighter must attack; null once that enemy is dead.</summary>
    public BattleProperties? Taunter()
    {
        var taunts = ActiveFunctions(BuffResultType.Mock);
        return taunts.Count > 0 && taunts[0].Node.sponsor is { isDead: false } taunter ? taunter : null;
    }

    public bool IsImmuneToHurt()
    {
        foreach (var (node, cell) in ActiveFunctions(BuffResultType.ImmunoHurt))
        {
            int maxHits = cell.Int(0);
            if (node.hitCount < maxHits) return true;
        }
        return false;
    }

    /// <summary>Adds a buff, or restarts or stacks it if the fighter already has it.</summary>
    /// <param name="sponsor">The fighter who gives the buff, if any.</param>
    /// <param name="outcome">The effect of a skill that adds it, if any.</param>
    /// <param name="prob">Without an effect: the chance of a control buff.</param>
    public void AddBuff(BuffInfo buffInfo, BattleProperties? sponsor = null, OutcomeResultInfo? outcome = null, float prob = 0)
    {
        // The buff ends with its carrier's death, which has happened but isn't announced yet.
        if (roleInfo.isDead && buffInfo.DieClear) return;
        if (buffInfo.Type != BuffType.Buff && CheckBuffStatus(BuffResultType.ImmunoBuff))
        {
            Fight.Note($"log:角色: {sponsor?.Name} 对 {roleInfo.Name} 的debuff被免疫失效。");
            Refuse(buffInfo, outcome);
            return;
        }
        // With 0, the fighter can have the same buff several times. Numbers above 1 are the maximum number of stacks.
        if (buffInfo.Stack != 0 && GetBuff(buffInfo.Id) is { } existing)
        {
            const int restart = 1;
            if (buffInfo.Stack == restart) existing.ResetInvalid();
            else existing.SetStacks(Math.Min(buffInfo.Stack, existing.overlayCount + 1));
            if (!existing.isInvalid) Fight.Publish(new BuffChanged(existing));
        }
        else
        {
            bool IsControlSuccessful() => outcome is null ? SkillTool.OnControl(sponsor, roleInfo, prob) : SkillTool.OnControl(outcome);
            if (buffInfo.Type == BuffType.DeBuff_Control && !IsControlSuccessful())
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

    /// <summary>Reports that a buff wasn't added.</summary>
    private void Refuse(BuffInfo buffInfo, OutcomeResultInfo? outcome)
    {
        if (outcome is not null) outcome.hurtType = HurtType.Out;
        Fight.Publish(new BuffRefused(roleInfo, buffInfo));
    }

    /// <summary>Adds a new buff with its functions.</summary>
    private void Attach(BuffNode node)
    {
        buffs.Add(node);
        Fight.Note($"log:角色: {node.sponsor?.Name} 对 {roleInfo.Name} 添加buff:{node.buffInfo.Id}");
        Fight.Publish(new BuffBegan(node));
        // The table can have a buff that ends with its first stack.
        if (node.isInvalid) return;
        foreach (var cell in node.buffInfo.buffResults) AddFunction(new(node, cell));
        const int notCounted = 0, countedForBothSides = 2;
        if (node.buffInfo.IsGlobalBuff != notCounted)
            Fight.addGlobalBuff(node.buffInfo.IsGlobalBuff == countedForBothSides ? TeamSide.All : roleInfo.side, node);
    }

    private void AddFunction(Function function)
    {
        int kind = (int)function.Cell.type;
        // The table may have a number that no kind has.
        if (kind < 0 || kind >= resultDictionary.Length) return;
        resultDictionary[kind] ??= [];
        resultDictionary[kind]!.Add(function);
    }

    /// <summary>The functions of this kind whose buffs haven't ended.</summary>
    private List<Function> ActiveFunctions(BuffResultType type)
    {
        if (resultDictionary[(int)type] is not { } list) return None;
        list.RemoveAll(function => function.Node.isInvalid);
        return list;
    }

    private static readonly List<Function> None = [];

    /// <summary>
    /// Removes random buffs of this type, or all of them when the count is 0. It stops at the first buff that can't be removed. Blessings
    /// (good buffs that last for the whole fight) are never chosen.
    /// </summary>
    public void DeleteBuff(BuffType type, int count)
    {
        var list = buffs.FindAll(node => !node.isInvalid && !node.buffInfo.IsBlessing && IsRemovedWith(type, node.buffInfo.Type));
        if (count == 0) count = list.Count;
        else Fight.Dice.Shuffle(list);
        for (int i = 0; i < count && i < list.Count && list[i].buffInfo.IsToBeClear; i++) list[i].OnBuffInvalid();
        ResetBuffProp();
    }

    /// <summary>
    /// Whether removing one type of buff also removes the other. Removing plain debuffs also removes control buffs, and removing "uncontrol"
    /// buffs also removes plain debuffs. It doesn't work the other way round.
    /// </summary>
    private static bool IsRemovedWith(BuffType removed, BuffType other) => removed == other || (removed, other) is
        (BuffType.Debuff, BuffType.DeBuff_Control) or (BuffType.DeBuff_Uncontrol, BuffType.Debuff);

    /// <summary>Ends the buffs that don't outlast their carrier's death.</summary>
    internal void DeadClear()
    {
        // Also those that have ended before: their end effects are shown again.
        foreach (var node in buffs)
            if (node.buffInfo.DieClear) node.OnBuffInvalid();
        ResetBuffProp();
    }

    /// <summary>Damage and healing over time.</summary>
    internal void OnRoundStart()
    {
        foreach (var (node, cell) in ActiveFunctions(BuffResultType.ContinueReviseHp).ToArray())
        {
            if (roleInfo.isDead) return;
            if (!node.isInvalid) DoReviseHp(cell, node);
        }
    }

    /// <summary>Counts the rounds, which can end buffs.</summary>
    internal void OnRoundEnd()
    {
        if (roleInfo.isDead) return;
        foreach (var node in buffs)
            if (!node.isInvalid) node.SetRounds(node.roundCount + 1);
    }

    /// <summary>Called when the fighter was attacked, even if the attack missed, and is still alive.</summary>
    internal void OnBeAttack(OutcomeResultInfo outcome)
    {
        DoBreed();
        if (outcome.sponsor is { } attacker) DoInfect(attacker);
        if (roleInfo.isDead) return;
        foreach (var node in buffs)
        {
            node.CheckInvalidHit();
            node.hurtValue += outcome.value;
        }
    }

    /// <summary>Gives the carrier the buffs that he gets when he is attacked.</summary>
    private void DoBreed() => GiveBuffs(BuffResultType.Breed, roleInfo);

    /// <summary>Gives an attacker the buffs that he gets for attacking the carrier.</summary>
    private void DoInfect(BattleProperties attacker) => GiveBuffs(BuffResultType.Infect, attacker);

    private void GiveBuffs(BuffResultType kind, BattleProperties receiver)
    {
        foreach (var (_, cell) in ActiveFunctions(kind).ToArray())
        {
            float chance = cell.Float(0);
            if (Fight.Tables.Buff(cell.Int(1)) is not { } buff) continue;
            // A control buff makes its own roll when it is added; a plain debuff is always added.
            if (buff.Type is BuffType.Debuff or BuffType.DeBuff_Control) receiver.buffControl.AddBuff(buff, roleInfo, prob: chance);
            else if (Fight.Dice.Value() <= chance) receiver.buffControl.AddBuff(buff, roleInfo);
        }
    }

    /// <summary>Applies the effects of a buff immediately.</summary>
    public void DoTrigger(BuffNode node)
    {
        if (node.isInvalid) return;
        foreach (var cell in node.buffInfo.buffResults)
            // DoBreed also applies the effects of this kind that the carrier's other buffs have.
            if (cell.type == BuffResultType.Breed) DoBreed();
            else if (cell.type is BuffResultType.ReviseHp or BuffResultType.ContinueReviseHp) DoReviseHp(cell, node);
    }

    /// <summary>The carrier's stat, for buffs that use a share of it.</summary>
    private float BaseOfShare(PropType stat)
    {
        bool isHealth = stat is PropType.MaxHp or PropType.Hp;
        return roleInfo[stat] * (isHealth ? roleInfo.build.HpShareScale : 1);
    }

    /// <summary>Damages or heals the carrier. The cell is kind:stat:ratio, where kind 1 is damage.</summary>
    private void DoReviseHp(CellRule<BuffResultType> cell, BuffNode node)
    {
        float amount = BaseOfShare(cell.Stat(1)) * cell.Float(2);
        if (cell[0] == "1") amount = -amount;
        if (cell.type == BuffResultType.ContinueReviseHp)
            amount *= Math.Max(0, 1 + roleInfo[PropType.Continue_hurt_add] - roleInfo[PropType.Continue_hurt_reduce]);
        roleInfo.DoReviseHp(amount, sponsor: null, credit: node.sponsor);
    }
}
