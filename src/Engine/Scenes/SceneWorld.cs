using System.Diagnostics;

namespace Toybox.Engine;

/// <summary>All loaded scenes and the frame hooks of their objects.</summary>
public sealed class SceneWorld : IFrameSystem
{
    /// <summary>Seconds of game time between two calls of OnFixedStep.</summary>
    public const double FixedStep = 0.02;

    private readonly List<Scene> scenes = [];
    private readonly List<SceneLoad> loads = [];
    private readonly List<SceneComponent> starting = [], withFrameHook = [], withStepHook = [];
    private readonly List<SceneObject> toDestroy = [];
    private Scene? building;
    private double stepTime;

    public SceneWorld()
    {
        KeptObjects = new Scene("");
        KeptObjects.Activate();
        ActiveScene = new Scene("start");
        ActiveScene.Activate();
        scenes.Add(KeptObjects);
        scenes.Add(ActiveScene);
    }

    public static SceneWorld Current => GameContext.Current.Get<SceneWorld>();

    /// <summary>Objects that no scene load removes.</summary>
    public Scene KeptObjects { get; }

    /// <summary>The last scene that replaced all others. Objects created at runtime belong to it.</summary>
    public Scene ActiveScene { get; private set; }

    public IReadOnlyList<Scene> Scenes => scenes;

    /// <summary>How long a frame may spend on building scenes. A headless host builds them in one frame.</summary>
    public TimeSpan BuildBudget { get; set; } = TimeSpan.MaxValue;

    internal Scene SceneForNewObjects => building ?? ActiveScene;

    public IEnumerable<SceneObject> Roots => scenes.SelectMany(scene => scene.Roots);

    public SceneObject? Find(string name)
    {
        foreach (var root in Roots)
            if (root.Name == name) return root;
        foreach (var root in Roots)
            if (root.FindDeep(name) is { } found) return found;
        return null;
    }

    /// <param name="additive">Whether the other scenes stay.</param>
    /// <param name="activate">False to wait for <see cref="SceneLoad.Activate"/> after building.</param>
    /// <param name="priority">Scenes with a higher one are built first.</param>
    public SceneLoad Load(string key, bool additive = true, bool activate = true, int priority = 100)
    {
        var load = new SceneLoad(new Scene(key), additive, activate, priority);
        try
        {
            load.Steps = AssetCatalog.Current.SceneRecipe(key)(load.Scene).GetEnumerator();
            loads.Add(load);
        }
        catch (Exception e)
        {
            load.Fail(e);
        }
        return load;
    }

    public void Unload(Scene scene)
    {
        if (scene == KeptObjects || !scenes.Remove(scene)) return;
        scene.IsUnloaded = true;
        foreach (var root in scene.Roots.ToArray()) root.Destroy();
    }

    internal void Register(SceneComponent component)
    {
        var (frame, fixedStep) = SceneComponent.Hooks.Of(component.GetType());
        if (!component.Started && !starting.Contains(component)) starting.Add(component);
        if (frame && !withFrameHook.Contains(component)) withFrameHook.Add(component);
        if (fixedStep && !withStepHook.Contains(component)) withStepHook.Add(component);
    }

    internal void DestroyAtEndOfFrame(SceneObject o) => toDestroy.Add(o);

    public void Step(GameClock clock)
    {
        StepLoads();
        RunStarts();
        // A frame may contain several fixed steps or none. The rest of its time is kept for the next frame. A rounding error doesn't delay a step.
        stepTime = withStepHook.Count == 0 ? 0 : stepTime + clock.FrameSeconds;
        for (; stepTime >= FixedStep - 1e-9; stepTime -= FixedStep)
            for (int i = 0; i < withStepHook.Count; i++)
                if (withStepHook[i].IsRunning && withStepHook[i].Started) withStepHook[i].RunFixedStep();
        // Components that are added now begin with the next frame.
        int count = withFrameHook.Count;
        for (int i = 0; i < count; i++)
            if (withFrameHook[i].IsRunning && withFrameHook[i].Started) withFrameHook[i].RunFrame();
        withFrameHook.RemoveAll(static c => !c.IsRunning);
        withStepHook.RemoveAll(static c => !c.IsRunning);
        // Destroying an object may destroy more.
        while (toDestroy.Count > 0)
        {
            var ended = toDestroy.ToArray();
            toDestroy.Clear();
            foreach (var o in ended) o.EndNow();
        }
    }

    private void RunStarts()
    {
        // OnStart may add objects, and these must also start in this frame.
        for (int i = 0; i < starting.Count; i++)
            if (starting[i].IsRunning && !starting[i].Started) starting[i].RunStart();
        starting.Clear();
    }

    private void StepLoads()
    {
        if (loads.Count == 0) return;
        long started = Stopwatch.GetTimestamp();
        foreach (var load in loads.OrderByDescending(load => load.Priority).ToArray())
        {
            while (!load.IsBuilt && Stopwatch.GetElapsedTime(started) < BuildBudget) BuildPart(load);
            if (load.IsBuilt && load.MayActivate) Finish(load);
        }
    }

    private void BuildPart(SceneLoad load)
    {
        building = load.Scene;
        try
        {
            if (load.Steps!.MoveNext()) load.Progress = Math.Clamp(load.Steps.Current, load.Progress, .99f);
            else
            {
                load.IsBuilt = true;
                load.Progress = 1;
            }
        }
        catch (Exception e)
        {
            // Ends the loop in StepLoads. Finish then does nothing, because the load is no longer in the list.
            loads.Remove(load);
            load.IsBuilt = true;
            foreach (var root in load.Scene.Roots.ToArray()) root.Destroy();
            load.Fail(e);
        }
        finally
        {
            building = null;
        }
    }

    private void Finish(SceneLoad load)
    {
        if (!loads.Remove(load)) return;
        if (!load.IsAdditive)
        {
            foreach (var old in scenes.ToArray()) Unload(old);
            ActiveScene = load.Scene;
        }
        scenes.Add(load.Scene);
        load.Scene.Activate();
        load.Complete();
    }

    public void Quit()
    {
        foreach (var component in Roots.ToArray().SelectMany(root => root.AllInChildren<SceneComponent>()).ToArray())
            component.RunQuit();
    }

    public double DueIn(GameClock clock) =>
        starting.Count > 0 || withFrameHook.Count > 0 || withStepHook.Count > 0 || toDestroy.Count > 0
        || loads.Exists(load => !load.IsBuilt || load.MayActivate) ? 0 : double.PositiveInfinity;
}
