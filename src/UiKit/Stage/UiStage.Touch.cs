using SkiaSharp;

namespace Toybox.UiKit;

// Handles touches, mouse and wheel. All positions are in canvas pixels.
public sealed partial class UiStage
{
    // Not everybody can hold a finger or a mouse still, so it may move this far and still tap. Further away, LastTap would take its next tap for
    // another place.
    private const float MaxTapDistance = 40;
    // A finger that has moved this far on a list scrolls it, and no longer taps.
    private const float ScrollDistance = 20;
    // A button reacts in an area of at least this size, so that fingers can hit it.
    private const float MinTouchWidth = 80, MinTouchHeight = 72;

    /// <summary>The fingers that are down, by their id.</summary>
    private readonly Dictionary<int, Touch> touches = [];
    private readonly LastTap lastTap = new();

    /// <summary>Raised when a costly button ignores a player who keeps tapping, see <see cref="UiButton.IsCostly"/>.</summary>
    public event Action? TappedTooSoon;

    public Vector2 LastTouchPosition { get; private set; }

    /// <summary>The innermost element that receives a touch at this position; the root if there is none.</summary>
    public UiObject HitTest(Vector2 position)
    {
        if (Root.IsBlocked || !Root.touchable) return Root;
        var hit = Root.HitTest(new SKPoint(position.X, position.Y));
        return hit == null || hit == Root ? Root : SmallButtonBeside(hit, position) ?? hit;
    }

    public void StartTouch(int id, Vector2 position)
    {
        LastTouchPosition = position;
        var target = HitTest(position);
        // Comes before the check for a blocked screen, because repeated taps count there too.
        bool mustExplain = lastTap.BeginTouch(target, position);
        if (mustExplain) TappedTooSoon?.Invoke();
        if (Root.IsBlocked || !Root.touchable) return;
        var touch = touches[id] = new Touch(id, target, position);
        if (Root.ClosePopupsOutside(touch.Target) || !lastTap.Allows(touch.Target, position, touch.BegunAt)) touch.Cancel();
        if (Focus != null && touch.Target != Focus) SetFocus(null);
        foreach (var element in SelfAndParents(touch.Target))
            if (element is UiComponent { scrollPane: { IsGliding: true } pane })
            {
                // The first touch only stops a list that is still gliding.
                pane.Stop();
                touch.Cancel();
            }
        touch.PressButton(SelfAndParents(touch.Target).OfType<UiButton>().FirstOrDefault());
        var handled = Bubble(UiObject.EventKind.TouchStart, touch.Target, touch.ToEventArgs());
        touch.MayScroll = !handled.SkipsDefaultAction;
    }

    public void MoveTouch(int id, Vector2 position)
    {
        LastTouchPosition = position;
        if (!touches.TryGetValue(id, out var touch) || touch.Position == position) return;
        touch.Position = position;
        if (Vector2.Distance(touch.Start, position) > MaxTapDistance) touch.Cancel();
        lastTap.MoveTouch(touch.Start, position);
        double now = GameClock.Current.RealTime;
        if (touch.Pane == null && touch.MayScroll && PaneFor(touch) is { } pane)
        {
            touch.Pane = pane;
            touch.Cancel();
            pane.BeginDrag(position, now);
        }
        touch.Pane?.Drag(position, now);
        // Unlike the start and the end, a move goes to the element that is under the finger now.
        Send(UiObject.EventKind.TouchMove, touch, HitTest(position));
    }

    public void EndTouch(int id, Vector2 position)
    {
        // The finger may have moved since its last reported position.
        MoveTouch(id, position);
        if (!touches.Remove(id, out var touch)) return;
        touch.IsDown = false;
        touch.Pane?.EndDrag(GameClock.Current.RealTime);
        bool isTap = !touch.IsCancelled;
        touch.ReleaseButton();
        Send(UiObject.EventKind.TouchEnd, touch, touch.Target);
        Drop(touch);
        if (!isTap || !touch.Target.IsOnStage) return;
        // The tap belongs to the innermost element on which the finger both went down and was lifted.
        var underFinger = SelfAndParents(HitTest(position)).ToHashSet();
        var tappedElement = SelfAndParents(touch.Target).FirstOrDefault(underFinger.Contains);
        // Asks once more, because the result of a first tap may have appeared while the finger was already down for the second one.
        if (tappedElement == null || !lastTap.Allows(tappedElement, position, touch.BegunAt)) return;
        lastTap.RecordTap(tappedElement, position);
        Click(tappedElement, touch.ToEventArgs());
    }

    /// <summary>
    /// Call this when the game has received an answer it was waiting for. The second tap of a double tap then doesn't repeat the request.
    /// </summary>
    public void AnswerTap() => lastTap.RecordAnswer();

    /// <summary>Whether the player is tapping quickly. What fades in after each tap would then flash, so it must appear at once.</summary>
    public bool IsTappedQuickly => GameClock.Current.UnscaledTime <= lastTap.QuickUntil;

    /// <summary>Whether the player has tapped something since the last answer.</summary>
    public bool HasNewTap => lastTap.IsUnanswered;

    public void RightClick(Vector2 position)
    {
        var target = HitTest(position);
        var args = new UiEventArgs { Source = target, Position = position };
        foreach (var element in SelfAndParents(target).ToArray())
            if (element is UiList list && list.RowOf(target) is { } row) RaiseForRow(list.RowRightTapped, row, args);
    }

