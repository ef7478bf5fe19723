namespace Toybox.Battle;

/// <summary>All random numbers of a fight come from here. The same line-ups with the same seed give the same fight.</summary>
public sealed class BattleDice(ulong seed)
{
    private readonly Dice dice = new(seed);

    /// <summary>0 to 1, both ends included.</summary>
    public float Value() => dice.Value();

    /// <summary>From min up to, but without, max.</summary>
    public int Range(int min, int max) => dice.Range(min, max);

    public void Shuffle<T>(IList<T> list)
    {
        for (int i = list.Count - 1; i > 0; i--)
        {
            int other = dice.Range(0, i + 1);
            (list[i], list[other]) = (list[other], list[i]);
        }
    }
}
