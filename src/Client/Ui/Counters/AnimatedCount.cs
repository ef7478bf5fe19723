namespace Toybox.Client;

/// <summary>Counts up or down to a new amount, with an animation of the number and its icon.</summary>
/// <param name="format">Formats an amount; by default in short form.</param>
/// <param name="fitSpace">Adjusts the space for the number. When it is called, the number shows the final amount.</param>
public sealed class AnimatedCount(UiText number, UiObject icon, Func<long, string>? format = null, Action? fitSpace = null)
{
    private const double Seconds = .5;

    private long? goal;
    /// <summary>The amount that is on the screen now, also in the middle of an animation.</summary>
    private long shown;
    private Tween? running;

    /// <summary>Shows an amount without animation.</summary>
    public void Set(long amount)
    {
        running?.Kill();
        goal = amount;
        Write(amount);
        fitSpace?.Invoke();
    }

    /// <summary>Counts to a new amount. The first amount, and changes out of sight, are shown immediately.</summary>
    public void AnimateTo(long amount)
    {
        if (amount == goal && running is { IsRunning: true }) return;
        long from = goal == null || !number.IsOnStage ? amount : shown;
        // Makes room for the final amount before the animation starts.
        Set(amount);
        if (from == amount) return;
        Write(from);
        // Counts fast at first, and slowly towards the end.
        void ShowRemaining(float share) => Write(amount + (long)((from - amount) * Math.Pow(share, 3)));
        running = Tween.Run(1, 0, Seconds, ShowRemaining).With(Ease.Linear).Unscaled().On(number);
        number.Play(UiAnimation.Swell);
        icon.Play(UiAnimation.Hop);
    }

    private void Write(long amount)
    {
        shown = amount;
        number.text = format?.Invoke(amount) ?? UsefulStuff.ToUnit(amount);
    }
}
