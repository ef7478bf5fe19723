using System.Numerics;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// Protection from accidental taps: shortly after a tap, another tap in the same place only counts if it hits the same, unchanged element. A
/// costly button, which spends something without asking, needs a longer pause. Times are in milliseconds.
/// </summary>
public sealed class DoubleTapTests : ToolkitTest
{
    /// <summary>On the button, which is in the upper left corner and 100 x 100 in size.</summary>
    private static readonly Vector2 TapPosition = new(50, 50);

    private readonly UiButton button;

    public DoubleTapTests() => button = Add(new UiButton { title = "升级" });

    public static TheoryData<string, bool> Changes => new()
    {
        { "nothing", true },
        { "a number on the button", true },
        { "the game gets an answer, but the button takes quick taps", true },
        { "a word on the button", false },
        { "the picture on the button", false },
        { "another button appears above", false },
        { "another button appears in part of its place", false },
        { "another button appears in its place", false },
        { "the same view opens again", false },
        { "the same view shows something else", false },
        { "the button is marked as new", false },
        { "the game gets an answer", false },
    };

    /// <param name="change">What the first tap changes.</param>
    /// <param name="counts">Whether the second tap counts.</param>
    [Theory]
    [MemberData(nameof(Changes))]
    public void The_second_tap_of_a_double_tap_only_counts_if_the_first_has_changed_nothing_important(string change, bool counts)
    {
        var view = Add(new UiComponent());
        view.AddChild(button);
        var (number, picture) = (Add(new UiText { text = "×9" }, to: button), Add(new UiLoader(), to: button));
        button.TakesQuickTaps = change.EndsWith("quick taps", StringComparison.Ordinal);
        button.onClick.Add(() => log.Add("old button"));
        button.onClick.Add(Change);
        Finger.Tap(TapPosition);
        host.Advance(100);
        Finger.Tap(TapPosition);
        Assert.Equal(counts ? 2 : 1, log.Count);
        // A third tap is always deliberate, whatever happened to the second one.
        host.Advance(400);
        Finger.Tap(TapPosition);
        Assert.Equal(counts ? 3 : 2, log.Count);

        void Change()
        {
            switch (change)
            {
                case "a number on the button": number.text = "×10"; break;
                case "a word on the button": button.title = "重置"; break;
                case "the picture on the button": picture.Url = "kit://Test/gold"; break;
                case "another button appears above": AddOtherButton(x: 0); break;
                case "another button appears in part of its place": view.Dispose(); AddOtherButton(x: 30); break;
                case "another button appears in its place": view.Dispose(); AddOtherButton(x: 0); break;
                case "the same view opens again": view.RemoveFromParent(); Root.AddChild(view); break;
                case "the same view shows something else": UiComponent.RunOpening(view, static _ => { }); break;
                case "the button is marked as new": button.MarkAsNew(); break;
                case "the game gets an answer" or "the game gets an answer, but the button takes quick taps": Stage.AnswerTap(); break;
            }
        }

        void AddOtherButton(float x) => Add(new UiButton(), x).onClick.Add(() => log.Add("other button"));
    }

    [Fact]
    public void A_quick_tap_in_another_place_counts_even_on_a_new_element()
    {
        button.onClick.Add(() => Add(new UiButton(), 0, 0, 500, 500).onClick.Add(() => log.Add("new")));
        Finger.Tap(TapPosition);
        Finger.Tap(new Vector2(150, 50));
        Assert.Equal(["new"], log);
    }

    /// <param name="interval">The time between two taps.</param>
    /// <param name="tapsBefore">The number of taps that hit nothing, before the costly button appears.</param>
    [Theory]
    [InlineData(300, 0)]
    [InlineData(900, 0)]
    [InlineData(1100, 0)]
    [InlineData(500, 3)]
    [InlineData(1100, 3)]
    public void A_costly_button_that_appears_during_repeated_taps_ignores_them_until_a_pause(double interval, int tapsBefore)
    {
        const double TapDuration = 50, Pause = 1200;
        UiButton costlyButton = new() { IsCostly = true };
        costlyButton.onClick.Add(() => log.Add("paid"));
        button.onClick.Add(button.RemoveFromParent);
        Stage.TappedTooSoon += () => log.Add("explained");
        Finger.Tap(TapPosition);
        for (int i = 0; i < 20; i++)
        {
            if (i == tapsBefore) Add(costlyButton);
            host.Advance(interval - TapDuration);
            // Sometimes the finger moves, and the touch isn't a tap.
            if (i % 5 == 4) Finger.Drag(TapPosition, new Vector2(15, 0), TapDuration);
            else Finger.Tap(TapPosition);
            // The first ignored tap may be the second one of a slow double tap, so it needs no explanation.
            Assert.Equal(i > tapsBefore, log.Contains("explained"));
        }
        Assert.DoesNotContain("paid", log);
        log.Clear();
        host.Advance(Pause);
        Finger.Tap(TapPosition);
        // From now on the button reacts as fast as any other.
        Finger.Tap(TapPosition);
        Assert.Equal(["paid", "paid"], log);
    }

    [Fact]
    public void A_costly_button_that_appears_after_a_pause_soon_accepts_a_tap()
    {
        UiButton costlyButton = new() { IsCostly = true };
        costlyButton.onClick.Add(() => log.Add("paid"));
        Finger.Tap(TapPosition);
        host.Advance(3000);
        Add(costlyButton);
        for (int i = 0; i < 3; i++)
        {
            host.Advance(400);
            Finger.Tap(TapPosition);
        }
        Assert.Equal(["paid"], log);
    }

