using System.Runtime.CompilerServices;

namespace Toybox.Client;

/// <summary>The second half of a double tap isn't meant for what the first half has brought under the finger.</summary>
public sealed class DoubleTap
{
    public const double Seconds = .35;

    private readonly ConditionalWeakTable<object, StrongBox<double>> appeared = [];

    private static DoubleTap Current => GameContext.Current.Get<DoubleTap>();

    /// <summary>Something has just come under the finger. The screen manager says so for every view that it opens.</summary>
    public static void Expect(object target) => Current.appeared.GetOrCreateValue(target).Value = GameClock.Current.RealTime;

    /// <summary>Whether a tap on the target comes too soon to be meant for it.</summary>
    public static bool Hits(object target) =>
        Current.appeared.TryGetValue(target, out var since) && GameClock.Current.RealTime - since.Value < Seconds;
}
