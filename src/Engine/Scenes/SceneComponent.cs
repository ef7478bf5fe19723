using System.Collections.Concurrent;
using System.Reflection;

namespace Toybox.Engine;

/// <summary>
/// What makes a scene object do something. A failing hook is logged and stops nothing else. Order of the hooks: OnWake
/// once, OnEnabled, OnStart before the first frame, OnFrame each frame, OnDisabled, OnDestroyed.
/// </summary>
public abstract class SceneComponent
{
    private bool enabled = true;

    /// <summary>Whether OnWake was called, and whether the component is between OnEnabled and OnDisabled.</summary>
    private bool woken, running;

    public SceneObject Object { get; private set; } = null!;
    public bool IsReleased { get; private set; }

    public bool Enabled
    {
        get => enabled;
        set
        {
            if (enabled == value) return;
            enabled = value;
            if (Object == null || !Object.IsActive) return;
            if (value) Activate();
            else Deactivate();
        }
    }

    internal bool Started { get; set; }
    internal bool IsRunning => running;

    protected virtual void OnWake() { }
    protected virtual void OnEnabled() { }
    protected virtual void OnStart() { }
    protected virtual void OnFrame() { }
    protected virtual void OnFixedStep() { }
    protected virtual void OnDisabled() { }
    protected virtual void OnDestroyed() { }
    protected virtual void OnQuit() { }

    /// <summary>Takes the component off its object.</summary>
    public void Remove()
    {
        if (IsReleased) return;
        Release();
        Object.Remove(this);
    }

    /// <summary>Called by an event of an animation clip: calls this component's method of that name. Returns false if it has none.</summary>
    public virtual bool OnClipEvent(string method, int? argument)
    {
        var found = ClipMethods.Find(GetType(), method);
        if (found == null) return false;
        var parameters = found.GetParameters();
        object?[]? arguments = parameters.Length == 0 ? null : [argument ?? 0];
        Run(method, () => found.Invoke(this, BindingFlags.DoNotWrapExceptions, binder: null, arguments, culture: null));
        return true;
    }

    internal void Attach(SceneObject owner) => Object = owner;

    internal void Activate()
    {
        // OnWake is also called on a component that is switched off.
        if (!woken)
        {
            woken = true;
            Run(nameof(OnWake), OnWake);
        }
        if (!enabled || running || IsReleased) return;
        running = true;
        Run(nameof(OnEnabled), OnEnabled);
        // OnEnabled may have switched the component off again.
        if (running) SceneWorld.Current.Register(this);
    }

    internal void Deactivate()
    {
        if (!running) return;
        running = false;
        Run(nameof(OnDisabled), OnDisabled);
    }

    internal void Release()
    {
        if (IsReleased) return;
        Deactivate();
        IsReleased = true;
        if (woken) Run(nameof(OnDestroyed), OnDestroyed);
    }

    internal void RunStart()
    {
        Started = true;
        Run(nameof(OnStart), OnStart);
    }

    internal void RunFrame()
    {
        try
        {
            OnFrame();
        }
        catch (Exception e)
        {
            Log.Error(e, $"{GetType().Name}.OnFrame of {Object.Name}");
        }
    }

    internal void RunFixedStep() => Run(nameof(OnFixedStep), OnFixedStep);
    internal void RunQuit() => Run(nameof(OnQuit), OnQuit);

    private void Run(string hook, Action action)
    {
        try
        {
            action();
        }
        catch (Exception e)
        {
            Log.Error(e, $"{GetType().Name}.{hook} of {Object.Name}");
        }
    }

    /// <summary>The hooks that a class overrides, so that each frame only calls those.</summary>
    internal static class Hooks
    {
        private static readonly ConcurrentDictionary<Type, (bool Frame, bool FixedStep)> Known = new();

        public static (bool Frame, bool FixedStep) Of(Type type) => Known.GetOrAdd(type,
            static t => (Overrides(t, nameof(OnFrame)), Overrides(t, nameof(OnFixedStep))));

        private static bool Overrides(Type type, string hook) =>
            type.GetMethod(hook, BindingFlags.Instance | BindingFlags.NonPublic)!.DeclaringType != typeof(SceneComponent);
    }

    private static class ClipMethods
    {
        private static readonly ConcurrentDictionary<(Type, string), MethodInfo?> Known = new();

        public static MethodInfo? Find(Type type, string name) => Known.GetOrAdd((type, name), static key =>
        {
            const BindingFlags Any = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;
            var (type, method) = key;
            return type.GetMethod(method, Any, []) ?? type.GetMethod(method, Any, [typeof(int)]);
        });
    }
}
