namespace Toybox.Battle;

/// <summary>A buff on a fighter.</summary>
public sealed class BuffNode
{
    public readonly BuffControl control;
    public readonly BuffInfo buffInfo;
    public readonly BattleProperties carrier;
    public readonly BattleProperties? sponsor;

    /// <summary>-1 when the buff doesn't end after a number of rounds.</summary>
    public int roundCount { get; private set; } = -1;
    public int overlayCount { get; private set; } = 1;
    public int hitCount { get; private set; }
    public float hurtValue { get; internal set; }
    /// <summary>The remaining strength of the buff's shield.</summary>
    public float offsetValue { get; internal set; }
    public bool isInvalid { get; private set; }

    internal BuffNode(BuffControl control, BuffInfo buffInfo, BattleProperties? sponsor)
    {
        this.control = control;
        this.buffInfo = buffInfo;
        this.sponsor = sponsor;
        carrier = control.roleInfo;
        ResetInvalid();
    }

    /// <summary>Restarts the buff. The damage counted so far is kept.</summary>
    internal void ResetInvalid()
    {
        foreach (var function in buffInfo.buffResults)
            if (function.type == BuffResultType.OffsetHurt) offsetValue = carrier[function.Stat(0)] * function.Float(1);
        hitCount = 0;
        bool hasRounds = Array.Exists(buffInfo.buffInvalids, end => end.type == BuffInvalid.Rounds);
        SetStacks(1);
        SetRounds(hasRounds && !isInvalid ? 0 : -1);
    }

    internal void SetStacks(int count)
    {
        overlayCount = count;
        EndWhen(BuffInvalid.Stack, count);
    }

    internal void SetRounds(int count)
    {
        roundCount = count;
        EndWhen(BuffInvalid.Rounds, count);
    }

    internal void CheckInvalidHit()
    {
        hitCount++;
        if (isInvalid) return;
        foreach (var end in buffInfo.buffInvalids)
            if (end.type == BuffInvalid.Hits && (hitCount >= end.Int(0)
                || hitCount < end.prop.Length && carrier.Fight.Dice.Value() <= end.Float(hitCount)))
            {
                OnBuffInvalid();
                control.ResetBuffProp();
                return;
            }
    }

    private void EndWhen(BuffInvalid kind, int count)
    {
        if (isInvalid) return;
        foreach (var end in buffInfo.buffInvalids)
            if (end.type == kind && count >= end.Int(0))
            {
                OnBuffInvalid();
                control.ResetBuffProp();
                return;
            }
    }

    /// <summary>The end effects are shown each time, even if the buff had already ended.</summary>
    internal void OnBuffInvalid()
    {
        bool again = isInvalid;
        isInvalid = true;
        carrier.Fight.Publish(new BuffEnded(this, again));
    }
}
