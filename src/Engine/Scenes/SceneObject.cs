namespace Toybox.Engine;

/// <summary>
/// An object in the 3D world, with a position in the tree, a pose, and components that define its behaviour. The pose is in
/// <c>SceneObject.Pose.cs</c>.
/// </summary>
public sealed partial class SceneObject
{
    private readonly List<SceneComponent> components = [];
    private readonly List<SceneObject> children = [];
    private readonly SceneWorld world;
    private bool activeSelf = true;

    public SceneObject(string name = "") : this(name, null) { }

    public SceneObject(string name, SceneObject? parent)
    {
        Name = name;
        world = SceneWorld.Current;
        Scene = world.SceneForNewObjects;
        if (parent != null)
        {
            Parent = parent;
            Scene = parent.Scene;
            parent.children.Add(this);
        }
        else Scene.AddRoot(this);
        IsActive = parent?.IsActive ?? Scene.IsActive;
    }

    public string Name { get; set; }
    public int Layer { get; set; }
    public SceneObject? Parent { get; private set; }
    public Scene Scene { get; private set; }
    public IReadOnlyList<SceneObject> Children => children;
    public IReadOnlyList<SceneComponent> Components => components;
    public bool IsDestroyed { get; private set; }

    /// <summary>Whether this object and all above it are switched on: only then it is drawn, hit and moved.</summary>
    public bool IsActive { get; private set; }

    /// <summary>The object's own setting, regardless of its parents.</summary>
    public bool Active
    {
        get => activeSelf;
        set
        {
            if (activeSelf == value || IsDestroyed) return;
            activeSelf = value;
            RefreshActive();
        }
    }

    public T Add<T>() where T : SceneComponent, new() => Add(new T());

    public T Add<T>(T component) where T : SceneComponent
    {
        if (IsDestroyed) throw new InvalidOperationException($"{Name} has been destroyed.");
        components.Add(component);
        component.Attach(this);
        if (IsActive) component.Activate();
        return component;
    }

    public T? Get<T>() where T : class
    {
        foreach (var component in components)
            if (component is T found) return found;
        return null;
    }

    /// <summary>The first component of this class on the object itself or anywhere below it.</summary>
    public T? GetInChildren<T>() where T : class
    {
        if (Get<T>() is { } own) return own;
        foreach (var child in children)
            if (child.GetInChildren<T>() is { } found) return found;
        return null;
    }

    /// <summary>All components of this class on the object itself and below it.</summary>
    public IEnumerable<T> AllInChildren<T>() where T : class
    {
        foreach (var component in components)
            if (component is T found) yield return found;
        foreach (var child in children)
            foreach (var found in child.AllInChildren<T>()) yield return found;
    }

    /// <summary>A direct child by name, or one further down by path ("Body/Head").</summary>
    public SceneObject? Find(string path)
    {
        int slash = path.IndexOf('/');
        string name = slash < 0 ? path : path[..slash];
        foreach (var child in children)
            if (child.Name == name) return slash < 0 ? child : child.Find(path[(slash + 1)..]);
        return null;
    }

    /// <summary>The first object with this name anywhere below this one.</summary>
    public SceneObject? FindDeep(string name)
    {
        foreach (var child in children)
            if (child.Name == name) return child;
        foreach (var child in children)
            if (child.FindDeep(name) is { } found) return found;
        return null;
    }

    /// <summary>
    /// Moves the object under another parent, or to the top level for null. It keeps its position in the world, or its local pose if
    /// keepLocalPose is true.
    /// </summary>
    public void SetParent(SceneObject? parent, bool keepLocalPose = false)
    {
        for (var above = parent; above != null; above = above.Parent)
            if (above == this) throw new InvalidOperationException($"{Name} can't be put under itself.");
        var (position, rotation) = (WorldPosition, WorldRotation);
        if (Parent != null) Parent.children.Remove(this);
        else Scene.RemoveRoot(this);
        Parent = parent;
        if (parent != null) parent.children.Add(this);
        else Scene.AddRoot(this);
        MoveToScene(parent?.Scene ?? Scene);
        InvalidateWorld();
        if (!keepLocalPose) (WorldPosition, WorldRotation) = (position, rotation);
        RefreshActive();
    }

    /// <summary>Lets the object with its whole subtree survive later scene loads.</summary>
    public void KeepAcrossScenes()
    {
        if (Parent != null) SetParent(null);
        Scene.RemoveRoot(this);
        MoveToScene(world.KeptObjects);
        world.KeptObjects.AddRoot(this);
        RefreshActive();
    }

    private void MoveToScene(Scene scene)
    {
        if (Scene == scene) return;
        Scene = scene;
        foreach (var child in children) child.MoveToScene(scene);
    }

    /// <summary>Destroys the object at the end of this frame. Until then only <see cref="SceneObjectExtensions.IsNullOrDestroyed"/> shows it.</summary>
    public void Destroy()
    {
        if (IsDestroyed) return;
        MarkDestroyed();
        world.DestroyAtEndOfFrame(this);
    }

    public void DestroyAfter(double seconds) => Tween.Wait(seconds, Destroy);

    private void MarkDestroyed()
    {
        IsDestroyed = true;
        foreach (var child in children) child.MarkDestroyed();
    }

    /// <summary>Removes the object from the tree and releases it with everything below it.</summary>
    internal void EndNow()
    {
        if (Parent != null) Parent.children.Remove(this);
        else Scene.RemoveRoot(this);
        Release();
    }

    private void Release()
    {
        IsDestroyed = true;
        foreach (var component in components.ToArray()) component.Release();
        foreach (var child in children.ToArray()) child.Release();
        IsActive = false;
    }

    internal void Remove(SceneComponent component) => components.Remove(component);

    /// <summary>Updates <see cref="IsActive"/> here and below, after a change of this object's setting or of its parent.</summary>
    internal void RefreshActive()
    {
        bool now = activeSelf && (Parent?.IsActive ?? Scene.IsActive);
        if (now == IsActive) return;
        IsActive = now;
        foreach (var component in components.ToArray())
        {
            if (now) component.Activate();
            else component.Deactivate();
        }
        foreach (var child in children.ToArray()) child.RefreshActive();
    }

    public override string ToString() => Name;
}

public static class SceneObjectExtensions
{
    /// <summary>True for null and for objects that have been destroyed, also earlier in this frame.</summary>
    public static bool IsNullOrDestroyed([NotNullWhen(false)] this SceneObject? o) => o is null || o.IsDestroyed;

    public static bool IsNullOrDestroyed([NotNullWhen(false)] this SceneComponent? c) => c is null || c.IsReleased || c.Object.IsDestroyed;
}
