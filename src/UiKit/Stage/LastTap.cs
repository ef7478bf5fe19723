namespace Toybox.UiKit;

/// <summary>
/// The last tap that had an effect. It protects players from accidental taps: shortly after it, only the same element can be tapped again
/// in the same place. If another element has appeared there, the player hasn't seen it yet, and the second tap of a double tap must not hit
/// it.
/// </summary>
internal sealed class LastTap
{
    // The minimum time in seconds between the last tap, or the appearance of something new, and the next touch.
    private const double MinDelay = .3;
    // The same for a costly button after a tap on another element. A slow double tap takes almost as long, and a player who means the
    // button needs about that time to find it. A pause of this length also ends a series of repeated taps.
    private const double MinDelayForCostly = 1.2;
    private const float SamePlace = 40;

    private Vector2 place;
    private double tappedAt, answeredAt = double.NegativeInfinity;
    private UiObject? lastElement;
    private string lastText = "";

    // The current series of touches in one place: the position of the last one, and the costly button that all of them have hit.
    private Vector2 seriesPlace;
    private double seriesBeganAt, touchedAt = double.NegativeInfinity;
    private UiButton? seriesButton;
    private string seriesText = "";
    private int refusals;
    // True if the series began right after a tap on another costly button that led to this one.
    private bool followsCostlyTap;
    // The last element that was touched, even if the tap was ignored.
    private UiObject? lastMet;

    /// <summary>True if the game hasn't answered the last tap yet.</summary>
    public bool IsNew => lastElement != null && tappedAt > answeredAt;

    private static double Now => GameClock.Current.UnscaledTime;

    /// <summary>Whether the player can have meant this element with his touch.</summary>
    public bool Allows(UiObject target, Vector2 at, double begunAt)
    {
        if (TappableOf(target) is not { } met) return true;
        if (met is UiButton { IsCostly: true } button && AppearedDuringTaps(button)) return false;
        if (lastElement == null || Vector2.Distance(at, place) > SamePlace) return true;
        double cameAt = AppearedAt(met), changedAt = Math.Max(tappedAt, cameAt);
        if (met == lastElement) changedAt = Math.Max(changedAt, answeredAt);
        // The player was led to this button by his last tap and taps it again, so he has seen it.
        bool isSeen = followsCostlyTap && begunAt - seriesBeganAt >= MinDelay;
        double soon = met != lastElement && met is UiButton { IsCostly: true } && !isSeen ? MinDelayForCostly : MinDelay;
        if (begunAt - changedAt >= soon) return true;
        bool isSame = met == lastElement && cameAt < tappedAt && FaceOf(met) == lastText;
        return isSame && (answeredAt < tappedAt || met is UiButton { TakesQuickTaps: true });
    }

    /// <summary>Records every touch, even on an empty place or a blocked screen.</summary>
    /// <returns>True if the player keeps tapping a costly button that ignores him, so that he must be told why.</returns>
    public bool Begin(UiObject target, Vector2 at)
    {
        var met = TappableOf(target);
        var button = met is UiButton { IsCostly: true } costly ? costly : null;
        // A costly button only accepts deliberate taps, so the player expects the button that it leads to.
        bool isLedHere = button != null && button != lastElement && lastElement is UiButton { IsCostly: true } && lastMet == lastElement;
        // If the finger moves but stays on the same button, the series continues.
        bool isElsewhere = Vector2.Distance(at, seriesPlace) > SamePlace && (button == null || button != seriesButton);
        if (Now - touchedAt >= MinDelayForCostly || isElsewhere || isLedHere)
            (seriesButton, seriesText, seriesBeganAt, followsCostlyTap, refusals) = (button, button == null ? "" : TextOf(button), Now, isLedHere, 0);
        // While the game waits for an answer, touches hit nothing. A player who taps during that time doesn't mean the same button again,
        // so the series no longer belongs to it. The second tap of a double tap doesn't count as such.
        else if (met != seriesButton && (met != null || Now - tappedAt >= MinDelay)) seriesButton = null;
        (seriesPlace, touchedAt, lastMet) = (at, Now, met ?? lastMet);
        return button != null && AppearedDuringTaps(button) && ++refusals % 4 == 2;
    }

    /// <summary>After scrolling, the next tap starts a new series wherever it is. A small movement of the hand isn't scrolling.</summary>
    public void Move(Vector2 from, Vector2 to)
    {
        if (Vector2.Distance(from, to) > SamePlace) seriesPlace = new(float.PositiveInfinity);
    }

    /// <summary>True if the button appeared or changed while the player was tapping repeatedly in this place.</summary>
    private bool AppearedDuringTaps(UiButton met) => met != seriesButton || AppearedAt(met) > seriesBeganAt || TextOf(met) != seriesText;

    public void Count(UiObject target, Vector2 at)
    {
        // If no element was hit, nothing has happened. A dialogue, for example, ignores taps until its next line is shown.
        if (TappableOf(target) is { } met) (lastElement, lastText, place, tappedAt) = (met, FaceOf(met), at, Now);
    }

    /// <summary>Called when the game has received the answer that the last tap asked for. The same tap again would be a new request.</summary>
    public void Answer() => answeredAt = Now;

    private static double AppearedAt(UiObject met)
    {
        double latest = met.NewSince;
        for (UiObject? up = met.Parent; up != null; up = up.Parent) latest = Math.Max(latest, up.NewSince);
        return latest;
    }

    /// <summary>The innermost element that does something on a tap.</summary>
    private static UiObject? TappableOf(UiObject? element)
    {
        while (element != null && !(element is UiButton || element.HasTouchHandler || element.Parent is UiList { RowTapped.Count: > 0 }))
            element = element.Parent;
        // The root has a touch handler that only shows a spark, so it doesn't count.
        return element is UiRoot ? null : element;
    }

    /// <summary>
    /// The texts and pictures on an element and on its row. If they change, the row shows something else or the button does something else.
    /// Numbers are ignored because they may change with every tap, and so is the content of a view that can be tapped anywhere.
    /// </summary>
    private static string FaceOf(UiObject thing)
    {
        UiObject? row = thing;
        while (row != null && row.Parent is not UiList) row = row.Parent;
        return row == null && thing.Parent is UiRoot ? "" : TextOf(row ?? thing);
    }

    private static string TextOf(UiObject thing)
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
