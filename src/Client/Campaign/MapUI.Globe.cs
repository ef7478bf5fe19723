using Toybox.Client;

namespace Main;

// The globe behind the page: the names of its cities, and turning it by touch.
public partial class MapUI
{
    private const double InertiaSeconds = .7;

    /// <summary>The globe whose cities have their name labels on this page.</summary>
    private EarthControl? labelledGlobe;
    /// <summary>The last position of the finger, and the direction in which it moved last.</summary>
    private Vector2 startPoint, Direction;
    /// <summary>How far the finger moved last, in pixels. The globe continues to turn at this speed, and slows down.</summary>
    private float power;
    private bool isRotate;
    /// <summary>The page is open, but the globe is still loading.</summary>
    private bool waitsForGlobe;
    /// <summary>The animation that lets the globe slow down after a swipe (inertia).</summary>
    private Tween? inertance;

    private static EarthControl? Earth => StartMgr.inst.earthControl is { IsReleased: false } globe ? globe : null;

    /// <summary>Turns the globe to the chapter of the current stage. While it is still loading, this is done later.</summary>
    private void ShowGlobe()
    {
        waitsForGlobe = Earth == null;
        if (Earth is not { } globe) return;
        KillInertance();
        if (labelledGlobe != globe)
        {
            labelledGlobe = globe;
            m_titleBox.RemoveAllChildren(dispose: true);
            foreach (var title in globe.CreateCityTitle()) m_titleBox.AddChild(title);
            globe.CheckChapter(EarthControl.ReachedChapter, isTween: true);
        }
        else
        {
            globe.CheckChapter(EarthControl.ReachedChapter, isTween: true);
            // If the player has reached a new chapter, this turns the globe again.
            globe.UpdateCityTitle();
        }
    }

    /// <summary>Called in each frame.</summary>
    private void ShowGlobeOnceLoaded()
    {
        if (waitsForGlobe && Earth != null) ShowGlobe();
    }

    private void OnTitleClick() => TurnTo(EarthControl.ReachedChapter);

    private void OnLevelItemClick(UiEventArgs args) => TurnTo(PubUtils.ToInt((args.Data as UiComponent)?.title ?? ""));

    private void TurnTo(int chapter)
    {
        // The remaining momentum of a swipe would work against the rotation.
        KillInertance();
        Earth?.CheckChapter(chapter, isTween: true);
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
        var movement = touch.Position - startPoint;
        if (movement == Vector2.Zero) return;
        startPoint = touch.Position;
        power = movement.Length();
        Direction = Vector2.Normalize(movement);
        DoRotation(movement);
    }

    private void OnTouchEnd(UiEventArgs _)
    {
        isRotate = false;
        if (power <= 0) return;
        inertance = Tween.Run(power, 0, InertiaSeconds, speed => DoRotation(Direction * speed)).With(Ease.QuadOut).Done(KillInertance);
    }

    /// <summary>Turns the globe so that its surface follows the finger.</summary>
    /// <param name="movement">In pixels.</param>
    private void DoRotation(Vector2 movement)
    {
        if (Earth is { } globe) globe.DoRotation(movement.X * globe.rotateRatio, -movement.Y * globe.rotateRatio);
    }

    private void KillInertance()
    {
        inertance?.Kill();
        inertance = null;
    }
}
