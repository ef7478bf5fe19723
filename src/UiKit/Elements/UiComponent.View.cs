namespace Toybox.UiKit;

// The life of a view. The toolkit builds it, the screen manager opens and closes it.
public partial class UiComponent
{
    private static readonly System.Collections.Concurrent.ConcurrentDictionary<Type, bool> Updating = new(), NeedsData = new();

    /// <summary>What the view hands to its opener when it closes.</summary>
    public object? deadMsg;

    /// <summary>The screen manager keeps the view after closing, for the next opening.</summary>
    public bool needCache;

    /// <summary>While this view is shown, nothing of the views below it is drawn but their backdrops.</summary>
    public bool HidesViewsBelow;

    /// <summary>While this view takes no touches, nothing below it gets them either.</summary>
    public bool BlocksTouchesBelow;

    /// <summary>What such touches hit. It is on no stage, so nobody hears of them.</summary>
    private UiComponent? shield;

    /// <summary>When it last came onto the stage, in unscaled time.</summary>
    internal double EnteredStageAt;

    /// <summary>The component's name in its package; empty for one made by code.</summary>
    public string LayoutName { get; internal set; } = "";
    /// <summary>Its address, like kit://Main/ShopUI.</summary>
    public string Address { get; internal set; } = "";

    /// <summary>Binds the members. Generated classes do this.</summary>
    protected virtual void BindMembers() { }

    /// <summary>Called once, when the component with everything in it is built and bound.</summary>
    public virtual void onStart() { }

    /// <summary>
    /// Called on every opening without data, before the view is on the screen. A view that needs data has a method of this
    /// name with its own parameters, which the opener calls in its place.
    /// </summary>
    public virtual void onOpened() { }

    /// <summary>Runs the opener's call, or the opening without data.</summary>
    /// <exception cref="InvalidOperationException">The view can't do without data.</exception>
    public static void RunOpening<T>(T view, Action<T>? open) where T : UiComponent
    {
        // It may be open already, and show something else now.
        view.MarkAsNew();
        if (open != null) open(view);
        else if (NeedsData.GetOrAdd(view.GetType(), HasOnlyOpeningsWithData))
            throw new InvalidOperationException($"{view.GetType().Name} was opened without its data.");
        else view.onOpened();
    }

    private static bool HasOnlyOpeningsWithData(Type type) =>
        type.GetMethods().Any(static method => method.Name == nameof(onOpened) && method.GetParameters().Length > 0)
        && type.GetMethod(nameof(onOpened), Type.EmptyTypes)!.DeclaringType == typeof(UiComponent);

    /// <summary>Called first of all when the view closes.</summary>
    public virtual void onClosed() { }

    /// <summary>The one way in which a view closes itself.</summary>
    public void close() => UiStage.Current.Views.CloseView(this);

    /// <summary>Called once per frame while the component is on the stage, seen or not.</summary>
    public virtual void OnUpdate() { }

    /// <summary>The element that the layout names so, wherever it stands in the file.</summary>
    /// <exception cref="InvalidOperationException">It is missing or of another kind.</exception>
    protected T GetElement<T>(string name) where T : UiObject => elements != null && elements.TryGetValue(name, out var found)
        ? found as T
            ?? throw new InvalidOperationException($"{LayoutName}.m_{name} is a {found.GetType().Name}, not a {typeof(T).Name}. Was BindAll called?")
        : throw new InvalidOperationException($"{LayoutName} has no element \"{name}\".");

    /// <summary>An element of the layout by its name, or any child of that name.</summary>
    public UiObject? FindElement(string name) => elements?.GetValueOrDefault(name) ?? FindChild(name);
    internal IEnumerable<string> ElementNames => (elements?.Keys ?? Enumerable.Empty<string>()).Select(static name => "m_" + name);

    internal void FinishBuilding(Dictionary<string, UiObject> named)
    {
        elements = named;
        FinishInline();
        BindMembers();
        ApplyPages(null);
    }

    /// <summary>The same for a component that another layout describes.</summary>
    internal void FinishInline()
    {
        if (Frame is { } around) FrameChanged(around);
        PartsReady();
    }

    /// <summary>What kinds like buttons and sliders do once their parts are there.</summary>
    internal virtual void PartsReady() { }

    protected override void OnEnterStage(UiStage stage)
    {
        EnteredStageAt = GameClock.Current.UnscaledTime;
        if (Updates) stage.AddUpdated(this);
        background?.SetStage(stage);
        // By index, because a handler may add more.
        for (int i = 0; i < children.Count; i++) children[i].SetStage(stage);
        foreach (var transition in transitions) transition.OnStage();
    }

    protected override void OnLeaveStage(UiStage stage)
    {
        if (Updates) stage.RemoveUpdated(this);
        background?.SetStage(null);
        foreach (var child in children.ToArray()) child.SetStage(null);
        foreach (var transition in transitions) transition.OffStage();
    }

    private bool Updates =>
        Updating.GetOrAdd(GetType(), static type => type.GetMethod(nameof(OnUpdate), Type.EmptyTypes)!.DeclaringType != typeof(UiComponent));
}

/// <summary>Who opens and closes views. The game sets its screen manager here.</summary>
public interface IViewManager
{
    T OpenView<T>(Action<T>? open = null) where T : UiComponent;
    void CloseView(UiComponent view);
}
