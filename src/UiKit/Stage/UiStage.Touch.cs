using SkiaSharp;

namespace Toybox.UiKit;

// Handles touches, mouse and wheel. All positions are in canvas pixels.
public sealed partial class UiStage
{
    // A finger that moves further than this drags, and doesn't tap.
    private const float ScrollDistance = 8, ClickDistance = 12;
    // The minimum size of a touch area for fingers.
    private const float TouchWidth = 80, TouchHeight = 72;

    private readonly Dictionary<int, Touch> touches = [];
    private readonly LastTap lastTap = new();

    /// <summary>Raised when a costly button ignores a player who keeps tapping, see <see cref="UiButton.IsCostly"/>.</summary>
    public event Action? TappedTooSoon;

    /// <summary>Where the last touch was.</summary>
    public Vector2 LastTouchPosition { get; private set; }

    /// <summary>The innermost element that a touch at this place would reach; the root for an empty place.</summary>
    public UiObject HitTest(Vector2 at)
    {
        if (Root.IsBlocked || !Root.touchable) return Root;
        var hit = Root.HitTest(new SKPoint(at.X, at.Y));
        return hit == null || hit == Root ? Root : Near(hit, at) ?? hit;
    }

    public void StartTouch(int id, Vector2 at)
    {
        LastTouchPosition = at;
        var target = HitTest(at);
        if (lastTap.Begin(target, at)) TappedTooSoon?.Invoke();
        if (Root.IsBlocked || !Root.touchable) return;
        var touch = touches[id] = new Touch(id, target, at);
        if (Root.ClosePopupsOutside(touch.Target) || !lastTap.Allows(touch.Target, at, touch.BegunAt)) touch.Cancel();
        if (Focus != null && touch.Target != Focus) SetFocus(null);
        foreach (var element in Chain(touch.Target))
            if (element is UiComponent { scrollPane: { IsGliding: true } pane })
            {
                // The first touch only stops a list that is still gliding.
                pane.Stop();
                touch.Cancel();
            }
        touch.Press(Chain(touch.Target).OfType<UiButton>().FirstOrDefault());
        touch.MayScroll = !Bubble(UiObject.EventKind.TouchStart, touch.Target, touch.ToEventArgs()).SkipsDefaultAction;
    }

    public void MoveTouch(int id, Vector2 at)
    {
        LastTouchPosition = at;
        if (!touches.TryGetValue(id, out var touch) || touch.Position == at) return;
        touch.Position = at;
        if (Vector2.Distance(touch.Start, at) > ClickDistance) touch.Cancel();
        lastTap.Move(touch.Start, at);
        double now = GameClock.Current.RealTime;
        if (touch.Pane == null && touch.MayScroll && PaneFor(touch) is { } pane)
        {
            touch.Pane = pane;
            touch.Cancel();
            pane.BeginDrag(at, now);
        }
        touch.Pane?.Drag(at, now);
        Send(UiObject.EventKind.TouchMove, touch, HitTest(at));
    }

    public void EndTouch(int id, Vector2 at)
    {
        MoveTouch(id, at);
        if (!touches.Remove(id, out var touch)) return;
        touch.IsDown = false;
        touch.Pane?.EndDrag(GameClock.Current.RealTime);
        bool isTap = !touch.IsCancelled;
        touch.Press(null);
        Send(UiObject.EventKind.TouchEnd, touch, touch.Target);
        Drop(touch);
        if (!isTap || !touch.Target.IsOnStage) return;
        var under = Chain(HitTest(at)).ToHashSet();
        // The result of the first tap may have appeared while the finger was already down for the second one.
        if (Chain(touch.Target).FirstOrDefault(under.Contains) is not { } clicked || !lastTap.Allows(clicked, at, touch.BegunAt)) return;
        lastTap.Count(clicked, at);
        Click(clicked, touch.ToEventArgs());
    }

    /// <summary>
    /// Call this when the game has received an answer it was waiting for. The second tap of a double tap then doesn't repeat the request.
    /// </summary>
    public void AnswerTap() => lastTap.Answer();

    /// <summary>The player has tapped something since the last answer.</summary>
    public bool HasNewTap => lastTap.IsNew;

    public void RightClick(Vector2 at)
    {
        var target = HitTest(at);
        var args = new UiEventArgs { Source = target, Position = at };
        foreach (var element in Chain(target).ToArray())
            if (element is UiList list && list.ItemOf(target) is { } item) CallItem(list.RowRightTapped, item, args);
    }

    /// <summary>Scrolls by a number of wheel notches; positive means away from the player.</summary>
    public void Wheel(Vector2 at, float notches)
    {
        var target = HitTest(at);
        if (Bubble(UiObject.EventKind.Wheel, target, new() { Source = target, Position = at, Data = notches }).SkipsDefaultAction) return;
        foreach (var element in Chain(target))
            if (element is UiComponent { scrollPane: { } pane } && pane.Wheel(notches)) return;
    }

