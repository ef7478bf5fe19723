namespace Toybox.Client;

/// <summary>An amount that runs to its new value, while its number swells and its icon hops.</summary>
/// <param name="words">How an amount is written; short, unless something else is given.</param>
/// <param name="fit">Makes room for the number, which shows for this moment the amount at which it will end.</param>
public sealed class RunningCount(UiText number, UiObject icon, Func<long, string>? words = null, Action? fit = null)
{
    private const double Seconds = .5;

    private long? goal;
    private long written;
    private Tween? running;

    /// <summary>Shows an amount at once.</summary>
    public void Set(long amount)
    {
        running?.Kill();
        goal = amount;
        Write(amount);
        fit?.Invoke();
    }

    /// <summary>The first amount is there at once, and so is one that nobody sees change.</summary>
    public void RunTo(long amount)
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
