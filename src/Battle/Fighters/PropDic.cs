namespace Toybox.Battle;

/// <summary>The stats of a fighter without buffs. Types after <see cref="PropType.Ignore_def"/> aren't stored and read as 0.</summary>
public sealed class PropDic
{
    internal const int Count = (int)PropType.Ignore_def + 1;

    private readonly float[] values = new float[Count];

    /// <summary>As an unsigned number, a negative type is higher than the count too.</summary>
    internal static bool IsStored(PropType type) => (uint)type < Count;

    public float this[PropType type]
    {
        get => IsStored(type) ? values[(int)type] : 0;
        set
        {
            if (IsStored(type)) values[(int)type] = value;
        }
    }

    public PropDic Copy()
    {
        var copy = new PropDic();
        values.CopyTo(copy.values, 0);
        return copy;
    }
}

/// <summary>Temporary bonuses on stats. Bonuses on the same stat add up.</summary>
public sealed class TempPropDic
{
    /// <summary>By type; null until the first bonus, because most effects have none.</summary>
    private float[]? sums;

    public float this[PropType type] => sums is not null && PropDic.IsStored(type) ? sums[(int)type] : 0;

    public void Add(PropType type, float amount)
    {
        if (!PropDic.IsStored(type)) return;
        sums ??= new float[PropDic.Count];
        sums[(int)type] += amount;
    }

    public void Clear()
    {
        if (sums is not null) Array.Clear(sums);
    }
}
