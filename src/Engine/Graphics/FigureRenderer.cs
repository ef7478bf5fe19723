namespace Toybox.Engine;

/// <summary>
/// Draws a mesh with moving parts. Its pose follows the animator of its object or of a parent. The pose is calculated while drawing and has
/// no effect on the game.
/// </summary>
public sealed class FigureRenderer(MeshModel model, Rig rig, PoseBook poses) : MeshRenderer(model)
{
    /// <summary>How many seconds a figure takes from the pose of one state to that of the next.</summary>
    private const float BlendTime = .1f;

    /// <summary>Objects that follow a joint, and where each is while the figure rests.</summary>
    private readonly List<(SceneObject Anchor, int Joint, Vector3 Place)> anchors = [];
    private readonly Matrix4x4[] joints = new Matrix4x4[Rig.MaxJoints];
    private readonly Pose now = new(), before = new();
    private Matrix4x4 root = Matrix4x4.Identity;
    private Animator? animator;
    /// <summary>The time for which the pose was calculated. NaN equals no time, so the first frame always calculates one.</summary>
    private float posedAt = float.NaN;

    public Rig Rig => rig;
    public PoseBook Poses => poses;

    /// <summary>An offset in time, so that figures of one kind don't breathe in sync.</summary>
    public float Phase { get; set; }

    public override Matrix4x4[] Joints => joints;

    /// <summary>Attaches an object to a joint. It only moves while the figure is drawn.</summary>
    // If the rig has no joint of this name, the object follows the first one.
    public void Carry(SceneObject anchor, string joint) => anchors.Add((anchor, Math.Max(0, rig[joint]), anchor.Position));

    /// <summary>The corners of the mesh while the figure stands and waits.</summary>
    public IEnumerable<Vector3> CornersAtRest()
    {
        var pose = new Pose();
        var resting = new Matrix4x4[Rig.MaxJoints];
        poses.At("Wait", 0, pose);
        pose.Fill(rig, resting);
        var whole = pose.Root();
        return Model!.At(Detail.Current.Figures).Vertices
            .Select(vertex => Vector3.Transform(Vector3.Transform(vertex.Position, resting[(int)vertex.Joint]), whole));
    }

    public override Matrix4x4 Place(float time)
    {
        if (time != posedAt) Update(time);
        return root * base.Place(time);
    }

    private void Update(float time)
    {
        posedAt = time;
        for (var o = Object; animator == null && o != null; o = o.Parent) animator = o.Get<Animator>();
        if (animator == null) poses.At("Wait", 0, now);
        else
        {
            poses.At(animator.State, animator.Time, now);
            // Before its first state, an animator has an empty clip of length 0. There is no pose to blend from then.
            if (animator.Age < BlendTime && animator.BlendsFrom.Clip.Length > 0)
            {
                poses.At(animator.BlendsFrom.Clip.Name, animator.BlendsFrom.Time, before);
                now.Set(before, now, (float)animator.Age / BlendTime);
            }
        }
        poses.Life?.Invoke(now, time + Phase);
        now.Fill(rig, joints);
        root = now.Root();
        foreach (var (anchor, joint, rest) in anchors)
            if (!anchor.IsDestroyed) anchor.Position = Vector3.Transform(Vector3.Transform(rest, joints[joint]), root);
    }
}
