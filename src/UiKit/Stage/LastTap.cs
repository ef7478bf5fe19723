namespace Toybox.UiKit;

/// <summary>
/// Remembers the last tap that had an effect, to protect players from accidental taps: shortly after it, only the same element can be tapped
/// again in the same place. If another element has appeared there, the player hasn't seen it yet, and the second tap of a double tap must not
/// hit it. A costly button, which spends something without asking, also ignores a whole series of touches in one place if it has appeared or
/// changed during the series. All times are in seconds of unscaled time.
/// </summary>
internal sealed class LastTap
{
    // The minimum time between the last tap, or the appearance of something new, and the next touch.
    private const double MinDelay = .3;
    // The same for a costly button after a tap on another element. A slow double tap takes almost as long, and a player who means the
    // button needs about that time to find it. A pause of this length also ends a series of repeated taps.
    private const double MinDelayForCostly = 1.2;
    // With shorter pauses between the taps, what fades in after each of them would flash more than twice in a second.
    private const double QuickPause = .4;
    // Taps with at most this distance are in the same place.
    private const float SamePlaceDistance = 40;

    // The last tap that had an effect. The element's content is compared later to find out whether it still means the same.
    private Vector2 tapPosition;
    private double tappedAt = double.NegativeInfinity;
    private UiObject? tappedElement;
    private string tappedContent = "";
    /// <summary>When the game last received an answer that it was waiting for.</summary>
    private double answeredAt = double.NegativeInfinity;

    // The current series of touches in one place: the position of the last one, and the costly button that all of them have hit.
    private Vector2 seriesPosition;
    private double seriesBeganAt, touchedAt = double.NegativeInfinity;
    private UiButton? seriesButton;
    private string seriesContent = "";
    /// <summary>How many touches of the series the costly button has ignored.</summary>
    private int ignoredTouches;
    /// <summary>True if the series began right after a tap on another costly button that led to this one.</summary>
    private bool followsCostlyTap;
    /// <summary>The last element that was touched, even if the tap was ignored.</summary>
    private UiObject? touchedElement;

    /// <summary>Until when the player counts as tapping quickly.</summary>
    public double QuickUntil { get; private set; } = double.NegativeInfinity;

    /// <summary>Whether the game hasn't received an answer since the last tap.</summary>
    public bool IsUnanswered => tappedElement != null && tappedAt > answeredAt;

    private static double Now => GameClock.Current.UnscaledTime;

    /// <summary>Whether the player can have meant this element with a touch that began at this time.</summary>
    public bool Allows(UiObject target, Vector2 position, double touchBeganAt)
    {
        if (TappableOf(target) is not { } element) return true;
        var costlyButton = element is UiButton { IsCostly: true } button ? button : null;
        if (costlyButton != null && AppearedDuringSeries(costlyButton)) return false;
        if (tappedElement == null || Vector2.Distance(position, tapPosition) > SamePlaceDistance) return true;

        // The tap is allowed if enough time has passed for the player to see what is here now.
        bool isTappedAgain = element == tappedElement;
        double appearedAt = AppearedAt(element);
        double changedAt = Math.Max(tappedAt, appearedAt);
        // After an answer, the same tap would be another request, so the answer counts as a change.
        if (isTappedAgain) changedAt = Math.Max(changedAt, answeredAt);
        // The last tap led to this button, and the series began with the first touch on it. A second touch, a moment later, is meant for it.
        bool isSeen = followsCostlyTap && touchBeganAt - seriesBeganAt >= MinDelay;
        bool needsLongDelay = costlyButton != null && !isTappedAgain && !isSeen;
        if (touchBeganAt - changedAt >= (needsLongDelay ? MinDelayForCostly : MinDelay)) return true;

        // Otherwise, only an element that hasn't changed since the last tap can be tapped again, and not if the game has already answered:
        // that would be a second request.
        bool isUnchanged = isTappedAgain && appearedAt < tappedAt && ContentOfRow(element) == tappedContent;
        bool isAnswered = answeredAt >= tappedAt;
        return isUnchanged && (!isAnswered || element is UiButton { TakesQuickTaps: true });
    }

