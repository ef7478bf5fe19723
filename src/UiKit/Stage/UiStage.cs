namespace Toybox.UiKit;

/// <summary>The 2D interface of one game: processes input, runs animations and draws. It also works without a window.</summary>
public sealed partial class UiStage : IFrameSystem
{
    private readonly GameClock clock = GameClock.Current;
    private readonly List<UiComponent> updated = [];
    private readonly List<ScrollPane> moving = [];
    private readonly List<Transition> playing = [];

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

    /// <summary>Plays a sound of the interface; nothing = that of a usual tap.</summary>
    public event Action<string?>? Sounds;

    public void PlaySound(string? name) => Sounds?.Invoke(name);

    private void FitScreen() => Root.SetSize(GameScreen.Current.Width, GameScreen.Current.Height);

    // ---- one frame ----

    public void Step(GameClock clock)
    {
        foreach (var component in updated.ToArray())
            if (component.IsOnStage)
                try
                {
                    component.OnUpdate();
                }
                catch (Exception e)
                {
                    Log.Error(e, "OnUpdate of " + component.Path);
                }
        for (int i = moving.Count - 1; i >= 0; i--)
            if (!moving[i].Step(clock.UnscaledFrameSeconds)) moving.RemoveAt(i);
        foreach (var transition in playing.ToArray())
            if (!transition.Step(transition.UsesGameTime ? clock.FrameSeconds : clock.UnscaledFrameSeconds)) playing.Remove(transition);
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
