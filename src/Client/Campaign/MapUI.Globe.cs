using Toybox.Client;

namespace Main;

// The globe behind the page: names over its cities, and the player's hand that turns it.
public partial class MapUI
{
    private const double InertiaSeconds = .7;

    private EarthControl? named;
    private Vector2 startPoint, Direction;
    private float power;
    private bool isRotate, isAwaited;
    private Tween? inertance;

    private static EarthControl? Earth => StartMgr.inst.earthControl is { IsReleased: false } globe ? globe : null;

    /// <summary>Turns to the chapter of the present stage. While the globe is still on its way, it is done as soon as it's there.</summary>
    private void ShowGlobe()
    {
        isAwaited = Earth == null;
        if (Earth is not { } globe) return;
        KillInertance();
        if (named != globe)
        {
            named = globe;
            m_titleBox.RemoveAllChildren(dispose: true);
            foreach (var title in globe.CreateCityTitle()) m_titleBox.AddChild(title);
            globe.CheckChapter(-1, true);
        }
        else
        {
            globe.CheckChapter(-1, true);
            globe.UpdateCityTitle();
        }
    }

    private void FollowGlobe()
    {
        if (isAwaited && Earth != null) ShowGlobe();
    }

    private void OnTitleClick() => TurnTo(-1);

    private void OnLevelItemClick(UiEventArgs args) => TurnTo(PubUtils.ToInt((args.Data as UiComponent)?.title ?? ""));

    private void TurnTo(int chapter)
    {
        // What is left of a swing would pull against the turn.
        KillInertance();
        Earth?.CheckChapter(chapter, true);
    }

    private void OnTouchBegin(UiEventArgs touch)
    {
        KillInertance();
        Earth?.ClearTweener();
        startPoint = touch.Position;
        power = 0;
        touch.FollowTouch();
        isRotate = true;
    }

    private void OnTouchMove(UiEventArgs touch)
    {
        if (!isRotate || Earth == null) return;
        var way = touch.Position - startPoint;
        if (way == Vector2.Zero) return;
        startPoint = touch.Position;
        (power, Direction) = (way.Length(), Vector2.Normalize(way));
        DoRotation(way);
    }

    private void OnTouchEnd(UiEventArgs _)
    {
        isRotate = false;
        if (power > 0) inertance = Tween.Run(power, 0, InertiaSeconds, left => DoRotation(Direction * left)).With(Ease.QuadOut).Done(KillInertance);
    }

    /// <summary>The ground follows the finger.</summary>
    private void DoRotation(Vector2 way)
    {
        if (Earth is { } globe) globe.DoRotation(way.X * globe.rotateRatio, -way.Y * globe.rotateRatio);
    }

    private void KillInertance()
    {
        inertance?.Kill();
        inertance = null;
    }
}
