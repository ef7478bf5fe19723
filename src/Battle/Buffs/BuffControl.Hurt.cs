namespace Toybox.Battle;

// The effects of buffs on stats, and on the damage that their carrier deals and takes. Damage is a change of health, so it is 0 or negative.
public sealed partial class BuffControl
{
    /// <summary>Recalculates the stat bonuses from all buffs.</summary>
    internal void ResetBuffProp()
    {
        prop.Clear();
        foreach (var (_, p) in Live(BuffResultType.PropUp)) prop.Add(p.Stat(0), p.Float(1));
        foreach (var (_, p) in Live(BuffResultType.PropDown)) prop.Add(p.Stat(0), -p.Float(1));
        foreach (var (_, p) in Live(BuffResultType.RowCondition))
            if (roleInfo.Row == p.Int(0)) prop.Add(p.Stat(1), p.Float(2));
        foreach (var (node, p) in Live(BuffResultType.NumberStreng))
            foreach (var _ in Counted(node, p)) prop.Add(p.Stat(1), p.Float(2));
        foreach (var (node, p) in Live(BuffResultType.LayerStreng))
            foreach (var other in Counted(node, p)) prop.Add(p.Stat(1), p.Float(2) * other.overlayCount);
    }

    /// <summary>The buffs that are counted to strengthen this one: those of the other side, or the global ones of both sides.</summary>
    private List<BuffNode> Counted(BuffNode node, CellRule<BuffResultType> p)
    {
        var otherSide = roleInfo.side == TeamSide.OwnSide ? TeamSide.OtherSide : TeamSide.OwnSide;
        return Fight.GlobalBuffs(node.buffInfo.IsGlobalBuff == 1 ? otherSide : TeamSide.All, p.Int(0));
    }

    /// <summary>The stat bonuses from buffs that apply only to a hit on this target.</summary>
    internal TempPropDic ResetTempProp(BattleProperties target)
    {
        var blow = new TempPropDic();
        foreach (var (_, p) in Live(BuffResultType.PropCondition))
        {
            bool isHigher = target[p.Stat(0)] > roleInfo[p.Stat(0)];
            blow.Add(p.Stat(isHigher ? 1 : 3), p.Float(isHigher ? 2 : 4));
        }
        foreach (var (_, p) in Live(BuffResultType.BuffCondition))
            for (int i = 2; i < p.prop.Length; i++)
                if (target.buffControl.HaveBuff(p.Int(i)))
                {
                    blow.Add(p.Stat(0), p.Float(1));
                    break;
                }
        return blow;
    }

    /// <summary>The cell is stat:ratio, with the carrier's stat. For stat 28 it is a share of the given damage instead.</summary>
    private float Amount(CellRule<BuffResultType> p, float blow) => p.Float(1) * (p.Stat(0) == PropType.FinalHurt ? blow : BaseOfShare(p.Stat(0)));

    private float Sum(List<Function> functions, float blow)
    {
        float sum = 0;
        foreach (var (_, p) in functions) sum += Amount(p, blow);
        return sum;
    }

    public float DoReboundHurt(float value, OutcomeResultInfo outcome)
    {
        if (Live(BuffResultType.ReboundHurt) is not { Count: > 0 } live || outcome.sponsor is not { } attacker) return value;
        float sum = Sum(live, MathF.Abs(value));
        Fight.Note($"log:{attacker.Name} 受到反弹伤害,value:{sum}");
        attacker.DoReviseHp(-sum, roleInfo);
        return value;
    }

    public float DoAbsorbHurt(float value, OutcomeResultInfo outcome)
    {
        if (Live(BuffResultType.AbsorbHurt) is not { Count: > 0 } live) return value;
        float sum = Sum(live, value);
        Fight.Note($"log:{outcome.carrier.Name} 吸收伤害,value:{sum}");
        return Math.Min(0, sum + value);
    }

    /// <summary>Shields absorb the damage one after another until they are used up.</summary>
    public float DoOffsetHurt(float value)
    {
        foreach (var (node, _) in Live(BuffResultType.OffsetHurt))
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

    public float DoExtraHurt(float value, OutcomeResultInfo outcome)
    {
        if (Live(BuffResultType.ExtraHurt) is not { Count: > 0 } live) return value;
        outcome.extraValue = Sum(live, value);
        Fight.Note($"log:{outcome.carrier.Name} 受到额外伤害,value:{outcome.extraValue}");
        return value;
    }

    public float DoShareHurt(float value, OutcomeResultInfo outcome)
    {
        // Damage is only shared while the fighter who gave the buff is alive.
        var shared = Live(BuffResultType.ShareHurt).FindLast(function => function.Node.sponsor is { isDead: false });
        if (shared is not { Node.sponsor: { } helper, Rule: var p }) return value;
        float share = p.Float(0) * value;
        Fight.Note($"log:{helper.Name} 受到分摊伤害,value:{share}");
        helper.DoReviseHp(share, outcome.sponsor);
        return Math.Min(0, value - share);
    }

    public float DoShareEqually(float value, OutcomeResultInfo outcome)
    {
        if (Live(BuffResultType.ShareEqually) is not [.., var (node, _)]) return value;
        var carriers = Fight.GlobalBuffs(roleInfo.side, node.buffInfo.Id);
        if (carriers.Count == 0) return value;
        float share = value / carriers.Count;
        foreach (var other in carriers.ToArray())
        {
            if (other.carrier == roleInfo) continue;
            Fight.Note($"log:{other.carrier.Name} 受到均摊伤害,value:{share}");
            other.carrier.DoReviseHp(share, outcome.sponsor);
        }
        return share;
    }

    public float DoReduceCrt(float value, OutcomeResultInfo outcome)
    {
        if (outcome.hurtType != HurtType.Crt || Live(BuffResultType.CrtReduce) is not { Count: > 0 } live) return value;
        float sum = 0;
        foreach (var (_, p) in live) sum += p.Float(0) * value;
        Fight.Note($"log:暴击伤害减少{sum}");
        return sum + value;
    }

    public void DoAttackRestore(float value, OutcomeResultInfo outcome)
    {
        if (Live(BuffResultType.AttackRestore) is not { Count: > 0 } live || outcome.sponsor is not { } attacker) return;
        foreach (var (_, p) in live)
        {
            float amount = Amount(p, MathF.Abs(value));
            Fight.Note($"log:{attacker.Name} 攻击回复生命值,value:{amount}");
            attacker.DoReviseHp(amount, roleInfo);
        }
    }
}
