namespace Toybox.Battle;

/// <summary>A buff on a fighter.</summary>
public sealed class BuffNode
{
    public readonly BuffControl control;
    public readonly BuffInfo buffInfo;
    public readonly BattleProperties carrier;
    /// <summary>The fighter who gave the buff; null for none.</summary>
    public readonly BattleProperties? sponsor;

    /// <summary>The rounds since the buff began. Only meant for buffs that end after a number of rounds; the others count from -1.</summary>
    public int roundCount { get; private set; } = -1;
    /// <summary>The number of stacks.</summary>
    public int overlayCount { get; private set; } = 1;
    /// <summary>The attacks on the carrier since the buff began.</summary>
    public int hitCount { get; private set; }
    /// <summary>The sum of what these attacks did to the carrier's health.</summary>
    public float hurtValue { get; internal set; }
    /// <summary>The remaining strength of the buff's shield.</summary>
    public float offsetValue { get; internal set; }
    /// <summary>Whether the buff has ended.</summary>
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
        // stat:ratio
        foreach (var cell in buffInfo.buffResults)
            if (cell.type == BuffResultType.OffsetHurt) offsetValue = carrier[cell.Stat(0)] * cell.Float(1);
        hitCount = 0;
        bool hasRounds = Array.Exists(buffInfo.buffInvalids, end => end.type == BuffInvalid.Rounds);
        SetStacks(1); // This can already end the buff, so it comes before the check of isInvalid.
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

    /// <summary>Counts an attack on the carrier, and ends the buff if it ends after a number of attacks.</summary>
    internal void CheckInvalidHit()
    {
        hitCount++;
        if (isInvalid) return;
        foreach (var end in buffInfo.buffInvalids)
            if (end.type == BuffInvalid.Hits && EndsByHit(end))
            {
                End();
                return;
            }
    }

    /// <summary>The cell is maxHits:chance:chance…: the buff may end earlier, with a chance for each hit.</summary>
    private bool EndsByHit(CellRule<BuffInvalid> end)
    {
        if (hitCount >= end.Int(0)) return true;
        bool hasChance = hitCount < end.prop.Length;
        return hasChance && carrier.Fight.Dice.Value() <= end.Float(hitCount);
    }

    /// <summary>Ends the buff if the count has reached the number for this kind of end.</summary>
    private void EndWhen(BuffInvalid kind, int count)
    {
        if (isInvalid) return;
        foreach (var end in buffInfo.buffInvalids)
            if (end.type == kind && count >= end.Int(0))
            {
                End();
                return;
            }
    }

    private void End()
    {
        OnBuffInvalid();
        control.ResetBuffProp();
    }

    /// <summary>
    /// Ends the buff. Its stat bonuses stay until the next <see cref="BuffControl.ResetBuffProp"/>. The end effects are shown each time, even if
    /// the buff had already ended.
    /// </summary>
    internal void OnBuffInvalid()
    {
        bool hadEnded = isInvalid;
        isInvalid = true;
        carrier.Fight.Publish(new BuffEnded(this, Again: hadEnded));
    }
}
