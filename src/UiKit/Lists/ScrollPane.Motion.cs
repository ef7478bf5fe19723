namespace Toybox.UiKit;

// Dragging, letting go, and gliding to a place.
public sealed partial class ScrollPane
{
    // After a release, the content moves on as far as its speed would take it in this many seconds, while it slows down.
    private const float InertiaSeconds = .38f;
    // In the last pixels the content moves so slowly that it seems to stand still.
    private const float Creep = 4;

    private Vector2 from, to;
    private double passed, duration = -1;
    private Vector2 dragStart, lastFinger, speed;
    private double lastMove;

    public bool IsDragging { get; private set; }
    public bool IsMoving => duration >= 0;
    /// <summary>True while the player can see it moving.</summary>
    internal bool IsGliding => IsMoving && Vector2.Distance(position, to) > Creep;

    internal bool CanDrag(bool vertically)
    {
        if (!IsDraggable || !Direction.HasFlag(vertically ? ScrollDirection.Vertical : ScrollDirection.Horizontal)) return false;
        // Even a short list can be pulled slightly in its own direction, so that it feels responsive. Horizontal drags go to other elements.
        return vertically ? MaxScroll.Y > 0 || Direction == ScrollDirection.Vertical && owner.ChildCount > 0 : MaxScroll.X > 0;
    }

    internal void BeginDrag(Vector2 finger, double now)
    {
        Stop();
        IsDragging = true;
        dragStart = position + finger;
        (lastFinger, lastMove, speed) = (finger, now, Vector2.Zero);
    }

    internal void Drag(Vector2 finger, double now)
    {
        var wanted = dragStart - finger;
        var most = MaxScroll;
        Move(new(Direction.HasFlag(ScrollDirection.Horizontal) ? Resist(wanted.X, most.X) : position.X,
            Direction.HasFlag(ScrollDirection.Vertical) ? Resist(wanted.Y, most.Y) : position.Y));
        float seconds = (float)Math.Max(1 / 240.0, now - lastMove);
        speed = Vector2.Lerp(speed, (lastFinger - finger) / seconds, .5f);
        (lastFinger, lastMove) = (finger, now);
    }

    internal void EndDrag(double now)
    {
        IsDragging = false;
        if (now - lastMove > .08) speed = Vector2.Zero;
        var end = position + new Vector2(Direction.HasFlag(ScrollDirection.Horizontal) ? speed.X : 0,
            Direction.HasFlag(ScrollDirection.Vertical) ? speed.Y : 0) * InertiaSeconds;
        if (StopsAtPages) end = new(SnapPage(end.X, position.X, ViewWidth), SnapPage(end.Y, position.Y, ViewHeight));
        end = Vector2.Clamp(end, Vector2.Zero, MaxScroll);
        float distance = Vector2.Distance(end, position), pace = speed.Length();
        Glide(end, distance < .5f ? 0 : pace > 50 ? Math.Clamp(3 * distance / pace, .2, 3 * InertiaSeconds) : .3);
    }

    internal bool Wheel(float steps)
    {
        var goal = ScrollTarget;
        var by = Direction == ScrollDirection.Horizontal ? new Vector2(steps * StepLength, 0) : new Vector2(0, steps * StepLength);
        var wanted = Vector2.Clamp(goal - by, Vector2.Zero, MaxScroll);
        if (wanted == goal) return false;
        Glide(wanted, .18);
        return true;
    }

    /// <summary>Called when something before the visible part has changed its size. Keeps the visible rows in place.</summary>
    internal void Correct(float dx, float dy)
    {
        var by = new Vector2(dx, dy);
        position += by;
        from += by;
        to += by;
        dragStart += by;
    }

    internal void Stop()
    {
        duration = -1;
        IsDragging = false;
    }

    /// <summary>Returns false when the target is reached.</summary>
    internal bool Step(double seconds)
    {
        if (!IsMoving || !owner.IsOnStage) return false;
        passed += seconds;
        if (passed >= duration)
        {
            Finish();
            return IsMoving;
        }
        float left = 1 - (float)(passed / duration);
        Move(from + (to - from) * (1 - left * left * left));
        return IsMoving;
    }

    private void Glide(Vector2 end, double seconds)
    {
        (from, to, passed, duration) = (position, end, 0, Math.Max(0, seconds));
        if (seconds > 0 && owner.Stage is { } stage) stage.AddMoving(this);
        else Finish();
    }

    private void Finish()
    {
        duration = -1;
        Move(to);
        ScrollEnded.Raise();
    }

    private static float Resist(float wanted, float most) =>
        wanted < 0 ? wanted * .4f : wanted > most ? most + (wanted - most) * .4f : wanted;

    // Moves by at most one page, whatever the speed.
    private static float SnapPage(float end, float now, float view)
    {
        if (view <= 0) return end;
        float page = MathF.Floor(now / view);
        return Math.Clamp(MathF.Round(end / view), page, page + 1) * view;
    }
}
