namespace Toybox.Engine;

/// <summary>The game's random numbers. With the same seed they come in the same order.</summary>
public sealed class Dice
{
    private ulong state;

    /// <summary>With a seed that is different for each program and start.</summary>
    public Dice() : this((ulong)Environment.ProcessId * 0x9E3779B97F4A7C15UL ^ (ulong)System.Diagnostics.Stopwatch.GetTimestamp()) { }

    public Dice(ulong seed) => state = seed;

    public static Dice Global => GameContext.Current.Get<Dice>();

    public void Seed(ulong seed) => state = seed;

    /// <summary>The next 64 random bits. Mixes a counter, so every seed gives a good sequence.</summary>
    // The constants are those of the SplitMix64 generator.
    public ulong Next()
    {
        ulong z = state += 0x9E3779B97F4A7C15UL;
        z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9UL;
        z = (z ^ (z >> 27)) * 0x94D049BB133111EBUL;
        return z ^ (z >> 31);
    }

    /// <summary>An int from min up to, but without, max; min where the range is empty.</summary>
    // The upper half of a product of 64 bits: faster than a remainder, and no number is more likely than others.
    public int Range(int min, int max) =>
        max <= min ? min : (int)(min + (long)(((UInt128)Next() * (ulong)((long)max - min)) >> 64));

    /// <summary>A number from 0 to 1, both ends included.</summary>
    // 24 bits, because a float can't hold more.
    public float Value() => (Next() >> 40) / (float)0xFFFFFF;

    public float Range(float min, float max) => min + (max - min) * Value();
}
