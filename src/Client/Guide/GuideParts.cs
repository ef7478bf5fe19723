using Toybox.Client;

namespace Main;

/// <summary>The dark mask of the guide, with a hole around the target of the step.</summary>
public partial class GuideUIMask
{
    /// <summary>How far the hole reaches beyond both ends of a drag, in pixels.</summary>
    private const float SquareMargin = 100;

    public void DrawCircle(float diameter, float x, float y) => Draw(GraphShape.Ellipse, new(diameter), new(x, y));

    /// <summary>Draws a hole around both ends of a drag.</summary>
    public void DrawSquare(Vector2[] points) =>
        Draw(GraphShape.Rect, Vector2.Abs(points[0] - points[1]) + new Vector2(2 * SquareMargin), (points[0] + points[1]) / 2);

    public bool IsInHole(Vector2 at) => Vector2.Distance(at, m_maskNode.Position) <= m_maskNode.width / 2;

    private void Draw(GraphShape shape, Vector2 extent, Vector2 centre)
    {
        if (m_maskNode.Shape != shape) m_maskNode.Shape = shape;
        m_maskNode.Size = extent;
        m_maskNode.Position = centre;
    }
}

/// <summary>The hand that shows a drag in a loop.</summary>
public partial class GuideHand2
{
    private const double MoveSeconds = 1, RestSeconds = .2;

    private Tween? sequence;

    public void DoMove(Vector2[] points)
    {
        ClearSequence();
        Position = points[0];
        sequence = AnimatePosition(points[1], MoveSeconds).With(Ease.QuadOut).Done(Rest);

        // This tween changes nothing, but waits before the next round.
        void Rest() => sequence = Tween.Run(0, 1, RestSeconds, static _ => { }).Done(() => DoMove(points));
    }

    public void ClearSequence()
    {
        sequence?.Kill();
        sequence = null;
    }
}

/// <summary>The text of a step, beside the toy that speaks it.</summary>
public partial class GuideTips
{
    /// <summary>The id of the hero whose picture is shown.</summary>
    private const int Speaker = 30001;

    public override void onStart() => EnteredStage.Add(ShowSpeaker);

    private void ShowSpeaker() => m_speaker.Url = UsefulStuff.toKitUrl(UsefulStuff.toRoleCfg(Speaker).pic + "_draw");
}