    /// <summary>Records every touch, even on an empty place or a blocked screen.</summary>
    /// <returns>True if the player keeps tapping a costly button that ignores the taps, so that the game must explain why.</returns>
    public bool BeginTouch(UiObject target, Vector2 position)
    {
        var element = TappableOf(target);
        var costlyButton = element is UiButton { IsCostly: true } button ? button : null;
        // A costly button only accepts deliberate taps, so the player expects the button that it leads to. That holds as long as nothing else
        // was touched after it.
        bool isLedHere = costlyButton != null && costlyButton != tappedElement
            && tappedElement is UiButton { IsCostly: true } && touchedElement == tappedElement;
        // If the finger moves but stays on the same button, the series continues.
        bool isElsewhere = Vector2.Distance(position, seriesPosition) > SamePlaceDistance
            && (costlyButton == null || costlyButton != seriesButton);
        bool isAfterPause = Now - touchedAt >= MinDelayForCostly;
        if (isAfterPause || isElsewhere || isLedHere)
        {
            seriesButton = costlyButton;
            seriesContent = costlyButton == null ? "" : ContentOf(costlyButton);
            seriesBeganAt = Now;
            followsCostlyTap = isLedHere;
            ignoredTouches = 0;
        }
        else
        {
            // While the game waits for an answer, touches hit nothing. A player who taps during that time doesn't mean the same button again,
            // so the series no longer belongs to it: the button ignores taps until the player pauses. The second tap of a double tap has no
            // such effect.
            bool isDoubleTapOnNothing = element == null && Now - tappedAt < MinDelay;
            if (element != seriesButton && !isDoubleTapOnNothing) seriesButton = null;
        }
        (seriesPosition, touchedAt, touchedElement) = (position, Now, element ?? touchedElement);
        if (costlyButton == null || !AppearedDuringSeries(costlyButton)) return false;
        ignoredTouches++;
        // Explains it at the second ignored touch, and then at every fourth.
        return ignoredTouches % 4 == 2;
    }

    /// <summary>
    /// After scrolling, the next tap starts a new series wherever it is, unless it hits the costly button of the current series. A small
    /// movement of the finger isn't scrolling.
    /// </summary>
    public void MoveTouch(Vector2 from, Vector2 to)
    {
        if (Vector2.Distance(from, to) > SamePlaceDistance) seriesPosition = new(float.PositiveInfinity);
    }

    /// <summary>Whether the button appeared or changed while the player was tapping repeatedly in this place.</summary>
    private bool AppearedDuringSeries(UiButton button) =>
        button != seriesButton || AppearedAt(button) > seriesBeganAt || ContentOf(button) != seriesContent;

    /// <summary>Called when an element gets a tap.</summary>
    public void RecordTap(UiObject target, Vector2 position)
    {
        // If nothing there reacts to taps, the tap has no effect. A dialogue, for example, ignores taps until its next line is shown.
        if (TappableOf(target) is not { } element) return;
        if (Now - tappedAt < QuickPause) QuickUntil = Now + QuickPause;
        (tappedElement, tappedContent, tapPosition, tappedAt) = (element, ContentOfRow(element), position, Now);
    }

    /// <summary>Called when the game has received the answer that the last tap asked for. The same tap again would be a new request.</summary>
    public void RecordAnswer() => answeredAt = Now;

    /// <summary>When the element, or a parent together with it, appeared or was marked as new.</summary>
    private static double AppearedAt(UiObject element)
    {
        double latest = element.NewSince;
        for (UiObject? parent = element.Parent; parent != null; parent = parent.Parent) latest = Math.Max(latest, parent.NewSince);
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
    /// The content of the list row that contains the element, or of the element itself. If it changes, the row shows something else, or the
    /// button does something else. A view that can be tapped anywhere counts as empty, because its content changes all the time.
    /// </summary>
    private static string ContentOfRow(UiObject element)
    {
        UiObject? row = element;
        while (row != null && row.Parent is not UiList) row = row.Parent;
        bool isView = element.Parent is UiRoot;
        if (row == null && isView) return "";
        string content = ContentOf(row ?? element);
        // A tap on a row may choose it, which only adds a mark.
        return row == element ? $"{content} {ShownParts(row)}" : content;
    }

    private static int ShownParts(UiObject element)
    {
        if (!element.IsShown) return 0;
        return element is UiComponent component ? 1 + component._children.Sum(ShownParts) : 1;
    }

    /// <summary>The texts and the names of the pictures in an element. Texts with numbers are left out: they may change with every tap.</summary>
    private static string ContentOf(UiObject container)
    {
        var content = new System.Text.StringBuilder();
        Read(container);
        return content.ToString();

        void Read(UiObject element)
        {
            if (!element.IsShown) return;
            if (element is UiLoader or UiImage) content.Append(element.icon);
            else if (element is UiText && !element.text.Any(char.IsDigit)) content.Append(element.text);
            else if (element is UiComponent component)
                foreach (var child in component._children) Read(child);
        }
    }
}
