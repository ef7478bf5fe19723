namespace Toybox.Client;

/// <summary>Lets the player turn a model by dragging over an area of the screen.</summary>
public sealed class TouchMoveGraph : SceneComponent
{
    private const float DegreesPerPixel = -.5f;

    /// <summary>The area that receives the drags. Set it right after adding the component.</summary>
    public UiObject? gg;
    /// <summary>The touch that turns the model; -1 while there is none.</summary>
    public int touchID = -1;
    public Vector2 startTouchPos, lastTouchPos;
    public float deltaX;

    protected override void OnStart()
    {
        if (gg == null) return;
        gg.TouchStarted.Add(gOnTouchBegin);
        gg.TouchMoved.Add(gOnTouchMove);
        gg.TouchEnded.Add(gOnTouchEnd);
    }

    protected override void OnDestroyed()
    {
        if (gg == null) return;
        gg.TouchStarted.Remove(gOnTouchBegin);
        gg.TouchMoved.Remove(gOnTouchMove);
        gg.TouchEnded.Remove(gOnTouchEnd);
    }

    public void gOnTouchBegin(UiEventArgs args)
    {
        startTouchPos = lastTouchPos = args.Position;
        touchID = args.TouchId;
        // The area also gets the moves and the end of this touch outside of its box.
        args.FollowTouch();
    }

    public void gOnTouchMove(UiEventArgs args)
    {
        if (touchID >= 0)
        {
            deltaX = args.Position.X - lastTouchPos.X;
            Object.Angles += new Vector3(0, deltaX * DegreesPerPixel, 0);
            lastTouchPos = args.Position;
        }
    }

    public void gOnTouchEnd(UiEventArgs args) => touchID = -1;
}
