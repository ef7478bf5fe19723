namespace Toybox.UiKit;

/// <summary>The 2D interface of one game: processes input, runs animations and draws. It also works without a window.</summary>
public sealed partial class UiStage : IFrameSystem
{
    private readonly GameClock clock = GameClock.Current;
    /// <summary>Components on the stage that have their own OnUpdate.</summary>
    private readonly List<UiComponent> updatedComponents = [];
    private readonly List<ScrollPane> glidingPanes = [];
    private readonly List<Transition> playingTransitions = [];

    public UiStage()
    {
        Root = new UiRoot();
        Root.SetStage(this);
        GameScreen.Current.Resized += FitScreen;
        FitScreen();
        Views = new SimpleViews();
        GameLoop.Current.Add(FramePhase.Ui, this);
    }

    internal double Now => clock.UnscaledTime;

    public static UiStage Current => GameContext.Current.Get<UiStage>();

    public UiRoot Root { get; }

    /// <summary>Opens and closes views. The game sets its screen manager here.</summary>
    public IViewManager Views { get; set; }

    /// <summary>Raised when a sound of the interface must be played, with its name; null = the usual sound of a tap.</summary>
    public event Action<string?>? Sounds;

    public void PlaySound(string? name) => Sounds?.Invoke(name);

    private void FitScreen() => Root.SetSize(GameScreen.Current.Width, GameScreen.Current.Height);

    // ---- one frame ----

    public void Step(GameClock clock)
    {
        foreach (var component in updatedComponents.ToArray())
        {
            // The OnUpdate of another component may have removed it.
            if (!component.IsOnStage) continue;
            try
            {
                component.OnUpdate();
            }
            catch (Exception e)
            {
                Log.Error(e, "OnUpdate of " + component.Path);
            }
        }
        for (int i = glidingPanes.Count - 1; i >= 0; i--)
        {
            bool isMoving = glidingPanes[i].Step(clock.UnscaledFrameSeconds);
            if (!isMoving) glidingPanes.RemoveAt(i);
        }
        foreach (var transition in playingTransitions.ToArray())
        {
            bool isPlaying = transition.Step(transition.UsesGameTime ? clock.FrameSeconds : clock.UnscaledFrameSeconds);
            if (!isPlaying) playingTransitions.Remove(transition);
        }
    }

    /// <summary>The next step is due at once while anything moves. Otherwise none is needed.</summary>
    public double DueIn(GameClock clock) =>
        updatedComponents.Count + glidingPanes.Count + playingTransitions.Count > 0 ? 0 : double.PositiveInfinity;

    internal void AddUpdated(UiComponent component) => updatedComponents.Add(component);
    internal void RemoveUpdated(UiComponent component) => updatedComponents.Remove(component);

    internal void AddMoving(ScrollPane pane)
    {
        if (!glidingPanes.Contains(pane)) glidingPanes.Add(pane);
    }

    internal void AddPlaying(Transition transition)
    {
        if (!playingTransitions.Contains(transition)) playingTransitions.Add(transition);
    }

    /// <summary>Used until the game sets its screen manager, and in tests of the toolkit.</summary>
    private sealed class SimpleViews : IViewManager
    {
        public T OpenView<T>(Action<T>? open) where T : UiComponent
        {
            var view = UiFactory.Current.Create<T>(UiFactory.AddressOfClass(typeof(T)));
            UiComponent.RunOpening(view, open);
            UiRoot.Ins.AddChild(view);
            view.CoverCanvas();
            return view;
        }

        public void CloseView(UiComponent view)
        {
            view.onClosed();
            view.Dispose();
        }
    }
}
