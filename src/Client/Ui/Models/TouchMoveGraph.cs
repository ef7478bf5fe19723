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

    public void gOnTouchBegin(UiEventArgs context)
    {
        startTouchPos = lastTouchPos = context.Position;
        touchID = context.TouchId;
        context.FollowTouch();
    }

    public void gOnTouchMove(UiEventArgs context)
    {
        if (touchID >= 0)
        {
            deltaX = context.Position.X - lastTouchPos.X;
            Object.Angles += new Vector3(0, deltaX * DegreesPerPixel, 0);
            lastTouchPos = context.Position;
        }
        context.FollowTouch();
    }

    public void gOnTouchEnd(UiEventArgs context)
    {
        touchID = -1;
        context.FollowTouch();
    }
}
