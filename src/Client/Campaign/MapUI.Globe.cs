using Toybox.Client;

namespace Main;

// The globe behind the page: the names of its cities, and turning it by touch.
public partial class MapUI
{
    private const double InertiaSeconds = .7;

    private EarthControl? named;
    private Vector2 startPoint, Direction;
    private float power;
    private bool isRotate, isAwaited;
    private Tween? inertance;

    private static EarthControl? Earth => StartMgr.inst.earthControl is { IsReleased: false } globe ? globe : null;

    /// <summary>Turns to the chapter of the current stage. While the globe is still loading, this waits until it is there.</summary>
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
        // The remaining momentum of a swipe would work against the rotation.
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

    /// <summary>Turns the globe so that its surface follows the finger.</summary>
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
