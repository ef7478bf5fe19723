using Toybox.Client;

namespace Main;

// The camera of the town: swipes between the areas, and flights to the houses. Its animation has these states:
// "A" and "B" rest in the home area and in the trials, "AtoB" and "BtoA" move between them, "Ato1" to "Bto4" fly to the houses.
public partial class StartUI
{
    /// <summary>
    /// The animation's factor for the flights between the areas: 1 forwards, -1 back to where the flight began.
    /// The camera's own <c>Speed</c> only stops the animation while a finger holds it (0), and lets it run again (1).
    /// </summary>
    private const string SpeedFactor = "SpeedCtrl";

    /// <summary>How far a finger moves, in pixels: for the whole way between the areas, at least for a flick, at most for a tap.</summary>
    private const float FullDrag = 720, MinFlick = 100, MaxTap = 40;

    private const double MaxFlickSeconds = .5;

    /// <summary>True after a tap on a house: blocks everything else until its screen has opened.</summary>
    public bool isLockCamera;

    /// <summary>The touch that swipes the town; -1 for none.</summary>
    public int touchID = -1;

    /// <summary>When the touch began, in seconds.</summary>
    public float touchDownTime;

    /// <summary>How much of the way between the areas the camera had covered when the touch began, from 0 to 1.</summary>
    public float oriAniTime;

    /// <summary>How far the finger has moved to the right, in pixels.</summary>
    public float deltaX;

    public Vector2 startTouchPos;

    /// <summary>The area to which the camera has been sent, until it arrives; 0 for none.</summary>
    private int targetArea;

    private static float Now => (float)GameClock.Current.RealTime;

    /// <summary>The area where the camera is, or to which it is moving.</summary>
    private int Destination
    {
        get
        {
            if (targetArea != 0) return targetArea;
            // After a tap that moved a little, or a swipe that was too short, the camera returns to where it came from.
            bool returns = sm.cameraAni?.GetNumber(SpeedFactor) < 0;
            if (IsCameraIn("AtoB")) return returns ? HomeArea : TrialsArea;
            if (IsCameraIn("BtoA")) return returns ? TrialsArea : HomeArea;
            return curSceneID;
        }
    }

    private bool IsCameraIn(string state) => sm.cameraAni?.State == state;

    /// <param name="trigger">The name of a flight to a house starts that flight. "backA" and "backB" lead to the areas.</param>
    private void MoveCamera(string trigger)
    {
        if (sm.cameraAni is not { } camera) return;
        camera.Speed = 1;
        // A cancelled swipe leaves the factor at -1.
        camera.SetNumber(SpeedFactor, 1);
        camera.SetTrigger(trigger);
    }

    /// <summary>The animation state in which the camera rests in an area.</summary>
    private static string RestingState(int area) => area == HomeArea ? "A" : "B";

    /// <summary>Called in every frame, to move the camera to the area to which it has been sent.</summary>
    private void MoveToTargetArea()
    {
        if (targetArea == 0 || isLockCamera) return;
        if (IsCameraIn(RestingState(targetArea)))
        {
            targetArea = 0;
            return;
        }
        // A camera at a house leaves immediately. A camera between the areas first arrives, because it can't turn round on the way.
        int otherArea = targetArea == HomeArea ? TrialsArea : HomeArea;
        bool isAtHouse = Array.Exists(houses, house => IsCameraIn(house.Flight));
        if (isAtHouse || IsCameraIn(RestingState(otherArea))) MoveCamera("back" + RestingState(targetArea));
    }

    private void Lock()
    {
        isLockCamera = true;
        // An invisible element over the whole hub, which takes all touches.
        m_lock.touchable = true;
    }

    private void Unlock()
    {
        isLockCamera = false;
        m_lock.touchable = false;
    }

    public void BlockOnTouchBegin(UiEventArgs args)
    {
        startTouchPos = args.Position;
        touchID = args.TouchId;
        touchDownTime = Now;
        oriAniTime = 0;
        deltaX = 0;
        if (sm.cameraAni is { } camera && camera.State == CameraMove)
        {
            // The finger stops the camera between the areas, and moves it on from there.
            oriAniTime = (float)camera.NormalizedTime;
            camera.Speed = 0;
        }
        args.FollowTouch();
    }

    public void BlockOnTouchMove(UiEventArgs args)
    {
        if (curSceneID == StoryMap || touchID < 0 || isLockCamera || Guide.IsLeading || sm.cameraAni is not { } camera) return;
        deltaX = args.X - startTouchPos.X;
        float time = oriAniTime + ForwardDrag(deltaX) / FullDrag;
        if (time <= 0) return;
        // The ring with the player's best heroes stands among the trials, which now come into view.
        if (IsCameraIn(RestingState(HomeArea))) ResonanceRing.Fill();
        // The camera's place depends only on the finger, so the animation itself stands still.
        camera.PlayFrom(CameraMove, MathF.Min(time, 1));
        camera.Speed = 0;
    }

    public void BlockOnTouchEnd(UiEventArgs args)
    {
        touchID = -1;
        if (sm.cameraAni is not { } camera) return;
        camera.Speed = 1;
        float dragged = ForwardDrag(args.X - startTouchPos.X);
        bool isQuick = Now - touchDownTime <= MaxFlickSeconds;
        // A tap while the camera moves between the areas doesn't change its direction.
        if (isQuick && MathF.Abs(dragged) <= MaxTap && oriAniTime > 0) return;
        // From here on, the swipe decides where the camera goes.
        targetArea = 0;
        bool movesOn = isQuick ? dragged > MinFlick : camera.NormalizedTime > .5;
        camera.SetNumber(SpeedFactor, movesOn ? 1 : -1);
    }

    /// <summary>How far a finger has moved the camera forward. The finger drags the town, so dragging left moves towards the trials.</summary>
    private float ForwardDrag(float moved) => CameraMove == "AtoB" ? -moved : moved;

    /// <summary>Called when the camera has arrived in an area of the town: <see cref="HomeArea"/> or <see cref="TrialsArea"/>.</summary>
    public void changeScene(int id)
    {
        if (curSceneID != StoryMap && (targetArea == 0 || targetArea == id))
        {
            curSceneID = id;
            if (id == HomeArea && curBtnType == E_Start_sBtn.Trial) selectBottomBtn(E_Start_sBtn.Main);
            if (id == TrialsArea && curBtnType == E_Start_sBtn.Main) selectBottomBtn(E_Start_sBtn.Trial);
            HideArrows();
        }
        Unlock();
    }

    /// <summary>The current camera animation between the areas, or the one that would leave the player's area.</summary>
    private string CameraMove
    {
        get
        {
            if (sm.cameraAni is { State: "AtoB" or "BtoA" } camera) return camera.State;
            return curSceneID == HomeArea ? "AtoB" : "BtoA";
        }
    }
}
