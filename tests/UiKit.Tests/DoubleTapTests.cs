using System.Numerics;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>A second tap, shortly after the first and in the same place, counts only if it hits the same element.</summary>
public sealed class DoubleTapTests : ToolkitTest
{
    private static readonly Vector2 Place = new(50, 50);

    private readonly UiButton button;

    public DoubleTapTests() => button = Add(new UiButton { title = "升级" });

    public static TheoryData<string, bool> Changes => new()
    {
        { "nothing", true },
        { "another number", true },
        { "an answer, for a button that repeats", true },
        { "another word", false },
        { "another picture", false },
        { "something over it", false },
        { "something beside the old place", false },
        { "another view in its place", false },
        { "the same view again", false },
        { "a view opened for something else", false },
        { "a new meaning", false },
        { "an answer", false },
    };

    /// <param name="change">What the first tap changes.</param>
    [Theory]
    [MemberData(nameof(Changes))]
    public void The_second_half_is_for_the_same_thing_only(string change, bool counts)
    {
        var view = Add(new UiComponent());
        view.AddChild(button);
        var (number, picture) = (Add(new UiText { text = "×9" }, to: button), Add(new UiLoader(), to: button));
        button.TakesQuickTaps = change.EndsWith("repeats", StringComparison.Ordinal);
        button.onClick.Add(() => log.Add("old"));
        button.onClick.Add(Change);
        Finger.Tap(Place);
        host.Advance(100);
        Finger.Tap(Place);
        Assert.Equal(counts ? 2 : 1, log.Count);
        // A third tap is always deliberate, whatever happened to the second one.
        host.Advance(400);
        Finger.Tap(Place);
        Assert.Equal(counts ? 3 : 2, log.Count);

        void Change()
        {
            switch (change)
            {
                case "another number": number.text = "×10"; break;
                case "another word": button.title = "重置"; break;
                case "another picture": picture.Url = "kit://Test/gold"; break;
                case "something over it": AddNew(0); break;
                case "something beside the old place": view.Dispose(); AddNew(30); break;
                case "another view in its place": view.Dispose(); AddNew(0); break;
                case "the same view again": view.RemoveFromParent(); Root.AddChild(view); break;
                case "a view opened for something else": UiComponent.RunOpening(view, static _ => { }); break;
                case "a new meaning": button.MarkAsNew(); break;
                case var answer when answer.StartsWith("an answer", StringComparison.Ordinal): Stage.AnswerTap(); break;
            }
        }

        void AddNew(float x) => Add(new UiButton(), x).onClick.Add(() => log.Add("new"));
    }

    [Fact]
    public void A_quick_tap_elsewhere_on_what_has_just_come_counts()
    {
        button.onClick.Add(() => Add(new UiButton(), 0, 0, 500, 500).onClick.Add(() => log.Add("new")));
        Finger.Tap(Place);
        Finger.Tap(new Vector2(150, 50));
        Assert.Equal(["new"], log);
    }

    /// <param name="pace">The milliseconds between two taps.</param>
    /// <param name="comesAfter">The number of taps that hit nothing, before the page with the button appears.</param>
    [Theory]
    [InlineData(300, 0)]
    [InlineData(900, 0)]
    [InlineData(1100, 0)]
    [InlineData(500, 3)]
    [InlineData(1100, 3)]
    public void A_costly_button_takes_no_tap_of_a_row_that_began_before_it_came(double pace, int comesAfter)
    {
        UiButton pay = new() { IsCostly = true };
        pay.onClick.Add(() => log.Add("paid"));
        button.onClick.Add(button.RemoveFromParent);
        Stage.TappedTooSoon += () => log.Add("told");
        Finger.Tap(Place);
        for (int i = 0; i < 20; i++)
        {
            if (i == comesAfter) Add(pay);
            host.Advance(pace - 50);
            // Sometimes the finger moves, and the touch isn't a tap.
            if (i % 5 == 4) Finger.Drag(Place, new Vector2(15, 0), 50);
            else Finger.Tap(Place);
            // The second tap of a slow double tap needs no message.
            Assert.Equal(i > comesAfter, log.Contains("told"));
        }
        Assert.DoesNotContain("paid", log);
        log.Clear();
        host.Advance(1200);
        Finger.Tap(Place);
        // From now on the button reacts as fast as any other.
        Finger.Tap(Place);
        Assert.Equal(["paid", "paid"], log);
    }

