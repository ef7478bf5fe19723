using Toybox.Client;

namespace Main;

// The camera of the town: swipes between the areas, and flights.
public partial class StartUI
{
    private const string SpeedFactor = "SpeedCtrl";
    private const float WholeWay = 720, Flick = 100, Tap = 12;
    private const double FlickSeconds = .5;

    /// <summary>True after a tap on a house: blocks everything else until its screen has opened.</summary>
    public bool isLockCamera;
    public int touchID = -1;
    public float touchDownTime, oriAniTime, deltaX;
    public Vector2 startTouchPos;

    /// <summary>The area to which the camera has been sent, until it arrives; 0 for none.</summary>
    private int targetArea;

    private static float Now => (float)GameClock.Current.RealTime;

    /// <summary>The area where the camera is, or to which it is moving.</summary>
    private int Destination => targetArea != 0 ? targetArea : IsCameraIn("AtoB") ? 2 : IsCameraIn("BtoA") ? 1 : curSceneID;

    private bool IsCameraIn(string state) => sm.cameraAni?.State == state;

    private void MoveCamera(string trigger)
    {
        if (sm.cameraAni is not { } camera) return;
        camera.Speed = 1;
        // A cancelled swipe leaves the factor at -1.
        camera.SetNumber(SpeedFactor, 1);
        camera.SetTrigger(trigger);
    }

    /// <summary>The animation state in which the camera rests in an area.</summary>
    private static string Area(int id) => id == 1 ? "A" : "B";

    // A camera at a house leaves immediately. A camera between two areas first arrives, because it can't turn round on the way.
    private void FollowCall()
    {
        if (targetArea == 0 || isLockCamera) return;
        if (IsCameraIn(Area(targetArea))) targetArea = 0;
        else if (IsCameraIn(Area(3 - targetArea)) || Array.Exists(houses, house => IsCameraIn(house.Flight))) MoveCamera("back" + Area(targetArea));
    }

    private void Lock()
    {
        isLockCamera = true;
        m_lock.touchable = true;
    }

    private void Unlock()
    {
        isLockCamera = false;
        m_lock.touchable = false;
    }

    public void BlockOnTouchBegin(UiEventArgs args)
    {
        (startTouchPos, touchID, touchDownTime, oriAniTime, deltaX) = (args.Position, args.TouchId, Now, 0, 0);
        if (sm.cameraAni is { } camera && camera.State == CameraMove)
        {
            oriAniTime = (float)camera.NormalizedTime;
            camera.Speed = 0;
        }
        args.FollowTouch();
    }

    public void BlockOnTouchMove(UiEventArgs args)
    {
        if (curSceneID == 3 || touchID < 0 || isLockCamera || Guide.IsLeading || sm.cameraAni is not { } camera) return;
        deltaX = args.X - startTouchPos.X;
        float time = oriAniTime + ForwardDrag(deltaX) / WholeWay;
        if (time <= 0) return;
        if (IsCameraIn(Area(1))) ResonanceRing.Fill();
        camera.PlayFrom(CameraMove, MathF.Min(time, 1));
        camera.Speed = 0;
    }

    public void BlockOnTouchEnd(UiEventArgs args)
    {
        touchID = -1;
        if (sm.cameraAni is not { } camera) return;
        camera.Speed = 1;
        float dragged = ForwardDrag(args.X - startTouchPos.X);
        bool isQuick = Now - touchDownTime <= FlickSeconds;
        // A tap while the camera moves between the areas doesn't change its direction.
        if (isQuick && MathF.Abs(dragged) <= Tap && oriAniTime > 0) return;
        targetArea = 0;
        camera.SetNumber(SpeedFactor, (isQuick ? dragged > Flick : camera.NormalizedTime > .5) ? 1 : -1);
    }

    /// <summary>How far a finger has moved the camera forward. The finger drags the town, so dragging left moves towards the trials.</summary>
    private float ForwardDrag(float moved) => CameraMove == "AtoB" ? -moved : moved;

    /// <summary>Called when the camera has arrived in an area of the town: 1 for the home area, 2 for the trials.</summary>
    public void changeScene(int id)
    {
        if (curSceneID != 3 && (targetArea == 0 || targetArea == id))
        {
            curSceneID = id;
            if (id == 1 && curBtnType == E_Start_sBtn.Trial) selectBottomBtn(E_Start_sBtn.Main);
            if (id == 2 && curBtnType == E_Start_sBtn.Main) selectBottomBtn(E_Start_sBtn.Trial);
            HideArrows();
        }
        Unlock();
    }

    /// <summary>The current camera animation between the areas, or the one that would leave the player's area.</summary>
    private string CameraMove => sm.cameraAni?.State is "AtoB" or "BtoA" ? sm.cameraAni.State : curSceneID == 1 ? "AtoB" : "BtoA";
}
