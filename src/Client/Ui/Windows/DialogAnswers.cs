namespace Toybox.Client;

/// <summary>
/// The two answers to a question. Only one of them can run. Then the window
/// closes, unless the answer has opened the next question in the same window.
/// </summary>
internal sealed class DialogAnswers(UiComponent window)
{
    private int questions;

    /// <summary>Call this when the window opens, for the first or for the next question.</summary>
    public void Opened(params ReadOnlySpan<(UiObject Button, Action Tapped)> buttons)
    {
        questions++;
        // For the next question, the same methods are added again, which has no effect.
        foreach (var (button, tapped) in buttons) button.onClick.Add(tapped);
    }

    /// <summary>Runs an answer; null for one that only closes the window.</summary>
    public void Give(Action? answer)
    {
        if (window.IsDisposed) return;
        int question = questions;
        if (answer != null) Guard.Run($"answer of {window.LayoutName}", answer);
        if (question == questions) window.close();
    }
}
