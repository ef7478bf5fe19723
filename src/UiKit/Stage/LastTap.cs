namespace Toybox.UiKit;

/// <summary>
/// The tap that counted last. At its place only the very thing that it met can be tapped again at once: whatever else has come
/// there wasn't seen yet, and gets the second half of a double tap.
/// </summary>
internal sealed class LastTap
{
    // Seconds between the last tap, or the moment in which something new came, and the next touch.
    private const double Soon = .3;
    // The same for a costly button where something else was tapped. A slow double tap takes nearly as long, and whoever means the
    // button has hardly found it by then. Who pauses for as long has stopped tapping on and on.
    private const double SoonForCostly = 1.2;
    private const float SamePlace = 40;

    private Vector2 place;
    private double tappedAt, answeredAt = double.NegativeInfinity;
    private UiObject? thing;
    private string face = "";

    // Touches that follow each other at one place: the newest, and the costly button that all have met.
    private Vector2 rowPlace;
    private double rowBeganAt, touchedAt = double.NegativeInfinity;
    private UiButton? rowButton;
    private string rowFace = "";
    private int refusals;
    // The last tap had led to that button.
    private bool isLed;
    // The last thing that a touch has met, counted or not.
    private UiObject? lastMet;

    /// <summary>The game hasn't answered since.</summary>
    public bool IsNew => thing != null && tappedAt > answeredAt;

    private static double Now => GameClock.Current.UnscaledTime;

    /// <summary>Whether a touch that meets this element can be meant for it.</summary>
    public bool Allows(UiObject target, Vector2 at, double begunAt)
    {
        if (ThingOf(target) is not { } met) return true;
        if (met is UiButton { IsCostly: true } button && CameUnderFinger(button)) return false;
        if (thing == null || Vector2.Distance(at, place) > SamePlace) return true;
        double cameAt = CameAt(met), changedAt = Math.Max(tappedAt, cameAt);
        if (met == thing) changedAt = Math.Max(changedAt, answeredAt);
        // Who was led to it and taps it once more has seen it.
        bool isSeen = isLed && begunAt - rowBeganAt >= Soon;
        double soon = met != thing && met is UiButton { IsCostly: true } && !isSeen ? SoonForCostly : Soon;
        if (begunAt - changedAt >= soon) return true;
        bool isSame = met == thing && cameAt < tappedAt && FaceOf(met) == face;
        return isSame && (answeredAt < tappedAt || met is UiButton { TakesQuickTaps: true });
    }

    /// <summary>Takes note of every touch, also of one that meets nothing or a blocked screen.</summary>
    /// <returns>The player taps on, though a costly button takes none of it, and must be told why.</returns>
    public bool Begin(UiObject target, Vector2 at)
    {
        var met = ThingOf(target);
        var button = met is UiButton { IsCostly: true } costly ? costly : null;
        // A costly button takes meant taps only, so what the last one led to is no surprise.
        bool isLedHere = button != null && button != thing && thing is UiButton { IsCostly: true } && lastMet == thing;
        // An unsteady hand that stays on the button taps on.
        bool isElsewhere = Vector2.Distance(at, rowPlace) > SamePlace && (button == null || button != rowButton);
        if (Now - touchedAt >= SoonForCostly || isElsewhere || isLedHere)
            (rowButton, rowFace, rowBeganAt, isLed, refusals) = (button, button == null ? "" : WordsOn(button), Now, isLedHere, 0);
        // Nothing is met while the game waits for an answer, and who taps on then doesn't ask for the same again. The second half of a
        // double tap is no tapping on.
        else if (met != rowButton && (met != null || Now - tappedAt >= Soon)) rowButton = null;
        (rowPlace, touchedAt, lastMet) = (at, Now, met ?? lastMet);
        return button != null && CameUnderFinger(button) && ++refusals % 4 == 2;
    }

    /// <summary>Who has scrolled is elsewhere, wherever he taps next. A jerk of the hand is no scrolling.</summary>
    public void Move(Vector2 from, Vector2 to)
    {
        if (Vector2.Distance(from, to) > SamePlace) rowPlace = new(float.PositiveInfinity);
    }

    /// <summary>The player was tapping here on and on when this came, or became something else.</summary>
    private bool CameUnderFinger(UiButton met) => met != rowButton || CameAt(met) > rowBeganAt || WordsOn(met) != rowFace;

    public void Count(UiObject target, Vector2 at)
    {
        // Where nothing was met, nothing has happened: a dialogue takes no taps while it comes to its next line.
        if (ThingOf(target) is { } met) (thing, face, place, tappedAt) = (met, FaceOf(met), at, Now);
    }

    /// <summary>The game has got what the tap had asked for. Once more it would ask for more.</summary>
    public void Answer() => answeredAt = Now;

    private static double CameAt(UiObject met)
    {
        double latest = met.NewSince;
        for (UiObject? up = met.Parent; up != null; up = up.Parent) latest = Math.Max(latest, up.NewSince);
        return latest;
    }

    /// <summary>The innermost element that does something on a tap.</summary>
    private static UiObject? ThingOf(UiObject? element)
    {
        while (element != null && !(element is UiButton || element.HearsTouches || element.Parent is UiList { RowTapped.Count: > 0 }))
            element = element.Parent;
        // The game shows a spark wherever the root is touched, and that does nothing.
        return element is UiRoot ? null : element;
    }

    /// <summary>
    /// The words and pictures on a thing, and on the row that it belongs to: a row may show something else, and a button do
    /// something else. Numbers may change with every tap, and a view that takes taps anywhere may say anything.
    /// </summary>
    private static string FaceOf(UiObject thing)
    {
        UiObject? row = thing;
        while (row != null && row.Parent is not UiList) row = row.Parent;
        return row == null && thing.Parent is UiRoot ? "" : WordsOn(row ?? thing);
    }

    private static string WordsOn(UiObject thing)
    {
        var seen = new System.Text.StringBuilder();
        Read(thing);
        return seen.ToString();

        void Read(UiObject element)
        {
            if (!element.IsShown) return;
            if (element is UiLoader or UiImage) seen.Append(element.icon);
            else if (element is UiText && !element.text.Any(char.IsDigit)) seen.Append(element.text);
            else if (element is UiComponent component)
                foreach (var child in component._children) Read(child);
        }
    }
}