    [Fact]
    public void Who_waited_for_a_costly_button_gets_it_soon()
    {
        UiButton pay = new() { IsCostly = true };
        pay.onClick.Add(() => log.Add("paid"));
        Finger.Tap(Place);
        host.Advance(3000);
        Add(pay);
        for (int i = 0; i < 3; i++)
        {
            host.Advance(400);
            Finger.Tap(Place);
        }
        Assert.Equal(["paid"], log);
    }

    [Theory]
    [InlineData("from elsewhere", true)]
    [InlineData("from beside it", true)]
    [InlineData("scrolled there", true)]
    [InlineData("free before", false)]
    [InlineData("free before, then at its edge", false)]
    [InlineData("free before, then slips", false)]
    [InlineData("hidden before", false)]
    [InlineData("blocked before", false)]
    public void A_costly_button_is_quick_where_the_player_has_seen_it(string finger, bool counts)
    {
        var pay = Add(new UiButton { IsCostly = true, title = "召唤" }, 0, 200, to: Add(new UiComponent(), 0, 0, 720, 1280));
        pay.onClick.Add(() => log.Add("paid"));
        Finger.Tap(new Vector2(500, 700));
        host.Advance(400);
        switch (finger)
        {
            case "from beside it": Finger.Tap(new Vector2(pay.width + 60, 220)); break;
            case "free before" or "free before, then at its edge" or "free before, then slips":
                pay.title = "免费";
                Finger.Tap(pay);
                log.Clear();
                pay.title = "召唤";
                if (finger.EndsWith("edge", StringComparison.Ordinal)) Finger.Tap(new Vector2(pay.width - 5, 205));
                else if (finger.EndsWith("slips", StringComparison.Ordinal)) Finger.Drag(pay, new Vector2(45, 0));
                break;
            case "scrolled there":
                Return(() => Finger.Drag(new Vector2(50, 220), new Vector2(0, -100)));
                break;
            case "blocked before":
                using (Root.BlockTouches("a change of scene")) Return(() => Finger.Tap(new Vector2(50, 220)));
                break;
            case "hidden before":
                pay.visible = false;
                Finger.Tap(new Vector2(50, 220));
                pay.visible = true;
                break;
        }
        host.Advance(700);
        Finger.Tap(finger == "from beside it" ? new Vector2(pay.width - 5, 220) : new Vector2(50, 220));
        Assert.Equal(counts ? ["paid"] : [], log);

        void Return(Action meanwhile)
        {
            var page = pay.Parent!;
            page.RemoveFromParent();
            meanwhile();
            Root.AddChild(page);
        }
    }

    /// <param name="gap">The milliseconds until the next touch, which comes while the game is still waiting for its answer.</param>
    [Theory]
    [InlineData(100, true)]
    [InlineData(400, false)]
    public void Who_double_taps_a_costly_button_before_the_answer_may_soon_tap_it_again(double gap, bool counts)
    {
        var pay = Add(new UiButton { IsCostly = true });
        pay.onClick.Add(() => log.Add("paid"));
        Finger.Tap(Place);
        using (Root.BlockTouches("a slow answer"))
        {
            host.Advance(gap);
            Finger.Tap(Place);
        }
        Stage.AnswerTap();
        host.Advance(600);
        Finger.Tap(Place);
        Assert.Equal(counts ? 2 : 1, log.Count);
    }

    [Fact]
    public void A_tap_lasts_until_it_is_answered()
    {
        button.onClick.Add(() => log.Add("paid"));
        Finger.Tap(Place);
        host.Advance(2000);
        Stage.AnswerTap();
        Finger.Tap(Place);
        host.Advance(100);
        // The answer comes while the finger is down.
        Stage.StartTouch(0, Place);
        host.Advance(200);
        Stage.EndTouch(0, Place);
        Assert.Equal(["paid"], log);
        host.Advance(400);
        Stage.StartTouch(0, Place);
        host.Advance(50);
        Stage.AnswerTap();
        Stage.EndTouch(0, Place);
        Assert.Equal(["paid"], log);
    }

    [Fact]
    public void A_row_that_shows_another_thing_is_not_the_same()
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
        Finger.Tap(new Vector2(50, 220));
        Finger.Tap(new Vector2(50, 220));
        host.Advance(400);
        Finger.Tap(new Vector2(50, 220));
        Assert.Equal(["鲁班", "妲己"], log);

        void Fill() => list.Show<UiComponent, string>(names, static (row, name) => row.title = name);
    }
}
