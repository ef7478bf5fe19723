namespace Toybox.Engine;

/// <summary>One mesh to be drawn.</summary>
public readonly record struct DrawItem(MeshRenderer Renderer, MeshData Mesh, Matrix4x4 Place, Matrix4x4[]? Joints, float Distance);

/// <summary>
/// The scene objects that a lens sees in a frame, sorted into the layers in which they are drawn: solid objects from front to back,
/// transparent ones from back to front, veils, objects that stay bright above the veils, and sprites.
/// </summary>
public sealed class DrawList
{
    private readonly SpritePen pen = new();
    /// <summary>Figures in this frame whose meshes must be built first. All of them are then built in parallel.</summary>
    private readonly List<FigureRenderer> unbuilt = [];
    private Lens lens;
    private float time;

    /// <summary>How much further a sphere at the sides of the view extends into the picture than its radius; 0 for a flat view.</summary>
    private float sideX, sideY;

    private int layerMask;
    /// <summary>The live view whose content is collected; null for the world.</summary>
    private RenderView? view;

    public List<DrawItem> Solids { get; } = [];
    public List<DrawItem> Soft { get; } = [];
    public List<DrawItem> Veils { get; } = [];
    public List<DrawItem> AboveVeils { get; } = [];
    public List<Sprite> Sprites => pen.Sprites;

    /// <summary>All objects that cast shadows, including those outside the picture.</summary>
    public List<DrawItem> Casters { get; } = [];

    public float FigureDetail { get; set; } = 1;
    public float SceneryDetail { get; set; } = 1;

    /// <summary>Collects the content of a live view, whatever layers it is on.</summary>
    public void Collect(RenderView shown)
    {
        view = shown;
        Collect([shown.Object], shown.Lens);
        view = null;
    }

    /// <summary>Collects the visible part of the world.</summary>
    public void Collect(IEnumerable<SceneObject> roots, Lens seenBy, int layers = ~0)
    {
        Clear();
        // Begins anew every day, because in a game that stays open for weeks, a float would be too coarse for what moves all the time.
        (lens, layerMask, time) = (seenBy, layers, (float)(GameClock.Current.Time % 86_400));
        // This cell of the matrix is 1 in a flat projection, and 0 in one with perspective.
        bool isFlat = lens.Projection.M44 == 1;
        // The sides of the view are slanted. A sphere therefore extends further into the picture than its radius, by this factor.
        sideX = isFlat ? 0 : MathF.Sqrt(1 + lens.Projection.M11 * lens.Projection.M11);
        sideY = isFlat ? 0 : MathF.Sqrt(1 + lens.Projection.M22 * lens.Projection.M22);
        foreach (var root in roots) Visit(root);
        if (unbuilt.Count > 0) MeshModel.BuildAll(unbuilt.Select(figure => (figure.Model!, DetailOf(figure))));
        foreach (var figure in unbuilt) Add(figure);
        unbuilt.Clear();
        Solids.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
        Soft.Sort(static (a, b) => b.Distance.CompareTo(a.Distance));
        AboveVeils.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
    }

    public void Clear()
    {
        foreach (var list in (List<DrawItem>[])[Solids, Soft, Veils, AboveVeils, Casters]) list.Clear();
        Sprites.Clear();
    }

    private void Visit(SceneObject o)
    {
        if (!o.IsActive || o.IsDestroyed) return;
        bool seen = (layerMask & (1 << o.Layer)) != 0;
        foreach (var component in o.Components)
        {
            // The content of a live view is only drawn in that view.
            if (component is RenderView && component != view) return;
            if (!seen || !component.Enabled) continue;
            if (component is FigureRenderer { Model: { } model } figure && !model.IsBuilt(DetailOf(figure))) unbuilt.Add(figure);
            else if (component is MeshRenderer { Model: not null } renderer) Add(renderer);
            else if (component is SpriteEffect effect) effect.Paint(pen, lens.Right, lens.Up);
        }
        // Posing may move anchors, but objects are neither added nor removed while drawing.
        for (int i = 0; i < o.Children.Count; i++) Visit(o.Children[i]);
    }

    private void Add(MeshRenderer renderer)
    {
        var material = renderer.Material;
        if (material.GetColor(Material.Color).W <= 0 || material.GetFloat(Material.Visible) <= 0) return;
        var place = renderer.Place(time);
        var mesh = renderer.Model!.At(DetailOf(renderer));
        if (mesh.Vertices.Length == 0) return;
        Vector3 middle = Vector3.Transform(Vector3.Transform(mesh.Center, place), lens.View);
        var item = new DrawItem(renderer, mesh, place, renderer.Joints, Distance: -middle.Z);
        if (renderer.CastsShadow) Casters.Add(item);
        if (material.Kind == MaterialKind.Veil)
        {
            Veils.Add(item);
            return;
        }
        // The limbs and capes of a moving figure extend beyond the mesh in its rest pose, so the radius is enlarged.
        // The length of the object's x axis is its scale.
        float reach = mesh.Radius * new Vector3(place.M11, place.M12, place.M13).Length() * (renderer.Joints == null ? 1.05f : 1.6f);
        if (IsOutside(middle, reach)) return;
        bool isTransparent = material.Kind == MaterialKind.Soft || material.GetColor(Material.Color).W < 1;
        if (material.Queue >= Material.AboveVeils) AboveVeils.Add(item);
        else if (isTransparent) Soft.Add(item);
        else Solids.Add(item);
    }

    private float DetailOf(MeshRenderer renderer) =>
        MathF.Min(1, (renderer is FigureRenderer ? FigureDetail : SceneryDetail) * renderer.DetailFactor);

    /// <param name="middle">The centre of a sphere, as the eye sees it: the eye looks along -z.</param>
    /// <param name="reach">Its radius.</param>
    private bool IsOutside(Vector3 middle, float reach)
    {
        bool isFlat = sideX == 0;
        if (isFlat) return MathF.Abs(middle.X) - reach > 1 / lens.Projection.M11 || MathF.Abs(middle.Y) - reach > 1 / lens.Projection.M22;
        // Behind the eye, beyond the left or right side, or beyond the upper or lower one.
        return -middle.Z < -reach
            || MathF.Abs(middle.X) * lens.Projection.M11 + middle.Z > reach * sideX
            || MathF.Abs(middle.Y) * lens.Projection.M22 + middle.Z > reach * sideY;
    }
}
