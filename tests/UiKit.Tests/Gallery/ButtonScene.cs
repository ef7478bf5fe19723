/*
 * Opens a page of buttons and taps through it in named steps, waiting where the page has to
 * answer.
 */
using Toybox.Scenes;
using Test;

namespace Toybox.Tests;

public sealed class ButtonScene : GalleryScene<ButtonPage>
{
    /// <summary>
    /// Grows before it is shown, so the first tap writes the 1 that a later step waits for.
    /// </summary>
    private int taps;

    public override void Prepare() => TestBinder.BindAll();

    protected override void Steps()
    {
        Step("open", () =>
        {
            Open();
            Screen.m_main.onClick.Add(() => Screen.m_log.text = $"点了 {++taps} 次");
        });
        Step("tap", () => Tap(Screen.m_main));
        Until("it answers", () => Screen.m_log.text == "点了 1 次");
        Step("another tab", () => Tap(Screen.m_runeTab));
        Step("switches", () =>
        {
            Tap(Screen.m_check);
            Tap(Screen.m_toggle);
            Assert.True(Screen.m_check.selected);
            Assert.False(Screen.m_toggle.selected);
        });
    }
}
