namespace Toybox.Engine;

/// <summary>One mesh in a photo.</summary>
/// <param name="Joints">The pose of its joints; null for a mesh without joints.</param>
public readonly record struct PhotoPart(MeshData Mesh, Matrix4x4 Place, Matrix4x4[]? Joints = null);

/// <summary>Describes how a model is rendered to a picture for the interface.</summary>
/// <param name="Model">Called on a background thread.</param>
public sealed record Photo(int Width, int Height, Func<IReadOnlyList<PhotoPart>> Model)
{
    public Vector3 Eye { get; init; } = new(1.35f, 1.5f, 5.6f);
    public Vector3 Target { get; init; }
    public float FieldOfView { get; init; } = 21.5f;
    public SceneLook Look { get; init; } = new();

    /// <summary>Moves and scales the model so that it fills this share of the picture; 0 leaves it as it stands.</summary>
    public float Fill { get; init; }
}

/// <summary>The pictures that can be taken, by name. Content says how; the window takes them when they are first needed.</summary>
public sealed class PhotoBook
{
    private readonly List<Func<string, Photo?>> sources = [];

    public static PhotoBook Current => GameContext.Current.Get<PhotoBook>();

    public bool IsEmpty => sources.Count == 0;

    /// <summary>Adds a function that returns the description of a photo by name, or null. The first function that knows the name is used.</summary>
    public void Add(Func<string, Photo?> source) => sources.Add(source);

    public Photo? Find(string name)
    {
        foreach (var source in sources)
            if (source(name) is { } photo) return photo;
        return null;
    }
}
