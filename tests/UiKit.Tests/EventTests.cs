/*
 * Sends simulated clicks, touches and drags to elements and checks which handlers run and in what
 * order, and also how children are disposed and sorted. Most handlers write a word to the
 * inherited log, which is then compared with the expected sequence. Finger makes whole gestures,
 * while Stage.StartTouch, MoveTouch and EndTouch set each position exactly and are called in this
 * order for one touch id.
 */
using System.Numerics;
using SkiaSharp;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Which elements receive touches and taps, and in what order their handlers run.</summary>
public sealed class UiEventTests : ToolkitTest
{
    /// <summary>
    /// A named method gives equal delegates each time, so the event can recognise it when it is
    /// added twice or removed. Two lambdas with the same text in different places would not match.
    /// </summary>
    private void LogOne() => log.Add("one");
    private void LogTwo() => log.Add("two");

    [Fact]
    public void Handlers_run_once_in_order_and_survive_changes_while_they_run()
    {
        var button = Add(new UiButton());
        button.onClick.Add(LogOne);
        button.onClick.Add(() => throw new InvalidDataException("broken"));
        button.onClick.Add(() =>
        {
            button.onClick.Clear();
            button.Dispose();
        });
        button.onClick.Add(LogTwo);
        // Has no effect, because this handler was already added.
        button.onClick.Add(LogOne);
        // The run goes over the handlers as they were at its start: "two" still comes after the
        // third one has cleared the list and disposed the button.
        button.SimulateClick();
        Assert.Equal(["one", "two"], log);
        // The exception is logged, not thrown to the caller, and doesn't stop the handlers after
        // it.
        Assert.Contains("broken", Assert.Single(host.Log.Errors).Message);
        button.onClick.Set(LogTwo);
        button.onClick.Remove(LogTwo);
        Assert.Equal(0, button.onClick.Count);
    }

    [Fact]
    public void A_tap_is_passed_from_the_inner_element_to_its_parents()
    {
        var outer = Add(new UiComponent(), 0, 0, 300, 300);
        var inner = Add(new UiButton(), 50, 50, to: outer);
        outer.onClick.Add(() => log.Add("outer"));
        inner.onClick.Add(LogOne);
        Root.onClick.Add(() => log.Add("root"));
        Finger.Tap(inner);
        Assert.Equal(["one", "outer", "root"], log);
    }

    [Fact]
    public void An_element_that_follows_a_touch_gets_its_events_outside_and_a_drag_is_not_a_tap()
    {
        var field = Add(new UiGraph(), 0, 0, 100, 100);
        field.TouchStarted.Add(args => args.FollowTouch());
        field.TouchMoved.Add(args => log.Add($"{args.X:0}"));
        field.TouchEnded.Add(() => log.Add("end"));
        field.onClick.Add(() => log.Add("click"));
        Root.TouchEnded.Add(() => log.Add("root end"));
        Stage.StartTouch(id: 1, new(50, 50));
        Stage.MoveTouch(id: 1, new(300, 50));
        Stage.EndTouch(id: 1, new(300, 50));
        Finger.Tap(field);
        // The first touch ends outside the field, 250 pixels from its start, so it gives no click.
        // In the tap, the end is reported before the click. The root hears of both ends, after the
        // field.
        Assert.Equal(["300", "end", "root end", "end", "root end", "click"], log);
    }

    [Fact]
    public void A_finger_that_trembles_taps_a_button_unless_it_has_left_it_or_scrolls()
    {
        var list = Add(new UiComponent(), 0, 0, 300, 300);
        list.MakeScrollable(ScrollDirection.Vertical);
        Add(new UiGraph(), 0, 100, 300, 900, to: list);
        var button = Add(new UiButton(), 0, 0, 300, 100, to: list);
        button.onClick.Add(LogOne);
        // 30 pixels sideways or 15 pixels down still make a tap, as the finger stays on the
        // button.
        Press((80, 50));
        Press((50, 65));
        Assert.Equal(["one", "one"], log);
        // A drag across the button, a touch that leaves it and comes back, and one that scrolls.
        Press((150, 50));
        Press((400, 50), (80, 50));
        Press((50, 20));
        Assert.Equal(["one", "one"], log);

        void Press(params (float X, float Y)[] places)
        {
            host.Advance(1000);
            Stage.StartTouch(id: 0, new(50, 50));
            foreach (var (x, y) in places) Stage.MoveTouch(id: 0, new(x, y));
            Stage.EndTouch(id: 0, Stage.LastTouchPosition);
        }
    }

