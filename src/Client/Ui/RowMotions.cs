namespace Toybox.Client;

/// <summary>How the rows and cells of lists move.</summary>
public static class RowMotions
{
    private const double BarSeconds = 1;

    /// <summary>Keeps a row unseen until its entry motion begins.</summary>
    public static void Appear(this UiObject row, Transition entry, double delay)
    {
        entry.Stop();
        row.alpha = 0;
        entry.Play(1, delay);
    }

    /// <summary>Repeats a motion for as long as something waits for the player.</summary>
    public static void Repeat(this Transition motion, bool isOn)
    {
        if (!isOn) motion.Stop();
        else if (!motion.IsPlaying) motion.Play(-1);
    }

    /// <summary>A bar runs up to a higher value, and falls to a lower one at once.</summary>
    public static void Reach(this UiProgressBar bar, double value)
    {
        if (bar.value >= value) bar.value = value;
        else bar.AnimateValue(value, BarSeconds);
    }
}
