namespace Toybox.Client;

/// <summary>
/// A dialog with a button that spends or destroys something. If that button would appear under the
/// finger that has opened the dialog, the dialog moves aside, so that a second tap can't press it.
/// </summary>
public interface ICostlyDialog
{
    UiObject CostlyButton { get; }
}

internal static class CostlyDialogs
{
    // A slow second tap may land a little beside the first one.
    private const float Gap = 32;

    /// <summary>Moves the dialog's content up or down, whichever is shorter, so that even a tall dialog stays on the canvas.</summary>
    public static void MoveFromLastTap<T>(T dialog) where T : UiComponent
    {
        if (dialog is not ICostlyDialog { CostlyButton: var button }) return;
        // The dialog itself may still be growing, so its own scale is ignored.
        var place = button.Position;
        for (var around = button.Parent!; around != dialog; around = around.Parent!) place += around.Position;
        var finger = UiStage.Current.LastTouchPosition;
        float right = place.X + button.width, bottom = place.Y + button.height;
        if (finger.X < place.X - Gap || finger.X > right + Gap || finger.Y < place.Y - Gap || finger.Y > bottom + Gap) return;
        float up = finger.Y - Gap - bottom, down = finger.Y + Gap - place.Y, way = -up < down ? up : down;
        // A background that covers the canvas doesn't move.
        foreach (var part in DialogMotions.Parts(dialog))
            if (part.height < dialog.height) part.y += way;
    }
}