    /// <param name="before">What happens before the player taps the costly button.</param>
    [Theory]
    [InlineData("a tap far away", true)]
    [InlineData("a tap beside it", true)]
    [InlineData("a drag in its place", true)]
    [InlineData("a tap while it was free", false)]
    [InlineData("a tap while it was free, then one at its edge", false)]
    [InlineData("a tap while it was free, then a drag", false)]
    [InlineData("a tap while it was hidden", false)]
    [InlineData("a tap while touches were blocked", false)]
    public void A_costly_button_only_reacts_quickly_if_the_player_was_not_tapping_in_its_place(string before, bool counts)
    {
        var costlyButton = Add(new UiButton { IsCostly = true, title = "召唤" }, 0, 200, to: Add(new UiComponent(), 0, 0, 720, 1280));
        var onButton = new Vector2(50, 220);
        costlyButton.onClick.Add(() => log.Add("paid"));
        // This is "a tap far away"; in all other cases something else follows.
        Finger.Tap(new Vector2(500, 700));
        host.Advance(400);
        switch (before)
        {
            case "a tap beside it": Finger.Tap(new Vector2(costlyButton.width + 60, 220)); break;
            case "a drag in its place":
                ClosePageDuring(() => Finger.Drag(onButton, new Vector2(0, -100)));
                break;
            case "a tap while it was free" or "a tap while it was free, then one at its edge" or "a tap while it was free, then a drag":
                costlyButton.title = "免费";
                Finger.Tap(costlyButton);
                log.Clear();
                costlyButton.title = "召唤";
                if (before.EndsWith("edge", StringComparison.Ordinal)) Finger.Tap(new Vector2(costlyButton.width - 5, 205));
                else if (before.EndsWith("drag", StringComparison.Ordinal)) Finger.Drag(costlyButton, new Vector2(45, 0));
                break;
            case "a tap while it was hidden":
                costlyButton.visible = false;
                Finger.Tap(onButton);
                costlyButton.visible = true;
                break;
            case "a tap while touches were blocked":
                using (Root.BlockTouches("a change of scene")) ClosePageDuring(() => Finger.Tap(onButton));
                break;
        }
        // Long enough for other buttons, but not for a costly one.
        host.Advance(700);
        // After the tap beside it, the finger only moves to the near edge of the button.
        Finger.Tap(before == "a tap beside it" ? new Vector2(costlyButton.width - 5, 220) : onButton);
        Assert.Equal(counts ? ["paid"] : [], log);

        // The touch hits the empty canvas, and the button appears in its place right afterwards.
        void ClosePageDuring(Action action)
        {
            var page = costlyButton.Parent!;
            page.RemoveFromParent();
            action();
            Root.AddChild(page);
        }
    }

    /// <param name="delay">The time until the second tap, which comes while the game is still waiting for an answer.</param>
    /// <param name="counts">Whether a third tap, soon after the answer, counts. After a slow second tap, it needs a longer pause.</param>
    [Theory]
    [InlineData(100, true)]
    [InlineData(400, false)]
    public void After_a_double_tap_a_costly_button_can_soon_be_tapped_again(double delay, bool counts)
    {
        var costlyButton = Add(new UiButton { IsCostly = true });
        costlyButton.onClick.Add(() => log.Add("paid"));
        Finger.Tap(TapPosition);
        using (Root.BlockTouches("a slow answer"))
        {
            host.Advance(delay);
            Finger.Tap(TapPosition);
        }
        Stage.AnswerTap();
        host.Advance(600);
        Finger.Tap(TapPosition);
        Assert.Equal(counts ? 2 : 1, log.Count);
    }

    [Fact]
    public void A_tap_shortly_after_the_answer_or_during_it_does_not_repeat_the_request()
    {
        button.onClick.Add(() => log.Add("requested"));
        Finger.Tap(TapPosition);
        host.Advance(2000);
        Stage.AnswerTap();
        Finger.Tap(TapPosition);
        host.Advance(100);
        // The finger goes down too soon after the answer, even if it is lifted later.
        Stage.StartTouch(id: 0, TapPosition);
        host.Advance(200);
        Stage.EndTouch(id: 0, TapPosition);
        Assert.Equal(["requested"], log);
        host.Advance(400);
        // Another answer comes while the finger is down.
        Stage.StartTouch(id: 0, TapPosition);
        host.Advance(50);
        Stage.AnswerTap();
        Stage.EndTouch(id: 0, TapPosition);
        Assert.Equal(["requested"], log);
    }

    [Fact]
    public void A_quick_second_tap_on_a_row_that_now_shows_another_item_does_not_count()
    {
        List<string> names = ["鲁班", "妲己", "后羿"];
        var list = Add(new UiList { RowLayout = "kit://Test/GoodsRow" }, 0, 200, 600, 300);
        list.RowTapped.Add(args =>
        {
            log.Add(((UiComponent)args.Data!).title);
            names.RemoveAt(0);
            Fill();
        });
        Fill();
        var onFirstRow = new Vector2(50, 220);
        Finger.Tap(onFirstRow);
        Finger.Tap(onFirstRow);
        host.Advance(400);
        Finger.Tap(onFirstRow);
        Assert.Equal(["鲁班", "妲己"], log);

        void Fill() => list.Show<UiComponent, string>(names, static (row, name) => row.title = name);
    }
}
