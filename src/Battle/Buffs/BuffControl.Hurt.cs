namespace Toybox.Battle;

// The effects of buffs on stats, and on the damage that their carrier takes. Damage is a change of health, so it is 0 or negative. Each method
// that returns a value returns the damage that is left for the carrier. "cell" holds the parameters of a buff in the order of the table cell.
public sealed partial class BuffControl
{
    /// <summary>Recalculates the stat bonuses from all buffs.</summary>
    internal void ResetBuffProp()
    {
        prop.Clear();
        // stat:amount
        foreach (var (_, cell) in ActiveFunctions(BuffResultType.PropUp)) prop.Add(cell.Stat(0), cell.Float(1));
        foreach (var (_, cell) in ActiveFunctions(BuffResultType.PropDown)) prop.Add(cell.Stat(0), -cell.Float(1));
        // row:stat:amount, for carriers in this row, counted from 0
        foreach (var (_, cell) in ActiveFunctions(BuffResultType.RowCondition))
            if (roleInfo.Row == cell.Int(0)) prop.Add(cell.Stat(1), cell.Float(2));
        // buffId:stat:amount, for each buff with this id, or for each of its stacks
        foreach (var (node, cell) in ActiveFunctions(BuffResultType.NumberStreng))
            foreach (var _ in CountedBuffs(node, buffId: cell.Int(0))) prop.Add(cell.Stat(1), cell.Float(2));
        foreach (var (node, cell) in ActiveFunctions(BuffResultType.LayerStreng))
            foreach (var counted in CountedBuffs(node, buffId: cell.Int(0))) prop.Add(cell.Stat(1), cell.Float(2) * counted.overlayCount);
    }

    /// <summary>The buffs that are counted to strengthen this one: those of the other side, or the global ones of both sides.</summary>
    private List<BuffNode> CountedBuffs(BuffNode node, int buffId)
    {
        const int countsOtherSide = 1;
        var otherSide = roleInfo.side == TeamSide.OwnSide ? TeamSide.OtherSide : TeamSide.OwnSide;
        return Fight.GlobalBuffs(node.buffInfo.IsGlobalBuff == countsOtherSide ? otherSide : TeamSide.All, buffId);
    }

    /// <summary>The stat bonuses from buffs that apply only to a hit on this target.</summary>
    internal TempPropDic ResetTempProp(BattleProperties target)
    {
        var bonuses = new TempPropDic();
        // comparedStat:stat:amount:stat:amount. The second pair is for targets whose compared stat isn't higher than the carrier's.
        foreach (var (_, cell) in ActiveFunctions(BuffResultType.PropCondition))
        {
            var comparedStat = cell.Stat(0);
            if (target[comparedStat] > roleInfo[comparedStat]) bonuses.Add(cell.Stat(1), cell.Float(2));
            else bonuses.Add(cell.Stat(3), cell.Float(4));
        }
        // stat:amount:buffId:buffId…, for targets with at least one of these buffs
        foreach (var (_, cell) in ActiveFunctions(BuffResultType.BuffCondition))
            for (int i = 2; i < cell.prop.Length; i++)
                if (target.buffControl.HaveBuff(cell.Int(i)))
                {
                    bonuses.Add(cell.Stat(0), cell.Float(1));
                    break;
                }
        return bonuses;
    }

    /// <summary>The cell is stat:ratio, with the carrier's stat. For <see cref="PropType.FinalHurt"/> it is a share of the damage instead.</summary>
    /// <param name="damage">Where this is passed as a negative number, the cell has a negative ratio, so that the amount is positive.</param>
    private float Amount(CellRule<BuffResultType> cell, float damage)
    {
        var stat = cell.Stat(0);
        return cell.Float(1) * (stat == PropType.FinalHurt ? damage : BaseOfShare(stat));
    }

    private float Sum(List<Function> functions, float damage)
    {
        float sum = 0;
        foreach (var (_, cell) in functions) sum += Amount(cell, damage);
        return sum;
    }

    /// <summary>The attacker takes damage too.</summary>
    public float DoReboundHurt(float value, OutcomeResultInfo outcome)
    {
        var functions = ActiveFunctions(BuffResultType.ReboundHurt);
        if (functions.Count == 0 || outcome.sponsor is not { } attacker) return value;
        float sum = Sum(functions, MathF.Abs(value));
        Fight.Note($"log:{attacker.Name} 受到反弹伤害,value:{sum}");
        attacker.DoReviseHp(-sum, roleInfo);
        return value;
    }

