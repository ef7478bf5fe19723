using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Scenes;

/// <summary>
/// A page of the gallery that is also a test. <c>./dev gallery NAME</c> shows it with a button for each step,
/// <c>./dev shots NAME</c> takes pictures, <c>./dev test NAME</c> plays it and fails on any logged error.
/// </summary>
public abstract class GalleryScene
{
    private readonly List<SceneStep> steps = [];

    // Lets this many milliseconds of game time pass.
    private Action<double> pass = static _ => { };

    /// <summary>The steps of the scene, in order.</summary>
    public IReadOnlyList<SceneStep> AllSteps
    {
        get
        {
            if (steps.Count == 0) Steps();
            return steps;
        }
    }

    /// <summary>The name by which ./dev finds it: that of the class, without "Scene".</summary>
    public string Name
    {
        get
        {
            const string Ending = "Scene";
            string name = GetType().Name;
            return name.EndsWith(Ending, StringComparison.Ordinal) ? name[..^Ending.Length] : name;
        }
    }

    /// <summary>The height of the canvas on which the scene begins.</summary>
    public virtual int CanvasHeight => Canvas.LowestHeight;

    /// <summary>Prepares the game before the first step.</summary>
    public virtual void Prepare() { }

    /// <summary>Describes the scene by calls of <see cref="Step"/> and <see cref="Until"/>. They only add steps, which are played later.</summary>
    protected abstract void Steps();

    protected TouchSimulator Finger => new(pass);

    /// <summary>Adds a step. In the gallery, it is a button with this name.</summary>
    protected void Step(string name, Action action) => steps.Add(new(name, action, Condition: null, LimitMs: 0));

    /// <summary>Adds a step that runs the game until the condition is true. If that takes too long, the scene fails.</summary>
    protected void Until(string name, Func<bool> condition, double limitMs = 10_000) => steps.Add(new(name, static () => { }, condition, limitMs));

    /// <summary>Lets game time pass within a step.</summary>
    protected void Wait(double ms) => pass(ms);

    protected void Tap(UiObject target) => Finger.Tap(target);
    protected void Tap(string path) => Finger.Tap(UiPath.Find(path));
    protected void Type(UiInput target, string text) => Finger.Type(target, text);
    protected void Drag(UiObject target, float x, float y, double ms = 200) => Finger.Drag(target, new(x, y), ms);
    protected T Find<T>(string path) where T : UiObject => (T)UiPath.Find(path);

    /// <summary>Opens a screen as the game does.</summary>
    protected virtual T Open<T>(Action<T>? open = null) where T : UiComponent => UiStage.Current.Views.OpenView(open);

    /// <summary>Adds any element to the canvas, for widgets that aren't screens.</summary>
    protected T Place<T>(T element, float x, float y) where T : UiObject
    {
        element.SetPosition(x, y);
        UiRoot.Ins.AddChild(element);
        return element;
    }

    /// <summary>Sets the function that lets time pass within a step. Whoever plays the scene must call this first.</summary>
    public void UseClock(Action<double> passTime) => pass = passTime;
}

/// <summary>A scene around one screen.</summary>
public abstract class GalleryScene<TScreen> : GalleryScene where TScreen : UiComponent
{
    private TScreen? screen;

    protected TScreen Screen => screen ?? throw new InvalidOperationException($"{typeof(TScreen).Name} has not been opened yet.");

    protected TScreen Open(Action<TScreen>? open = null) => screen = Open<TScreen>(open);
}

/// <summary>One step of a scene.</summary>
/// <param name="Condition">If not null, the step ends when this is true.</param>
/// <param name="LimitMs">How long that may take.</param>
public sealed record SceneStep(string Name, Action Action, Func<bool>? Condition, double LimitMs);
