namespace Toybox.UiKit;

/// <summary>
/// Simulates a finger for tests and scripts. Its touches are handled like a player's, so covered, hidden or scrolled-out elements can't be
/// tapped. Between its movements it calls the given function to let time pass.
/// </summary>
public sealed class TouchSimulator(Action<double> pass)
{
    private const int Id = 0;

    /// <exception cref="InvalidOperationException">A player couldn't tap it either; the message says why.</exception>
    public void Tap(UiObject target)
    {
        Tap(PlaceOn(target));
    }

    public void Tap(Vector2 at)
    {
        UiStage.Current.StartTouch(Id, at);
        pass(50);
        UiStage.Current.EndTouch(Id, at);
    }

    public void Drag(UiObject target, Vector2 by, double ms = 200) => Drag(PlaceOn(target), by, ms);

    public void Drag(Vector2 from, Vector2 by, double ms = 200)
    {
        const int Steps = 10;
        UiStage.Current.StartTouch(Id, from);
        for (int i = 1; i <= Steps; i++)
        {
            pass(ms / Steps);
            UiStage.Current.MoveTouch(Id, from + by * i / Steps);
        }
        UiStage.Current.EndTouch(Id, from + by);
    }

    /// <summary>Taps a text field and replaces its text.</summary>
    public void Type(UiInput target, string text)
    {
        Tap(target);
        UiStage.Current.PressKey(UiKey.A, control: true);
        UiStage.Current.TypeText(text);
    }

    /// <summary>Everything that would answer a tap on its middle just now.</summary>
    public static List<(UiObject Element, Vector2 At)> Targets()
    {
        List<(UiObject, Vector2)> targets = [];
        Collect(UiRoot.Ins);
        return targets;

        void Collect(UiObject element)
        {
            if (!element.IsShown || !element.touchable) return;
            if (Answers(element))
            {
                var at = new Vector2(element.CanvasBox.MidX, element.CanvasBox.MidY);
                if (IsOnCanvas(at) && IsWithin(UiStage.Current.HitTest(at), element)) targets.Add((element, at));
            }
            if (element is not UiComponent component) return;
            for (int i = 0; i < component.ChildCount; i++) Collect(component.ChildAt(i));
        }
    }

    /// <summary>The innermost element that would answer a tap at this place just now.</summary>
    public static UiObject? TargetAt(Vector2 at)
    {
        UiObject? element = UiStage.Current.HitTest(at);
        while (element is not (null or UiRoot) && !Answers(element)) element = element.Parent;
        return element is UiRoot ? null : element;
    }

    /// <summary>A point at which the element can be touched.</summary>
    public static Vector2 PlaceOn(UiObject target)
    {
        if (!target.IsOnStage) throw new InvalidOperationException($"{target.Path} is not on the screen.");
        for (UiObject? up = target; up != null; up = up.Parent)
            if (!up.IsShown) throw new InvalidOperationException($"{target.Path} can't be tapped: {(up == target ? "it" : up.Path)} is hidden.");
            else if (!up.touchable)
                throw new InvalidOperationException($"{target.Path} can't be tapped: {(up == target ? "it" : up.Path)} takes no touches.");
        if (UiRoot.Ins.IsBlocked) throw new InvalidOperationException($"{target.Path} can't be tapped: the interface is blocked.");
        var box = target.CanvasBox;
        UiObject? cover = null;
        // Tries the centre first, then other points, in case the element is partly covered.
        foreach (var (x, y) in new[] { (.5f, .5f), (.25f, .5f), (.75f, .5f), (.5f, .25f), (.5f, .75f), (.1f, .1f), (.9f, .9f),
            (.1f, .9f), (.9f, .1f) })
        {
            var at = new Vector2(box.Left + box.Width * x, box.Top + box.Height * y);
            if (!IsOnCanvas(at)) continue;
            var hit = UiStage.Current.HitTest(at);
            if (IsWithin(hit, target)) return at;
            cover ??= hit;
        }
        string where = cover == null ? "outside of the canvas"
            : cover is UiRoot ? "out of sight, or lets touches through"
            : "covered by " + cover.Path;
        throw new InvalidOperationException($"{target.Path} can't be tapped: it is {where}.");
    }

    private static bool Answers(UiObject element) =>
        element.HasTouchHandler || element is UiButton or UiInput or UiSlider || element.Parent is UiList { RowTapped.Count: > 0 };

    private static bool IsOnCanvas(Vector2 at) => at.X >= 0 && at.Y >= 0 && at.X < UiRoot.Ins.width && at.Y < UiRoot.Ins.height;

    private static bool IsWithin(UiObject? element, UiObject around) => element != null && (element == around || IsWithin(element.Parent, around));
}
