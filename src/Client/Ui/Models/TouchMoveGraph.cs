namespace Toybox.Client;

/// <summary>Lets the player turn a model by dragging over an area of the screen.</summary>
public sealed class TouchMoveGraph : SceneComponent
{
    private const float DegreesPerPixel = -.5f;

    /// <summary>The area that receives the drags. Set it right after adding the component.</summary>
    public UiObject? gg;
    public int touchID = -1;
    public Vector2 startTouchPos, lastTouchPos;
    public float deltaX;

    protected override void OnStart()
    {
        if (gg == null) return;
        gg.onTouchBegin.Add(gOnTouchBegin);
        gg.onTouchMove.Add(gOnTouchMove);
        gg.onTouchEnd.Add(gOnTouchEnd);
    }

    protected override void OnDestroyed()
    {
        if (gg == null) return;
        gg.onTouchBegin.Remove(gOnTouchBegin);
        gg.onTouchMove.Remove(gOnTouchMove);
        gg.onTouchEnd.Remove(gOnTouchEnd);
    }

    public void gOnTouchBegin(EventContext context)
    {
        startTouchPos = lastTouchPos = context.position;
        touchID = context.touchId;
        context.CaptureTouch();
    }

    public void gOnTouchMove(EventContext context)
    {
        if (touchID >= 0)
        {
            deltaX = context.position.X - lastTouchPos.X;
            Object.Angles += new Vector3(0, deltaX * DegreesPerPixel, 0);
            lastTouchPos = context.position;
        }
        context.CaptureTouch();
    }

    public void gOnTouchEnd(EventContext context)
    {
        touchID = -1;
        context.CaptureTouch();
    }
}
