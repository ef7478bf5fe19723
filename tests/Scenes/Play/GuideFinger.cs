using Main;
using Toybox.Client;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Simulates a player who reads nothing: he does what the guide's hand shows, and taps away everything that waits for a tap.</summary>
public static class GuideFinger
{
    private static readonly string[] Waiting =
    [
        "GuideName.m_confirm", "GuidePlotUI", "PlayerLevelUpUI.m_closeButton", "FightOverUI.m_retry",
    ];

    /// <summary>The overlay, while its step can be done.</summary>
    public static GuideUI? Overlay =>
        UIMgr.Ins.getView<GuideUI>() is { IsOnStage: true, IsWaiting: true } overlay && !UiRoot.Ins.IsBlocked ? overlay : null;

    /// <summary>The next action of the player; null while the game is busy.</summary>
    public static Action<TouchSimulator>? Due()
    {
        if (Overlay is { guideInfo: { type: GuideType.Move, movePosition: [var from, var to] } }) return finger => finger.Drag(from, to - from, 600);
        if (Overlay is { m_hand: { visible: true, Position: var at } }) return finger => finger.Tap(at);
        if (UiRoot.Ins.IsBlocked || UIMgr.Ins.isOpen<ConnectingUI>()) return null;
        if (IsCardShown()) return static finger => finger.Tap(new System.Numerics.Vector2(20, UiRoot.Ins.height - 20));
        foreach (string path in Waiting)
            if (UiPath.FindOrNull(path) is { } element && UiReader.IsVisible(element) && PlaceOn(element) is { } place) return finger => finger.Tap(place);
        return null;
    }

    private static bool IsCardShown() =>
        UIMgr.Ins.getView<RewardUI>() is { IsOnStage: true } reward
        || UIMgr.Ins.getView<SummonResult>() is { IsOnStage: true, m_state.SelectedPage: "hero" } card;

    private static System.Numerics.Vector2? PlaceOn(UiObject element)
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
