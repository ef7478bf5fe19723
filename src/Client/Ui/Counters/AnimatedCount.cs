namespace Toybox.Client;

/// <summary>Counts up or down to a new amount, with an animation of the number and its icon.</summary>
/// <param name="words">Formats an amount; by default in short form.</param>
/// <param name="fit">Adjusts the space for the number. When it is called, the number shows the final amount.</param>
public sealed class AnimatedCount(UiText number, UiObject icon, Func<long, string>? words = null, Action? fit = null)
{
    private const double Seconds = .5;

    private long? goal;
    private long written;
    private Tween? running;

    /// <summary>Shows an amount without animation.</summary>
    public void Set(long amount)
    {
        running?.Kill();
        goal = amount;
        Write(amount);
        fit?.Invoke();
    }

    /// <summary>Counts to a new amount. The first amount, and changes out of sight, are shown immediately.</summary>
    public void AnimateTo(long amount)
    {
        if (amount == goal && running is { IsRunning: true }) return;
        long from = goal == null || !number.IsOnStage ? amount : written;
        Set(amount);
        if (from == amount) return;
        Write(from);
        running = Tween.Run(1, 0, Seconds, left => Write(amount + (long)((from - amount) * Math.Pow(left, 3)))).With(Ease.Linear)
            .Unscaled().On(number);
        number.Play(UiAnimation.Swell);
        icon.Play(UiAnimation.Hop);
    }

    private void Write(long amount)
    {
        written = amount;
        number.text = words?.Invoke(amount) ?? UsefulStuff.ToUnit(amount);
    }
}
