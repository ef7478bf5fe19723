namespace Toybox.UiKit;

/// <summary>
/// Simulates a finger for tests and scripts. Its touches are handled like a player's, so covered, hidden or scrolled-out elements can't be
/// tapped. Between its movements it calls the given function, which must let this many milliseconds of the game pass.
/// </summary>
public sealed class TouchSimulator(Action<double> letTimePass)
{
    private const int TouchId = 0;
    private const double TapMilliseconds = 50;

    /// <exception cref="InvalidOperationException">A player couldn't tap it either; the message says why.</exception>
    public void Tap(UiObject target) => Tap(PlaceOn(target));

    public void Tap(Vector2 position)
    {
        UiStage.Current.StartTouch(TouchId, position);
        letTimePass(TapMilliseconds);
        UiStage.Current.EndTouch(TouchId, position);
    }

    public void Drag(UiObject target, Vector2 by, double ms = 200) => Drag(PlaceOn(target), by, ms);

    public void Drag(Vector2 from, Vector2 by, double ms = 200)
    {
        const int Steps = 10;
        UiStage.Current.StartTouch(TouchId, from);
        for (int i = 1; i <= Steps; i++)
        {
            letTimePass(ms / Steps);
            UiStage.Current.MoveTouch(TouchId, from + by * i / Steps);
        }
        UiStage.Current.EndTouch(TouchId, from + by);
    }

    /// <summary>Taps a text field and replaces its text.</summary>
    public void Type(UiInput target, string text)
    {
        Tap(target);
        UiStage.Current.PressKey(UiKey.A, control: true);
        UiStage.Current.TypeText(text);
    }

    /// <summary>All elements that would react to a tap on their middle now, each with this point.</summary>
    public static List<(UiObject Element, Vector2 At)> Targets()
    {
        List<(UiObject, Vector2)> targets = [];
        Collect(UiRoot.Ins);
        return targets;

        void Collect(UiObject element)
        {
            if (!element.IsShown || !element.touchable) return;
            if (ReactsToTap(element))
            {
                var middle = new Vector2(element.CanvasBox.MidX, element.CanvasBox.MidY);
                if (IsOnCanvas(middle) && IsWithin(UiStage.Current.HitTest(middle), element)) targets.Add((element, middle));
            }
            if (element is not UiComponent component) return;
            for (int i = 0; i < component.ChildCount; i++) Collect(component.ChildAt(i));
        }
    }

    /// <summary>The innermost element that would react to a tap at this position now.</summary>
    public static UiObject? TargetAt(Vector2 position)
    {
        UiObject? element = UiStage.Current.HitTest(position);
        while (element is not (null or UiRoot) && !ReactsToTap(element)) element = element.Parent;
        return element is UiRoot ? null : element;
    }

    /// <summary>A point at which the element can be touched.</summary>
    /// <exception cref="InvalidOperationException">There is none; the message says why.</exception>
    public static Vector2 PlaceOn(UiObject target)
    {
        if (!target.IsOnStage) throw new InvalidOperationException($"{target.Path} is not on the screen.");
        for (UiObject? element = target; element != null; element = element.Parent)
        {
            string subject = element == target ? "it" : element.Path;
            if (!element.IsShown) throw new InvalidOperationException($"{target.Path} can't be tapped: {subject} is hidden.");
            if (!element.touchable) throw new InvalidOperationException($"{target.Path} can't be tapped: {subject} takes no touches.");
        }
        if (UiRoot.Ins.IsBlocked) throw new InvalidOperationException($"{target.Path} can't be tapped: the interface is blocked.");
        var box = target.CanvasBox;
        UiObject? cover = null;
        // Tries the centre first, then other points, in case the element is partly covered.
        foreach (var (x, y) in new[] { (.5f, .5f), (.25f, .5f), (.75f, .5f), (.5f, .25f), (.5f, .75f), (.1f, .1f), (.9f, .9f),
            (.1f, .9f), (.9f, .1f) })
        {
            var point = new Vector2(box.Left + box.Width * x, box.Top + box.Height * y);
            if (!IsOnCanvas(point)) continue;
            var hit = UiStage.Current.HitTest(point);
            if (IsWithin(hit, target)) return point;
            cover ??= hit;
        }
        string reason = cover switch
        {
            null => "outside of the canvas",
            UiRoot => "out of sight, or lets touches through",
            _ => "covered by " + cover.Path,
        };
        throw new InvalidOperationException($"{target.Path} can't be tapped: it is {reason}.");
    }

    private static bool ReactsToTap(UiObject element) =>
        element.HasTouchHandler || element is UiButton or UiInput or UiSlider || element.Parent is UiList { RowTapped.Count: > 0 };

    private static bool IsOnCanvas(Vector2 point) =>
        point.X >= 0 && point.Y >= 0 && point.X < UiRoot.Ins.width && point.Y < UiRoot.Ins.height;

    private static bool IsWithin(UiObject? element, UiObject container) =>
        element != null && (element == container || IsWithin(element.Parent, container));
}