    /// <summary>A tap on an element, by the player or by code.</summary>
    internal void Click(UiObject target, UiEventArgs args)
    {
        args.Source = target;
        // Handlers may close the view; the remaining elements still get the tap.
        var chain = Chain(target).ToArray();
        tapped = (chain.OfType<UiButton>().FirstOrDefault(), GameClock.Current.Frame);
        if (tapped.Button is { Sound: not "" } button) PlaySound(button.Sound);
        if (tapped.Button is { greyed: true }) ShakeRefused();
        foreach (var element in chain) element.Clicked(args);
        foreach (var element in chain)
        {
            Call(UiObject.EventKind.Click, element, args);
            if (element is UiList list && list.ItemOf(target) is { } item) CallItem(list.RowTapped, item, args);
        }
    }

    private static void CallItem(UiEvent handlers, UiObject item, UiEventArgs args)
    {
        args.Data = item;
        handlers.Raise(args);
        args.Data = null;
    }

    private static void Call(UiObject.EventKind kind, UiObject element, UiEventArgs args) => element.EventOrNull(kind)?.Raise(args);

    private static UiEventArgs Bubble(UiObject.EventKind kind, UiObject target, UiEventArgs args)
    {
        foreach (var element in Chain(target).ToArray()) Call(kind, element, args);
        return args;
    }

    /// <summary>Sends an event first to the elements that follow the touch, then to those under it, but only once to each.</summary>
    private static void Send(UiObject.EventKind kind, Touch touch, UiObject target)
    {
        var args = touch.ToEventArgs();
        args.Source = target;
        foreach (var element in touch.Followers.Concat(Chain(target)).Distinct().ToArray()) Call(kind, element, args);
    }

    private static IEnumerable<UiObject> Chain(UiObject? element)
    {
        for (; element != null; element = element.Parent) yield return element;
    }

    /// <summary>The innermost scroll pane that can move in the finger's direction.</summary>
    private static ScrollPane? PaneFor(Touch touch)
    {
        var way = touch.Position - touch.Start;
        if (way.Length() < ScrollDistance) return null;
        bool isVertical = MathF.Abs(way.Y) >= MathF.Abs(way.X);
        foreach (var element in Chain(touch.Target))
            if (element is UiComponent { scrollPane: { } pane } && pane.CanDrag(isVertical)) return pane;
        return null;
    }

    /// <summary>Finds a small button right next to a touch, if nothing else reacts there.</summary>
    private static UiObject? Near(UiObject hit, Vector2 at)
    {
        // A graph that was hit exists to block touches.
        if (hit.HasTouchHandler || hit is UiButton or UiInput or UiSlider or UiGraph || hit.Parent is UiButton) return null;
        var around = hit as UiComponent ?? hit.Parent!;
        var point = around.FromCanvas(at) - new Vector2(around.ContentOffset.X, around.ContentOffset.Y);
        for (int i = around.ChildCount - 1; i >= 0; i--)
        {
            if (around.ChildAt(i) is not UiButton { touchable: true, IsShown: true } button) continue;
            float moreX = Math.Max(0, (TouchWidth - button.width) / 2), moreY = Math.Max(0, (TouchHeight - button.height) / 2);
            bool isBeside = point.X >= button.x - moreX && point.X <= button.x + button.width + moreX;
            if (isBeside && point.Y >= button.y - moreY && point.Y <= button.y + button.height + moreY) return button;
        }
        return null;
    }
}

/// <summary>One finger on the canvas.</summary>
internal sealed class Touch(int id, UiObject target, Vector2 start)
{
    private UiButton? pressed;

    public UiObject Target => target;
    public Vector2 Start { get; } = start;
    public double BegunAt { get; } = GameClock.Current.UnscaledTime;
    public Vector2 Position { get; set; } = start;
    public bool IsDown { get; set; } = true;
    public bool IsCancelled { get; private set; }
    public bool MayScroll { get; set; }
    public ScrollPane? Pane { get; set; }
    public List<UiObject> Followers { get; } = [];

    public void AddFollower(UiObject element)
    {
        if (!Followers.Contains(element)) Followers.Add(element);
    }

    /// <summary>Cancels the touch, so that it can't become a tap.</summary>
    public void Cancel()
    {
        IsCancelled = true;
        Press(null);
    }

    public void Press(UiButton? button)
    {
        if (button != null && IsCancelled) return;
        pressed?.Press(false);
        pressed = button;
        button?.Press(true);
    }

    public UiEventArgs ToEventArgs() => new() { Touch = this, TouchId = id, Position = Position, Source = target };
}