    /// <summary>Handles the mouse wheel. It scrolls up if the number of notches is positive.</summary>
    public void Wheel(Vector2 position, float notches)
    {
        var target = HitTest(position);
        var args = new UiEventArgs { Source = target, Position = position, Data = notches };
        if (Bubble(UiObject.EventKind.Wheel, target, args).SkipsDefaultAction) return;
        foreach (var element in SelfAndParents(target))
            if (element is UiComponent { scrollPane: { } pane } && pane.Wheel(notches)) return;
    }

    /// <summary>Handles a tap on an element, by the player or by code.</summary>
    internal void Click(UiObject target, UiEventArgs args)
    {
        args.Source = target;
        // Handlers may close the view. The remaining elements still get the tap, because they were listed before.
        var elements = SelfAndParents(target).ToArray();
        tapped = (elements.OfType<UiButton>().FirstOrDefault(), GameClock.Current.Frame);
        if (tapped.Button is { Sound: not "" } button) PlaySound(button.Sound);
        if (tapped.Button is { greyed: true }) ShakeRefused();
        foreach (var element in elements) element.Clicked(args);
        foreach (var element in elements)
        {
            Raise(UiObject.EventKind.Click, element, args);
            if (element is UiList list && list.RowOf(target) is { } row) RaiseForRow(list.RowTapped, row, args);
        }
    }

    private static void RaiseForRow(UiEvent rowEvent, UiObject row, UiEventArgs args)
    {
        args.Data = row;
        rowEvent.Raise(args);
        args.Data = null;
    }

    private static void Raise(UiObject.EventKind kind, UiObject element, UiEventArgs args) => element.EventOrNull(kind)?.Raise(args);

    /// <summary>Raises an event for an element and then for all its parents.</summary>
    private static UiEventArgs Bubble(UiObject.EventKind kind, UiObject target, UiEventArgs args)
    {
        foreach (var element in SelfAndParents(target).ToArray()) Raise(kind, element, args);
        return args;
    }

    /// <summary>Sends an event first to the elements that follow the touch, then to those under it, but only once to each.</summary>
    private static void Send(UiObject.EventKind kind, Touch touch, UiObject target)
    {
        var args = touch.ToEventArgs();
        args.Source = target;
        foreach (var element in touch.Followers.Concat(SelfAndParents(target)).Distinct().ToArray()) Raise(kind, element, args);
    }

    private static IEnumerable<UiObject> SelfAndParents(UiObject? element)
    {
        for (; element != null; element = element.Parent) yield return element;
    }

    /// <summary>The innermost scroll pane that can move in the finger's direction; null if the finger has hardly moved.</summary>
    private static ScrollPane? PaneFor(Touch touch)
    {
        var moved = touch.Position - touch.Start;
        if (moved.Length() < ScrollDistance) return null;
        bool isVertical = MathF.Abs(moved.Y) >= MathF.Abs(moved.X);
        foreach (var element in SelfAndParents(touch.Target))
            if (element is UiComponent { scrollPane: { } pane } && pane.CanDrag(isVertical)) return pane;
        return null;
    }

    /// <summary>Finds a small button whose minimum touch area contains this position, if the element that was hit doesn't react itself.</summary>
    private static UiObject? SmallButtonBeside(UiObject hit, Vector2 position)
    {
        // A graph that was hit exists to block touches.
        if (hit.HasTouchHandler || hit is UiButton or UiInput or UiSlider or UiGraph || hit.Parent is UiButton) return null;
        var component = hit as UiComponent ?? hit.Parent!;
        var point = component.FromCanvas(position) - new Vector2(component.ContentOffset.X, component.ContentOffset.Y);
        for (int i = component.ChildCount - 1; i >= 0; i--)
        {
            if (component.ChildAt(i) is not UiButton { touchable: true, IsShown: true } button) continue;
            float marginX = Math.Max(0, (MinTouchWidth - button.width) / 2), marginY = Math.Max(0, (MinTouchHeight - button.height) / 2);
            var touchArea = SKRect.Inflate(SKRect.Create(button.x, button.y, button.width, button.height), marginX, marginY);
            bool isInside = point.X >= touchArea.Left && point.X <= touchArea.Right && point.Y >= touchArea.Top && point.Y <= touchArea.Bottom;
            if (isInside) return button;
        }
        return null;
    }
}

/// <summary>A finger on the canvas, from touching it until it is lifted.</summary>
internal sealed class Touch(int id, UiObject target, Vector2 start)
{
    private UiButton? pressedButton;

    /// <summary>The innermost element that the finger touched at the start.</summary>
    public UiObject Target => target;
    public Vector2 Start { get; } = start;
    public double BegunAt { get; } = GameClock.Current.UnscaledTime;
    public Vector2 Position { get; set; } = start;
    public bool IsDown { get; set; } = true;
    /// <summary>Whether the touch can no longer become a tap.</summary>
    public bool IsCancelled { get; private set; }
    public bool MayScroll { get; set; }
    /// <summary>The scroll pane that the finger drags.</summary>
    public ScrollPane? Pane { get; set; }
    /// <summary>Elements that get all events of this touch, even if the finger leaves them.</summary>
    public List<UiObject> Followers { get; } = [];

    public void AddFollower(UiObject element)
    {
        if (!Followers.Contains(element)) Followers.Add(element);
    }

    public void Cancel()
    {
        IsCancelled = true;
        ReleaseButton();
    }

    /// <summary>Shows a button as pressed until the touch ends or is cancelled.</summary>
    public void PressButton(UiButton? button)
    {
        if (IsCancelled) return;
        pressedButton = button;
        button?.Press(down: true);
    }

    public void ReleaseButton()
    {
        pressedButton?.Press(down: false);
        pressedButton = null;
    }

    public UiEventArgs ToEventArgs() => new() { Touch = this, TouchId = id, Position = Position, Source = target };
}
