using System.Numerics;
using Main;
using Toybox.Client;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// Simulates a player who reads nothing: he does what the hand of the guide (the tutorial) shows, and closes everything that waits for a tap.
/// </summary>
public static class GuideFinger
{
    // Dialogs and results that stay open until the player taps them.
    private static readonly string[] ElementsToTap =
    [
        "GuideName.m_confirm", "GuidePlotUI", "PlayerLevelUpUI.m_closeButton", "FightOverUI.m_retry",
    ];

    /// <summary>The guide's overlay with the hand; null while the guide doesn't wait for the player.</summary>
    public static GuideUI? Overlay =>
        UIMgr.Ins.getView<GuideUI>() is { IsOnStage: true, IsWaiting: true } overlay && !UiRoot.Ins.IsBlocked ? overlay : null;

    /// <summary>What the player does next; null while the game is busy or asks for nothing.</summary>
    public static Action<TouchSimulator>? NextAction()
    {
        if (Overlay is { } overlay)
        {
            if (overlay.guideInfo is { type: GuideType.Move, movePosition: [var from, var to] })
                return finger => finger.Drag(from, to - from, ms: 600);
            if (overlay.m_hand.visible) return TapOn(overlay.m_hand.Position);
        }
        if (UiRoot.Ins.IsBlocked || UIMgr.Ins.isOpen<ConnectingUI>()) return null;
        // A tap beside the card closes it.
        if (IsCardShown()) return TapOn(new Vector2(20, UiRoot.Ins.height - 20));
        foreach (string path in ElementsToTap)
        {
            var element = UiPath.FindOrNull(path);
            if (element == null || !UiReader.IsVisible(element)) continue;
            if (PlaceOn(element) is { } place) return TapOn(place);
        }
        return null;
    }

    private static Action<TouchSimulator> TapOn(Vector2 place) => finger => finger.Tap(place);

    /// <summary>Whether a card with a reward or with a summoned hero covers the screen.</summary>
    private static bool IsCardShown() =>
        UIMgr.Ins.getView<RewardUI>() is { IsOnStage: true }
        || UIMgr.Ins.getView<SummonResult>() is { IsOnStage: true, m_state.SelectedPage: "hero" };

    /// <summary>A point at which the element can be tapped now; null if there is none.</summary>
    private static Vector2? PlaceOn(UiObject element)
    {
        try
        {
            return TouchSimulator.PlaceOn(element);
        }
        catch (InvalidOperationException)
        {
            // The element is still moving, or another one covers it.
            return null;
        }
    }
}
