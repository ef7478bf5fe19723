namespace Toybox.UiKit;

/// <summary>
/// The 2D interface of one game: takes what window and player do, moves what moves, and paints. It works without a window.
/// </summary>
public sealed partial class UiStage : IFrameSystem
{
    private readonly List<UiComponent> updated = [];
    private readonly List<ScrollPane> moving = [];
    private readonly List<Transition> playing = [];

    public UiStage()
    {
        Root = new UiRoot();
        Root.SetSize(Canvas.Width, Canvas.LowestHeight);
        Root.SetStage(this);
        Views = new SimpleViews();
        GameLoop.Current.Add(FramePhase.Ui, this);
    }

    public static UiStage Current => GameContext.Current.Get<UiStage>();

    public UiRoot Root { get; }

    /// <summary>Who closes views. The game's screen manager takes this over.</summary>
    public IViewManager Views { get; set; }

    /// <summary>Plays a sound of the interface; nothing = that of a usual tap.</summary>
    public event Action<string?>? Sounds;

    public void PlaySound(string? name) => Sounds?.Invoke(name);

    // ---- the window ----

    /// <summary>Pixels of the window for one of the canvas.</summary>
    public float Scale { get; private set; } = 1;
    /// <summary>Where the canvas begins in the window. What lies beside it are bars.</summary>
    public Vector2 Offset { get; private set; }
    /// <summary>The size of the layer that <see cref="Paint"/> draws on, in pixels of the window.</summary>
    public (int Width, int Height) LayerSize { get; private set; } = (Canvas.Width, Canvas.LowestHeight);

    /// <summary>Fits the canvas into a window: its height follows the window's shape as far as it can.</summary>
    public void Resize(int width, int height)
    {
        if (width <= 0 || height <= 0) return;
        float high = Math.Clamp(MathF.Round((float)Canvas.Width * height / width), Canvas.LowestHeight, Canvas.HighestHeight);
        Scale = Math.Min((float)width / Canvas.Width, height / high);
        LayerSize = ((int)MathF.Round(Canvas.Width * Scale), (int)MathF.Round(high * Scale));
        Offset = new((width - LayerSize.Width) / 2, (height - LayerSize.Height) / 2);
        Root.SetSize(Canvas.Width, high);
        GameScreen.Current.Resize(Canvas.Width, high);
        RepaintAll();
    }

    /// <summary>A point of the window in pixels of the canvas.</summary>
    public Vector2 ToCanvas(Vector2 window) => (window - Offset) / Scale;

    // ---- one frame ----

    public void Step(GameClock clock)
    {
        foreach (var component in updated.ToArray())
            if (component.onStage)
                try
                {
                    component.OnUpdate();
                }
                catch (Exception e)
                {
                    Log.Error(e, "OnUpdate of " + component.Path);
                }
        for (int i = moving.Count - 1; i >= 0; i--)
            if (!moving[i].Step(clock.UnscaledDelta)) moving.RemoveAt(i);
        foreach (var transition in playing.ToArray())
            if (!transition.Step(transition.usesGameTime ? clock.DeltaTime : clock.UnscaledDelta)) playing.Remove(transition);
    }

    public double DueIn(GameClock clock) => updated.Count + moving.Count + playing.Count > 0 ? 0 : double.PositiveInfinity;

    internal void AddUpdated(UiComponent component) => updated.Add(component);
    internal void RemoveUpdated(UiComponent component) => updated.Remove(component);

    internal void AddMoving(ScrollPane pane)
    {
        if (!moving.Contains(pane)) moving.Add(pane);
    }

    internal void AddPlaying(Transition transition)
    {
        if (!playing.Contains(transition)) playing.Add(transition);
    }

    /// <summary>For a toolkit without a screen manager.</summary>
    private sealed class SimpleViews : IViewManager
    {
        public T OpenView<T>(object? customData) where T : UiComponent
        {
            var view = UiFactory.Current.Create<T>(UiFactory.UrlOf(typeof(T)));
            view.onOpened(customData);
            UiRoot.Ins.AddChild(view);
            view.MakeFullScreen();
            return view;
        }

        public void CloseView(UiComponent view)
        {
            view.onClosed();
            view.Dispose();
        }
    }
}
