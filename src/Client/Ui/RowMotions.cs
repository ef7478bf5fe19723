namespace Toybox.Client;

/// <summary>Animations for the rows and cells of lists.</summary>
public static class RowMotions
{
    private const double BarSeconds = 1;
    private const int Endlessly = -1;

    /// <summary>
    /// Hides a row and, after a delay in seconds, plays its entry animation, which must fade it in. While the player taps quickly, the row appears
    /// at once.
    /// </summary>
    public static void Appear(this UiObject row, Transition entry, double delay)
    {
        entry.Stop();
        row.alpha = 0;
        entry.Play(times: 1, delay);
        if (UiStage.Current.IsTappedQuickly) entry.Stop();
    }

    /// <summary>Repeats an animation while the player can claim something.</summary>
    public static void Repeat(this Transition motion, bool isOn)
    {
        if (!isOn) motion.Stop();
        else if (!motion.IsPlaying) motion.Play(times: Endlessly);
    }

    /// <summary>A bar runs up to a higher value, but jumps to a lower one.</summary>
    public static void AnimateTo(this UiProgressBar bar, double value)
    {
        if (bar.value >= value) bar.value = value;
        else bar.AnimateValue(value, BarSeconds);
    }
}
