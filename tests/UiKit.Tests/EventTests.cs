using System.Numerics;
using SkiaSharp;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class UiEventTests : ToolkitTest
{
    private void One() => log.Add("one");
    private void Two() => log.Add("two");

    [Fact]
    public void Handlers_run_once_in_order_and_survive_changes_while_they_run()
    {
        var button = Add(new UiButton());
        button.onClick.Add(One);
        button.onClick.Add(() => throw new InvalidDataException("broken"));
        button.onClick.Add(() =>
        {
            button.onClick.Clear();
            button.Dispose();
        });
        button.onClick.Add(Two);
        button.onClick.Add(One);
        button.SimulateClick();
        Assert.Equal(["one", "two"], log);
        Assert.Contains("broken", Assert.Single(host.Log.Errors).Message);
        button.onClick.Set(Two);
        button.onClick.Remove(Two);
        Assert.Equal(0, button.onClick.Count);
    }

    [Fact]
    public void A_tap_goes_outwards()
    {
        var outer = Add(new UiComponent(), 0, 0, 300, 300);
        var inner = Add(new UiButton(), 50, 50, to: outer);
        outer.onClick.Add(() => log.Add("outer"));
        inner.onClick.Add(One);
        Root.onClick.Add(() => log.Add("root"));
        Finger.Tap(inner);
        Assert.Equal(["one", "outer", "root"], log);
    }

    [Fact]
    public void A_followed_touch_is_heard_outside_and_a_drag_is_no_tap()
    {
        var field = Add(new UiGraph(), 0, 0, 100, 100);
        field.TouchStarted.Add(args => args.FollowTouch());
        field.TouchMoved.Add(args => log.Add($"{args.X:0}"));
        field.TouchEnded.Add(() => log.Add("end"));
        field.onClick.Add(() => log.Add("click"));
        Root.TouchEnded.Add(() => log.Add("root end"));
        Stage.StartTouch(1, new(50, 50));
        Stage.MoveTouch(1, new(300, 50));
        Stage.EndTouch(1, new(300, 50));
        Finger.Tap(field);
        Assert.Equal(["300", "end", "root end", "end", "root end", "click"], log);
    }

    [Fact]
    public void What_lets_touches_through_is_not_hit()
    {
        var below = Add(new UiButton(), 0, 0, 200, 200);
        var text = Add(new UiText { text = "over it" }, 10, 10);
        var box = Add(new UiComponent { opaque = false }, 0, 0, 200, 200);
        var cover = Add(new UiComponent(), 0, 0, 200, 200);
        Assert.Equal(cover, Stage.HitTest(new(50, 50)));
        cover.touchable = false;
        Assert.Equal(below, Stage.HitTest(new(50, 50)));
        text.onClick.Add(One);
        box.Rotation = 45;
        Assert.Equal(text, Stage.HitTest(new(50, 50)));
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
    public void A_button_that_shrinks_under_the_finger_is_still_there_at_its_edge(float x, float y)
    {
        var button = Add(new UiButton { ShrinksWhenPressed = true });
        button.onClick.Add(One);
        Add(new UiGraph { Shape = GraphShape.Rect, Color = SKColors.Red }, to: button);
        Assert.Equal(SKColors.Red, Seen());
        new TouchSimulator(ms =>
        {
            host.Advance(ms);
            Assert.NotEqual(SKColors.Red, Seen());
        }).Tap(new Vector2(x, y));
        Assert.Equal(["one"], log);

        SKColor Seen()
        {
            using var picture = SKBitmap.FromImage(Stage.Picture(1));
            return picture.GetPixel((int)x, (int)y);
        }
    }

    [Fact]
    public void Things_can_be_dragged_and_dropped()
    {
        var target = Add(new UiGraph(), 300, 300);
        target.ItemDropped.Add(args => log.Add((string)args.Data!));
        Stage.StartTouch(0, new(10, 10));
        Stage.StartDrag("gold", "a coin");
        Stage.MoveTouch(0, new(200, 200));
        Stage.EndTouch(0, new(350, 350));
        Assert.Equal(["a coin"], log);
        Assert.Equal(1, Root.ChildCount);
    }

    [Fact]
    public void Children_keep_their_order()
    {
        UiGraph[] graphs = [.. "abcd".Select(letter => Add(new UiGraph { Name = letter.ToString() }))];
        string Order() => string.Concat(Root._children.Select(child => child.Name));
        graphs[0].DrawOrder = 100;
        graphs[1].DrawOrder = 50;
        Assert.Equal("cdba", Order());
        Root.InsertChild(graphs[2], 9);
        Assert.Equal("dcba", Order());
        graphs[0].DrawOrder = 0;
        Assert.Equal("dcab", Order());
        Root.InsertChild(graphs[0], 0);
        Assert.Equal("adcb", Order());
        Assert.Equal(-1, Root.IndexOfChild(new UiGraph()));
        Assert.Throws<InvalidOperationException>(() => Add(new UiComponent()).AddChild(Root));
    }
}
