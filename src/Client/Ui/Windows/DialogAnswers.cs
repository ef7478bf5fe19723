namespace Toybox.Client;

/// <summary>
/// The two answers to a question. Only one of them can run. Then the window
/// closes, unless the answer has opened the next question in the same window.
/// </summary>
internal sealed class DialogAnswers(UiComponent window)
{
    private int asked;

    public void Opened(params ReadOnlySpan<(UiObject Button, Action Tapped)> buttons)
    {
        asked++;
        foreach (var (button, tapped) in buttons) button.onClick.Add(tapped);
    }

    public void Give(Action? answer)
    {
        if (window.IsDisposed) return;
        int question = asked;
        if (answer != null) Guard.Run($"answer of {window.LayoutName}", answer);
        if (question == asked) window.close();
    }
}
