namespace Toybox.Battle;

/// <summary>The stats of a fighter without buffs. Types after <see cref="PropType.Ignore_def"/> aren't stored and read as 0.</summary>
public sealed class PropDic
{
    internal const int Count = (int)PropType.Ignore_def + 1;

    private readonly float[] values = new float[Count];

    public float this[PropType type]
    {
        get => (uint)type < Count ? values[(int)type] : 0;
        set
        {
            if ((uint)type < Count) values[(int)type] = value;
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
    private float[]? sums;

    public float this[PropType type] => sums is not null && (uint)type < PropDic.Count ? sums[(int)type] : 0;

    public void Add(PropType type, float amount)
    {
        if ((uint)type < PropDic.Count) (sums ??= new float[PropDic.Count])[(int)type] += amount;
    }

    public void Clear()
    {
        if (sums is not null) Array.Clear(sums);
    }
}
