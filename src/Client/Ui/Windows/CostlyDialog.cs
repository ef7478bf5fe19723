namespace Toybox.Client;

/// <summary>
/// A dialog with a button that spends or destroys something. If that button would appear under the
/// finger that has opened the dialog, the dialog moves aside, so that a second tap can't press it.
/// </summary>
public interface ICostlyDialog
{
    UiObject CostlyButton { get; }
}

/// <summary>Moves costly dialogs away from the finger that has opened them.</summary>
internal static class CostlyDialogs
{
    // A slow second tap may land a little beside the first one.
    private const float Gap = 32;

    /// <summary>Moves the dialog's content up or down, whichever is shorter, so that even a tall dialog stays on the canvas.</summary>
    public static void MoveFromLastTap<T>(T dialog) where T : UiComponent
    {
        if (dialog is not ICostlyDialog { CostlyButton: var button }) return;
        // The button's position within the dialog, which covers the canvas, so the finger's position can be compared with it. The dialog may still
        // be growing, so its own scale is ignored.
        var position = button.Position;
        for (var ancestor = button.Parent!; ancestor != dialog; ancestor = ancestor.Parent!) position += ancestor.Position;
        float left = position.X - Gap, right = position.X + button.width + Gap;
        float top = position.Y - Gap, bottom = position.Y + button.height + Gap;
        var finger = UiStage.Current.LastTouchPosition;
        bool isUnderFinger = finger.X >= left && finger.X <= right && finger.Y >= top && finger.Y <= bottom;
        if (!isUnderFinger) return;
        float distanceUp = bottom - finger.Y, distanceDown = finger.Y - top;
        float move = distanceUp < distanceDown ? -distanceUp : distanceDown;
        // A background that covers the canvas doesn't move.
        foreach (var part in DialogMotions.Parts(dialog))
            if (part.height < dialog.height) part.y += move;
    }
}
