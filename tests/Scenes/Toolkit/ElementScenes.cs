/*
 * Each scene opens a page of toolkit elements, works them with taps, drags and typed text, and
 * checks how they react. Handlers added in the first step often write to a log on the page or in a
 * field, which later steps compare with the expected text. Assert checks a state at once, while
 * Until gives animations and delayed reactions time to finish. The pages need the bindings that
 * the shared Prepare sets up.
 */
using SkiaSharp;
using Test;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// The base class for the gallery's scenes with elements of the toolkit. Their layouts are in tests/Scenes/ui/Test, and most expected texts and
/// numbers come from there.
/// </summary>
public abstract class ElementScene<T> : GalleryScene<T> where T : UiComponent
{
    /// <summary>
    /// A scene that overrides this must call it too, or its page is opened without the bindings.
    /// </summary>
    public override void Prepare() => TestBinder.BindAll();
}

/// <summary>Buttons, tabs and switches.</summary>
public sealed class ButtonScene : ElementScene<ButtonPage>
{
    /// <summary>
    /// Counts the runs of the handler, so that a later step can prove that a drag added none.
    /// </summary>
    private int taps;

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
            // Both got one tap, yet the results differ, because the layout starts them in opposite
            // states.
            Assert.True(Screen.m_check.selected);
            Assert.False(Screen.m_toggle.selected);
        });
        Step("a finger that leaves it doesn't tap it", () =>
        {
            // The finger goes down on the button and comes up 150 pixels below it. The count must
            // stay at 1, from the earlier tap.
            Drag(Screen.m_main, x: 0, y: 150);
            Assert.Equal(1, taps);
        });
    }
}

/// <summary>Texts in all styles, and texts that change.</summary>
public sealed class TextScene : ElementScene<TextPage>
{
    protected override void Steps()
    {
        Step("open", () => Open());
        Step("longer texts", () =>
        {
            // Reads position and width anew at each call. The width grows with the longer text, so
            // the middle only stays in place if x moves to the left by half of the difference.
            float Middle() => Screen.m_centered.x + Screen.m_centered.width / 2;
            float middleBefore = Middle();
            Screen.m_centered.text = "1,234,567";
            Assert.Equal(middleBefore, Middle(), tolerance: 1f);
            Screen.m_count.text = "3.2亿 金币";
            // Braces within a value stay as they are.
            Screen.m_template.SetVariable("name", "{count}小满").SetVariable("count", "3").ApplyVariables();
        });
    }
}

/// <summary>Text fields.</summary>
public sealed class InputScene : ElementScene<InputPage>
{
    protected override void Steps()
    {
        Step("open", () =>
        {
            Open();
            Screen.m_send.onClick.Add(() => Screen.m_log.text = $"{Screen.m_nick.text}：{Screen.m_letter.text}");
        });
        Step("type", () =>
        {
            // The field only takes eight characters.
            Type(Screen.m_nick, "云小满和她的玩具朋友们");
            // Of the eleven characters typed, the first eight stay. The last step expects this
            // shortened name too.
            Assert.Equal("云小满和她的玩具", Screen.m_nick.text);
            Type(Screen.m_secret, "abc123");
            // This one only takes digits.
            Type(Screen.m_number, "12箱");
            Assert.Equal("12", Screen.m_number.text);
            Type(Screen.m_letter, "你好！\n今天的宝箱很大，我们一起去看看吧，记得带上钥匙。");
        });
        Step("an unfinished word", () => UiStage.Current.Compose("ni hao"));
        Step("part of it marked", () =>
        {
            // Takes the unfinished word away again, so that it isn't in the way of the marked
            // range.
            UiStage.Current.Compose("");
            // The first line has three characters and a line break, so index 4 is the start of the
            // second line.
            Screen.m_letter.SelectRange(start: 4, length: 12);
        });
        Step("send", () => Tap(Screen.m_send));
        Until("both texts arrive", () => Screen.m_log.text.StartsWith("云小满和她的玩具：你好"));
    }
}

/// <summary>A virtual list, a grid, and a list with pages.</summary>
public sealed class ListScene : ElementScene<ListPage>
{
    protected override void Steps()
    {
        Step("a long list", () =>
        {
            Open();
            // The callback is set before the number of items, so that it is there as soon as the
            // list needs a row.
            Screen.m_rows.FillRow = Fill;
            Screen.m_rows.numItems = 300;
            Screen.m_cells.FillRow = Screen.m_pages.FillRow = FillCell;
            Screen.m_cells.SelectionLimit = 3;
            Screen.m_cells.numItems = 31;
            Screen.m_pages.numItems = 30;
        });
        Step("pulled up", () => Drag(Screen.m_rows, x: 0, y: -500));
        // The drag covers only 500 pixels. More than 550 proves that the list went on moving after
        // the finger left it.
        Until("it has run on", () => Screen.m_rows.scrollPane!.ScrollY > 550);
        Step("to row 200", () => Screen.m_rows.ScrollToItem(200, first: true));
        Step("three cells at most", () =>
        {
            Tap(Screen.m_gridTab);
            foreach (int i in new[] { 1, 2, 7, 8 }) Tap(Screen.m_cells.ChildAt(i));
            // The fourth tap, on cell 8, must be ignored. It may not push out an earlier choice
            // either.
            Assert.Equal([1, 2, 7], Screen.m_cells.SelectedIndexes());
        });
        Step("the next page", () =>
        {
            Tap(Screen.m_pagesTab);
            Drag(Screen.m_pages, x: -260, y: 0);
        });
        Until("its dot is lit", () => Screen.m_turn.selectedIndex == 1);
    }