    [Fact]
    public void A_touch_goes_through_texts_transparent_components_and_untouchable_elements()
    {
        var below = Add(new UiButton(), 0, 0, 200, 200);
        var text = Add(new UiText { text = "over it" }, 10, 10);
        var box = Add(new UiComponent { opaque = false }, 0, 0, 200, 200);
        var cover = Add(new UiComponent(), 0, 0, 200, 200);
        Assert.Equal(cover, Stage.HitTest(new(50, 50)));
        cover.touchable = false;
        // The cover is untouchable now, the box isn't opaque and the text has no handler yet, so
        // the touch falls to the lowest element.
        Assert.Equal(below, Stage.HitTest(new(50, 50)));
        // A text with a handler receives touches.
        text.onClick.Add(LogOne);
        // The transparent component lets touches through at any angle.
        box.Rotation = 45;
        Assert.Equal(text, Stage.HitTest(new(50, 50)));
        // Disposing the first block twice doesn't end the second one.
        var (first, second) = (Root.BlockTouches("a"), Root.BlockTouches("b"));
        first.Dispose();
        first.Dispose();
        Finger.Tap(new Vector2(50, 50));
        Assert.Empty(log);
        second.Dispose();
        Finger.Tap(new Vector2(50, 50));
        Assert.Equal(["one"], log);
    }

    [Theory]
    [InlineData(50, 1)]
    [InlineData(50, 99)]
    [InlineData(1, 50)]
    public void A_tap_at_the_edge_of_a_button_counts_although_the_pressed_button_is_smaller(float x, float y)
    {
        var button = Add(new UiButton { ShrinksWhenPressed = true });
        button.onClick.Add(LogOne);
        Add(new UiGraph { Shape = GraphShape.Rect, Color = SKColors.Red }, to: button);
        Assert.Equal(SKColors.Red, ColorUnderFinger());
        // The callback runs during the tap. It lets the time pass and requires that the shrunken
        // button no longer lies under the finger, for otherwise the tap would prove nothing about
        // the edge.
        new TouchSimulator(ms =>
        {
            host.Advance(ms);
            Assert.NotEqual(SKColors.Red, ColorUnderFinger());
        }).Tap(new Vector2(x, y));
        Assert.Equal(["one"], log);

        SKColor ColorUnderFinger()
        {
            using var picture = SKBitmap.FromImage(Stage.Picture());
            return picture.GetPixel((int)x, (int)y);
        }
    }

    [Fact]
    public void An_object_can_be_dragged_and_dropped_on_an_element()
    {
        var target = Add(new UiGraph(), 300, 300);
        target.ItemDropped.Add(args => log.Add((string)args.Data!));
        Stage.StartTouch(id: 0, new(10, 10));
        Stage.StartDrag("gold", "a coin");
        Stage.MoveTouch(id: 0, new(200, 200));
        // The move to 200 was off the target, so the place where the touch ends decides who gets
        // the data.
        Stage.EndTouch(id: 0, new(350, 350));
        Assert.Equal(["a coin"], log);
        // The picture under the finger is gone, so only the target remains.
        Assert.Equal(1, Root.ChildCount);
    }

    [Fact]
    public void All_children_are_disposed_even_if_one_disposes_others()
    {
        var parent = Add(new UiComponent());
        UiGraph[] children = [.. Enumerable.Range(0, 5).Select(_ => new UiGraph())];
        foreach (var child in children) parent.AddChild(child);
        // While the parent disposes its children, this one disposes two of its neighbours, so the
        // list of children changes during the walk.
        children[4].Disposed.Add(children[3].Dispose);
        children[4].Disposed.Add(children[2].Dispose);
        parent.Dispose();
        Assert.All(children, static child => Assert.True(child.IsDisposed));
    }

    [Fact]
    public void Children_with_a_draw_order_stay_above_the_others()
    {
        UiGraph[] graphs = [.. "abcd".Select(letter => Add(new UiGraph { Name = letter.ToString() }))];
        // Reads from bottom to top: the last child is drawn above the others.
        string Order() => string.Concat(Root._children.Select(child => child.Name));
        graphs[0].DrawOrder = 100;
        graphs[1].DrawOrder = 50;
        // c and d have no draw order and keep their places, and b with 50 stays below a with 100.
        Assert.Equal("cdba", Order());
        // To the end, but below the elements with a draw order.
        Root.InsertChild(graphs[2], 9);
        Assert.Equal("dcba", Order());
        // Without a draw order, a goes to the top of the ordinary children, but below b.
        graphs[0].DrawOrder = 0;
        Assert.Equal("dcab", Order());
        Root.InsertChild(graphs[0], 0);
        Assert.Equal("adcb", Order());
        Assert.Equal(-1, Root.IndexOfChild(new UiGraph()));
        // Root already contains the new component, so adding Root to it would make a loop.
        Assert.Throws<InvalidOperationException>(() => Add(new UiComponent()).AddChild(Root));
    }
}
