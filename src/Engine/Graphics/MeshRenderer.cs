namespace Toybox.Engine;

/// <summary>Draws a mesh at the place of its object.</summary>
public class MeshRenderer : SceneComponent
{
    public MeshRenderer() { }
    public MeshRenderer(MeshModel model) => Model = model;

    public MeshModel? Model { get; set; }

    /// <summary>Belongs to this renderer only.</summary>
    public Material Material { get; set; } = new();

    /// <summary>Above 1 for objects that appear large in the picture.</summary>
    public float DetailFactor { get; set; } = 1;

    /// <summary>Whether the shape has a dark outline.</summary>
    public bool Ink { get; set; } = true;

    /// <summary>Only for things that don't move: their shadows are drawn once.</summary>
    public bool CastsShadow { get; set; }

    public bool TakesShadow { get; set; }

    /// <summary>
    /// An animation such as swaying, bobbing or turning: a function from game time in seconds to a transformation in the object's
    /// coordinates. It is only calculated while the object is drawn.
    /// </summary>
    public Func<float, Matrix4x4>? Motion { get; set; }

    /// <summary>From the mesh to the world, at a moment of game time.</summary>
    public virtual Matrix4x4 Place(float time) => Motion == null ? Object.World : Motion(time) * Object.World;

    /// <summary>From the mesh's own space to where its joints are now; null for a mesh without joints.</summary>
    public virtual Matrix4x4[]? Joints => null;
}
