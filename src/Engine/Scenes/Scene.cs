namespace Toybox.Engine;

/// <summary>
/// Builds a scene. It adds the scene's objects and from time to time yields its progress (0 to 1), so that the window can draw the loading
/// screen in between.
/// </summary>
public delegate IEnumerable<float> SceneRecipe(Scene scene);

/// <summary>A loaded scene. OnWake of its objects is called when it is activated.</summary>
public sealed class Scene(string key)
{
    private readonly List<SceneObject> roots = [];

    public string Key => key;
    public IReadOnlyList<SceneObject> Roots => roots;
    public bool IsActive { get; private set; }
    public bool IsUnloaded { get; internal set; }

    public SceneObject? FindRoot(string name) => roots.Find(root => root.Name == name);

    internal void AddRoot(SceneObject root) => roots.Add(root);
    internal void RemoveRoot(SceneObject root) => roots.Remove(root);

    internal void Activate()
    {
        if (IsActive) return;
        IsActive = true;
        foreach (var root in roots.ToArray()) root.RefreshActive();
    }
}

/// <summary>A scene that is being loaded. With <c>activate: false</c> it is built and then waits for <see cref="Activate"/>.</summary>
public sealed class SceneLoad
{
    private readonly TaskCompletionSource<Scene> done = new();

    internal SceneLoad(Scene scene, bool additive, bool activate, int priority)
    {
        (Scene, IsAdditive, MayActivate, Priority) = (scene, additive, activate, priority);
    }

    public Scene Scene { get; }
    public float Progress { get; internal set; }
    public Task<Scene> Task => done.Task;
    internal bool IsAdditive { get; }
    internal bool MayActivate { get; private set; }
    internal int Priority { get; }
    internal IEnumerator<float>? Steps { get; set; }
    internal bool IsBuilt { get; set; }

    public Task<Scene> Activate()
    {
        MayActivate = true;
        return Task;
    }

    internal void Complete() => done.TrySetResult(Scene);
    internal void Fail(Exception e) => done.TrySetException(e);
}