    /// <summary>
    /// Sets everything that differs between rows at each call, as a virtual list uses the same row
    /// for different items. Index 7 gives the title number 8, the progress 2/5 and state 1.
    /// </summary>
    private static void Fill(int index, UiObject row)
    {
        var goodsRow = (GoodsRow)row;
        goodsRow.title = $"第 {index + 1} 个任务";
        goodsRow.m_note.text = $"进度 {index % 5}/5";
        goodsRow.m_state.selectedIndex = index % 3;
    }

    /// <summary>
    /// Serves both the grid and the list with pages, so the rows of both must be GoodsCell. The
    /// styles repeat from q1 to q7: index 9 gets q3 and the count 64.
    /// </summary>
    private static void FillCell(int index, UiObject row)
    {
        var cell = (GoodsCell)row;
        cell.m_frame.Style = $"cell.q{index % 7 + 1}";
        cell.m_count.text = $"{index * 7 + 1}";
    }
}

/// <summary>Progress bars, sliders and a combo box.</summary>
public sealed class ValueScene : ElementScene<ValuePage>
{
    protected override void Steps()
    {
        Step("open", () =>
        {
            Open();
            Screen.m_volume.ValueDragged.Add(() => Screen.m_log.text = $"音量 {Screen.m_volume.value:0}");
            Screen.m_health.ShowsLoss = true;
        });
        Step("lose and gain", () =>
        {
            Screen.m_health.value = 35;
            Screen.m_exp.AnimateValue(430, .4);
            Wait(100);
        });
        Step("drag the knob", () => Drag(Screen.m_volume, x: 130, y: 0));
        // The exact end of the drag doesn't matter. The log shows the value rounded, so 74.6 is
        // logged as 75 and passes.
        Until("it says so", () => Screen.m_volume.value is > 70 and < 80 && Screen.m_log.text.StartsWith("音量 7"));
        Step("whole numbers", () =>
        {
            Drag(Screen.m_amount, x: 130, y: 0);
            // A value equals its rounded self only if it is whole.
            Assert.Equal(Math.Round(Screen.m_amount.value), Screen.m_amount.value);
        });
        Step("open the choice", () => Tap(Screen.m_quality));
        Step("choose", () => Tap("dropdown.m_list[3]"));
        // The choice must also have closed its popup.
        Until("it is chosen", () => Screen.m_quality.value == "珍" && !UiRoot.Ins.HasPopup);
    }
}

/// <summary>A transition: a chest drops, shakes and opens.</summary>
public sealed class MotionScene : ElementScene<MotionPage>
{
    /// <summary>
    /// Collects the events of the transition in the order in which they come.
    /// </summary>
    private readonly List<string> log = [];

    protected override void Steps()
    {
        Step("open", () =>
        {
            Open();
            Screen.m_drop.OnMark("landed", () => log.Add("landed"));
            Screen.m_play.onClick.Add(() => Screen.m_drop.Play(() => log.Add("over")));
        });
        Step("half way", () =>
        {
            Tap(Screen.m_play);
            Wait(120);
            Assert.Empty(log);
        });
        // Two entries mean that both the mark and the end were reported. If the mark were missed,
        // the count would stay at 1 and this would fail.
        Until("it is over", () => log.Count == 2);
        Step("open chest", () => Assert.Equal(["landed", "over"], log));
    }
}

/// <summary>A dark overlay with a hole, as in the tutorial, and a modal window.</summary>
public sealed class LayerScene : ElementScene<LayerPage>
{
    protected override void Steps()
    {
        Step("a hole in the dark", () =>
        {
            Open();
            Screen.m_below.onClick.Add(() => Screen.m_log.text = "点到了洞里的按钮");
            Screen.m_guide.onClick.Add(() => Screen.m_log.text = "点到了遮罩");
        });
        Step("tap through the hole", () => Tap(Screen.m_below));
        Until("the button below answers", () => Screen.m_log.text == "点到了洞里的按钮");
        Step("what is covered can't be tapped", () =>
        {
            // Tap refuses a covered target and names what covers it, so nothing is tapped here.
            Assert.Contains("covered by LayerPage.m_guide", Assert.Throws<InvalidOperationException>(() => Tap(Screen.m_covered)).Message);
            // Beside the hole.
            Finger.Tap(new System.Numerics.Vector2(360, 740));
            Assert.Equal("点到了遮罩", Screen.m_log.text);
        });
        Step("a window above all", () =>
        {
            var window = new UiWindow { IsModal = true, Content = new UiLabel() };
            window.Content!.SetSize(520, 260);
            window.Content.Style = "panel";
            window.SetSize(520, 260);
            window.Content.title = "窗口";
            window.Show();
            // The same button could be tapped through the hole before; now the modal window must
            // block it.
            Assert.Throws<InvalidOperationException>(() => Tap(Screen.m_below));
        });
    }
}

/// <summary>A page whose elements follow the height of the canvas, at the lowest height.</summary>
public class FitScene : ElementScene<FitPage>
{
    protected override void Steps() => Step("open", () => Open());
}

/// <summary>The same page at the highest height.</summary>
public sealed class FitHighScene : FitScene
{
    /// <summary>
    /// The steps are inherited, so whatever is added to FitScene runs at both heights.
    /// </summary>
    public override int CanvasHeight => Canvas.HighestHeight;
}
