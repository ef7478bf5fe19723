namespace Toybox.Client;

/// <summary>
/// The two answers of a question. At most one of them runs, and then the window closes, unless the answer has asked the
/// next question in the same window.
/// </summary>
internal sealed class Answers(UiComponent window)
{
    private int asked;

    public void Opened(params ReadOnlySpan<(UiObject Button, Action Tapped)> buttons)
    {
        asked++;
        foreach (var (button, tapped) in buttons) button.onClick.Add(tapped);
        // The second half of a double tap must not answer the next question.
        if (window.parent != null) DoubleTap.Expect(this);
    }

    public void Give(Action? answer)
    {
        if (window.isDisposed || DoubleTap.Hits(this)) return;
        int question = asked;
        if (answer != null) Guard.Run($"answer of {window.LayoutName}", answer);
        if (question == asked) window.close();
    }
}
