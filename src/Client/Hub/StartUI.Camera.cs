using Toybox.Client;

namespace Main;

// The camera of the town: swipes between the areas, and flights.
public partial class StartUI
{
    private const string SpeedFactor = "SpeedCtrl";
    private const float WholeWay = 720, Flick = 100;
    private const double FlickSeconds = .5;

    /// <summary>A house has been tapped; nothing else may happen until its screen is there.</summary>
    public bool isLockCamera;
    public int touchID = -1;
    public float touchDownTime, oriAniTime, deltaX;
    public Vector2 startTouchPos;

    /// <summary>The area that a tab has called the camera to, until it is there; 0 for none.</summary>
    private int calledTo;

    private static float Now => (float)GameClock.Current.RealTime;

    private bool IsAt(string state) => sm.cameraAni?.State == state;

    private void Fly(string trigger)
    {
        if (sm.cameraAni is not { } camera) return;
        camera.Speed = 1;
        // A swipe that was taken back leaves the factor at -1.
        camera.SetNumber(SpeedFactor, 1);
        camera.SetTrigger(trigger);
    }

    /// <summary>Where the camera rests in an area.</summary>
    private static string Area(int id) => id == 1 ? "A" : "B";

    // A camera under way can't turn round. It arrives first, and comes then.
    private void FollowCall()
    {
        if (calledTo == 0) return;
        if (IsAt(Area(calledTo))) calledTo = 0;
        else if (IsAt(Area(3 - calledTo))) Fly("back" + Area(calledTo));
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

    public void blockOnTouchBegin(EventContext context)
    {
        calledTo = 0;
        (startTouchPos, touchID, touchDownTime, oriAniTime, deltaX) = (context.position, context.touchId, Now, 0, 0);
        if (sm.cameraAni is { } camera && camera.State == WayOut)
        {
            oriAniTime = (float)camera.NormalizedTime;
            camera.Speed = 0;
        }
        context.CaptureTouch();
    }

    public void blockOnTouchMove(EventContext context)
    {
        if (curSceneID == 3 || touchID < 0 || isLockCamera || sm.cameraAni is not { } camera) return;
        deltaX = context.x - startTouchPos.X;
        bool fromA = curSceneID == 1;
        float dragged = deltaX / WholeWay, time = oriAniTime + (fromA ? -dragged : dragged);
        if (time <= 0) return;
        camera.PlayFrom(WayOut, MathF.Min(time, 1));
        camera.Speed = 0;
    }

    public void blockOnTouchEnd(EventContext context)
    {
        touchID = -1;
        if (sm.cameraAni is not { } camera) return;
        camera.Speed = 1;
        bool goesOn = Now - touchDownTime > FlickSeconds ? camera.NormalizedTime > .5 : MathF.Abs(context.x - startTouchPos.X) > Flick;
        camera.SetNumber(SpeedFactor, goesOn ? 1 : -1);
    }

    /// <summary>The camera has arrived in an area of the town: 1 the houses at home, 2 the trials.</summary>
    public void changeScene(int id)
    {
        if (curSceneID != 3 && (calledTo == 0 || calledTo == id))
        {
            curSceneID = id;
            if (id == 1 && curBtnType == E_Start_sBtn.Trial) selectBottomBtn(E_Start_sBtn.Main);
            if (id == 2 && curBtnType == E_Start_sBtn.Main) selectBottomBtn(E_Start_sBtn.Trial);
            HideArrows();
        }
        Unlock();
    }

    /// <summary>The flight that leads away from where the player is.</summary>
    private static string WayOut => curSceneID == 1 ? "AtoB" : "BtoA";
}