    /// <summary>Prevents a part of the damage.</summary>
    public float DoAbsorbHurt(float value, OutcomeResultInfo outcome)
    {
        var functions = ActiveFunctions(BuffResultType.AbsorbHurt);
        if (functions.Count == 0) return value;
        float sum = Sum(functions, value);
        Fight.Note($"log:{outcome.carrier.Name} 吸收伤害,value:{sum}");
        return Math.Min(0, sum + value);
    }

    /// <summary>Shields absorb the damage one after another until they are used up.</summary>
    public float DoOffsetHurt(float value)
    {
        foreach (var (node, _) in ActiveFunctions(BuffResultType.OffsetHurt))
        {
            float shield = node.offsetValue;
            if (MathF.Abs(value) >= shield)
            {
                node.offsetValue = 0;
                node.OnBuffInvalid();
                value += shield;
            }
            else
            {
                node.offsetValue = shield - MathF.Abs(value);
                value = 0;
            }
        }
        return value;
    }

    /// <summary>Stores additional damage, which follows the damage of the hit.</summary>
    public float DoExtraHurt(float value, OutcomeResultInfo outcome)
    {
        var functions = ActiveFunctions(BuffResultType.ExtraHurt);
        if (functions.Count == 0) return value;
        outcome.extraValue = Sum(functions, value);
        Fight.Note($"log:{outcome.carrier.Name} 受到额外伤害,value:{outcome.extraValue}");
        return value;
    }

    /// <summary>The fighter who gave the buff takes a share of the damage, while he is alive.</summary>
    public float DoShareHurt(float value, OutcomeResultInfo outcome)
    {
        var function = ActiveFunctions(BuffResultType.ShareHurt).FindLast(each => each.Node.sponsor is { isDead: false });
        // FindLast returns an empty function, without a node, when it finds none.
        if (function.Node?.sponsor is not { } helper) return value;
        float share = function.Cell.Float(0) * value;
        Fight.Note($"log:{helper.Name} 受到分摊伤害,value:{share}");
        helper.DoReviseHp(share, outcome.sponsor);
        return Math.Min(0, value - share);
    }

    /// <summary>All fighters of the side who carry the buff take an equal part of the damage.</summary>
    public float DoShareEqually(float value, OutcomeResultInfo outcome)
    {
        var functions = ActiveFunctions(BuffResultType.ShareEqually);
        if (functions.Count == 0) return value;
        var sameBuffs = Fight.GlobalBuffs(roleInfo.side, functions[^1].Node.buffInfo.Id);
        if (sameBuffs.Count == 0) return value;
        float share = value / sameBuffs.Count;
        foreach (var buff in sameBuffs.ToArray())
        {
            if (buff.carrier == roleInfo) continue;
            Fight.Note($"log:{buff.carrier.Name} 受到均摊伤害,value:{share}");
            buff.carrier.DoReviseHp(share, outcome.sponsor);
        }
        return share;
    }

    /// <summary>Changes the damage of critical hits by a ratio; a negative ratio reduces it.</summary>
    public float DoReduceCrt(float value, OutcomeResultInfo outcome)
    {
        var functions = ActiveFunctions(BuffResultType.CrtReduce);
        if (outcome.hurtType != HurtType.Crt || functions.Count == 0) return value;
        float sum = 0;
        foreach (var (_, cell) in functions) sum += cell.Float(0) * value;
        Fight.Note($"log:暴击伤害减少{sum}");
        return sum + value;
    }

    /// <summary>Heals the attacker.</summary>
    public void DoAttackRestore(float value, OutcomeResultInfo outcome)
    {
        var functions = ActiveFunctions(BuffResultType.AttackRestore);
        if (functions.Count == 0 || outcome.sponsor is not { } attacker) return;
        foreach (var (_, cell) in functions)
        {
            float amount = Amount(cell, MathF.Abs(value));
            Fight.Note($"log:{attacker.Name} 攻击回复生命值,value:{amount}");
            attacker.DoReviseHp(amount, roleInfo);
        }
    }
}
