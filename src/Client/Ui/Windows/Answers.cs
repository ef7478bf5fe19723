namespace Toybox.Client;

/// <summary>
/// The two answers of a question. At most one of them runs, and then the window closes, unless the answer has asked the
/// next question in the same window.
/// </summary>
internal sealed class Answers(UiComponent window)
{
    private const double BlindSeconds = .3;

    private int asked;
    private double blindUntil;

    public void Opened(params ReadOnlySpan<(UiObject Button, Action Tapped)> buttons)
    {
        asked++;
        foreach (var (button, tapped) in buttons) button.onClick.Add(tapped);
        // The second half of a double tap must not answer the next question.
        if (window.parent != null) blindUntil = GameClock.Current.RealTime + BlindSeconds;
    }

    public void Give(Action? answer)
    {
        if (window.isDisposed || GameClock.Current.RealTime < blindUntil) return;
        int question = asked;
        if (answer != null) Guard.Run($"answer of {window.LayoutName}", answer);
        if (question == asked) window.close();
    }
}
