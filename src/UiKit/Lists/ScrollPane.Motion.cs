namespace Toybox.UiKit;

// Dragging the content with a finger, and gliding to a position after a release or by code.
public sealed partial class ScrollPane
{
    // After a release, the content moves on as far as its speed would take it in this many seconds, while it slows down.
    private const float InertiaSeconds = .38f;
    // Over the last pixels the content moves so slowly that it seems to stand still.
    private const float InvisibleDistance = 4;
    // Beyond its ends, the content follows the finger only partly.
    private const float FollowBeyondEnd = .4f;
    // A finger that has rested this long before it is lifted doesn't throw the content.
    private const double RestSeconds = .08;
    // Between two measurements of the finger's speed.
    private const double MinMeasuredSeconds = .01;

    /// <summary>The scroll positions between which the content glides.</summary>
    private Vector2 from, to;
    /// <summary>Of the glide, in seconds; a duration of -1 = not gliding.</summary>
    private double passed, duration = -1;
    /// <summary>The scroll position plus the finger's position at the start of the drag. Their sum stays the same while dragging.</summary>
    private Vector2 dragStart;
    /// <summary>The speed is in pixels per second.</summary>
    private Vector2 lastFinger, speed;
    private double lastFingerTime;

    public bool IsDragging { get; private set; }
    public bool IsMoving => duration >= 0;
    /// <summary>True while the player can see it moving.</summary>
    internal bool IsGliding => IsMoving && Vector2.Distance(position, to) > InvisibleDistance;

    internal bool CanDrag(bool vertically)
    {
        if (!IsDraggable || !Direction.HasFlag(vertically ? ScrollDirection.Vertical : ScrollDirection.Horizontal)) return false;
        if (!vertically) return MaxScroll.X > 0;
        // Even a list that fits into its view can be pulled up and down slightly, so that it feels responsive.
        return MaxScroll.Y > 0 || Direction == ScrollDirection.Vertical && owner.ChildCount > 0;
    }

    internal void BeginDrag(Vector2 finger, double now)
    {
        Stop();
        IsDragging = true;
        dragStart = position + finger;
        (lastFinger, lastFingerTime, speed) = (finger, now, Vector2.Zero);
    }

    internal void Drag(Vector2 finger, double now)
    {
        var wanted = dragStart - finger;
        var max = MaxScroll;
        Move(new(Direction.HasFlag(ScrollDirection.Horizontal) ? ResistBeyondEnd(wanted.X, max.X) : position.X,
            Direction.HasFlag(ScrollDirection.Vertical) ? ResistBeyondEnd(wanted.Y, max.Y) : position.Y));
        // The clock stands still within a frame, in which some mice report many movements. So the speed is measured over some time, not for each.
        if (now - lastFingerTime < MinMeasuredSeconds) return;
        var measured = (lastFinger - finger) / (float)(now - lastFingerTime);
        // Half of the old speed remains, because single movements are uneven.
        speed = speed == Vector2.Zero ? measured : Vector2.Lerp(speed, measured, .5f);
        (lastFinger, lastFingerTime) = (finger, now);
    }

    internal void EndDrag(double now)
    {
        IsDragging = false;
        if (now - lastFingerTime > RestSeconds) speed = Vector2.Zero;
        var end = position + new Vector2(Direction.HasFlag(ScrollDirection.Horizontal) ? speed.X : 0,
            Direction.HasFlag(ScrollDirection.Vertical) ? speed.Y : 0) * InertiaSeconds;
        if (StopsAtPages) end = new(SnapToPage(end.X, position.X, ViewWidth), SnapToPage(end.Y, position.Y, ViewHeight));
        end = Vector2.Clamp(end, Vector2.Zero, MaxScroll);
        Glide(end, GlideSeconds(Vector2.Distance(end, position), speed.Length()));
    }

    private static double GlideSeconds(float distance, float speed)
    {
        if (distance < .5f) return 0;
        // Almost no speed: the content only returns from beyond its end, or to a page.
        if (speed <= 50) return .3;
        // A glide starts three times as fast as its average (see Step), so with this duration it continues at the finger's speed.
        return Math.Clamp(3 * distance / speed, .2, 3 * InertiaSeconds);
    }

    /// <summary>Scrolls by steps of the mouse wheel; upwards if positive. Returns false if the content is already at its end.</summary>
    internal bool Wheel(float steps)
    {
        var target = ScrollTarget;
        float distance = steps * StepLength;
        var change = Direction == ScrollDirection.Horizontal ? new Vector2(distance, 0) : new Vector2(0, distance);
        var newTarget = Vector2.Clamp(target - change, Vector2.Zero, MaxScroll);
        if (newTarget == target) return false;
        Glide(newTarget, .18);
        return true;
    }

    /// <summary>Called when content above the visible part has become higher by this much. Keeps the visible rows in place.</summary>
    internal void KeepVisibleRows(float addedHeight)
    {
        var change = new Vector2(0, addedHeight);
        position += change;
        from += change;
        to += change;
        dragStart += change;
    }

    internal void Stop()
    {
        duration = -1;
        IsDragging = false;
    }

    /// <summary>Called once per frame while gliding. Returns false when the target is reached.</summary>
    internal bool Step(double seconds)
    {
        if (!IsMoving) return false;
        if (!owner.IsOnStage)
        {
            // Nobody sees the rest. If the glide stayed unfinished, the first tap after a return would only stop it.
            if (owner.IsDisposed) Stop();
            else Finish();
            return IsMoving;
        }
        passed += seconds;
        if (passed >= duration)
        {
            Finish();
            // A handler may already have started the next movement.
            return IsMoving;
        }
        // Slows down towards the end.
        float remaining = 1 - (float)(passed / duration);
        Move(from + (to - from) * (1 - remaining * remaining * remaining));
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
        // Comes first, because the handlers of both events may start the next movement.
        duration = -1;
        // The content may have become shorter since the glide began.
        Move(Vector2.Clamp(to, Vector2.Zero, MaxScroll));
        ScrollEnded.Raise();
    }

    private static float ResistBeyondEnd(float wanted, float max)
    {
        if (wanted < 0) return wanted * FollowBeyondEnd;
        return wanted > max ? max + (wanted - max) * FollowBeyondEnd : wanted;
    }

    /// <summary>The start of the page nearest to the end of the glide, but at most one page away, whatever the speed.</summary>
    private static float SnapToPage(float end, float current, float pageLength)
    {
        if (pageLength <= 0) return end;
        float currentPage = MathF.Floor(current / pageLength);
        return Math.Clamp(MathF.Round(end / pageLength), currentPage, currentPage + 1) * pageLength;
    }
}
