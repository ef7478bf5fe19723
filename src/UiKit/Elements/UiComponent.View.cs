namespace Toybox.UiKit;

// The life of a view, which is a screen or dialog. The toolkit builds it, the screen manager opens and closes it.
public partial class UiComponent
{
    // Answers by type, because finding them is slow: whether it has its own OnUpdate, and whether it can only be opened with data.
    private static readonly System.Collections.Concurrent.ConcurrentDictionary<Type, bool> HasOnUpdate = new(), NeedsData = new();

    /// <summary>The result that the view passes to its opener when it closes.</summary>
    public object? deadMsg;

    /// <summary>The screen manager keeps the view after closing, for the next opening.</summary>
    public bool needCache;

    /// <summary>While this view is shown, only the backdrops of the views below it are drawn.</summary>
    public bool HidesViewsBelow;

    /// <summary>While this view isn't touchable, the elements below it don't get its touches either.</summary>
    public bool BlocksTouchesBelow;

    /// <summary>The touches for <see cref="BlocksTouchesBelow"/> go to this element. It isn't on the stage, so nothing happens.</summary>
    private UiComponent? touchBlocker;

    /// <summary>When it last entered the stage, in seconds of unscaled time.</summary>
    internal double EnteredStageAt;

    /// <summary>The name of the component's layout; empty for a component that was created without one.</summary>
    public string LayoutName { get; internal set; } = "";
    /// <summary>Its address, like kit://Main/ShopUI.</summary>
    public string Address { get; internal set; } = "";

    /// <summary>Sets the members m_... to the elements of the layout. The generated classes do this.</summary>
    protected virtual void BindMembers() { }

    /// <summary>Called once, when the component is completely built and its members are bound.</summary>
    public virtual void onStart() { }

    /// <summary>
    /// Called on every opening without data, before the view is on the screen. A view that needs data has a method of this
    /// name with its own parameters, which the opener calls in its place.
    /// </summary>
    public virtual void onOpened() { }

    /// <summary>Calls the given function, which passes the view its data, or the <see cref="onOpened"/> without data.</summary>
    /// <exception cref="InvalidOperationException">The view needs data.</exception>
    public static void RunOpening<T>(T view, Action<T>? open) where T : UiComponent
    {
        // If the view is already open, it may show something different now.
        view.MarkAsNew();
        if (open != null) open(view);
        else if (NeedsData.GetOrAdd(view.GetType(), HasOnlyOpeningsWithData))
            throw new InvalidOperationException($"{view.GetType().Name} was opened without its data.");
        else view.onOpened();
    }

    private static bool HasOnlyOpeningsWithData(Type type) =>
        type.GetMethods().Any(static method => method.Name == nameof(onOpened) && method.GetParameters().Length > 0)
        && type.GetMethod(nameof(onOpened), Type.EmptyTypes)!.DeclaringType == typeof(UiComponent);

    /// <summary>Called when the view closes, before it leaves the stage.</summary>
    public virtual void onClosed() { }

    /// <summary>Closes the view. A view that closes itself must call this.</summary>
    public void close() => UiStage.Current.Views.CloseView(this);

    /// <summary>Called once per frame while the component is on the stage, seen or not.</summary>
    public virtual void OnUpdate() { }

    /// <summary>The element with this name in the layout, at any depth.</summary>
    /// <exception cref="InvalidOperationException">The element is missing or has a different type.</exception>
    protected T GetElement<T>(string name) where T : UiObject
    {
        // BindAll is generated for each package. Without it, the elements get the toolkit's own classes.
        var element = elements?.GetValueOrDefault(name) ?? throw new InvalidOperationException($"{LayoutName} has no element \"{name}\".");
        return element as T ?? throw new InvalidOperationException(
            $"{LayoutName}.m_{name} is a {element.GetType().Name}, not a {typeof(T).Name}. Was BindAll called?");
    }

    /// <summary>An element of the layout by its name, or any child of that name.</summary>
    public UiObject? FindElement(string name) => elements?.GetValueOrDefault(name) ?? FindChild(name);
    internal IEnumerable<string> ElementNames => (elements?.Keys ?? Enumerable.Empty<string>()).Select(static name => "m_" + name);

    internal void FinishBuilding(Dictionary<string, UiObject> elementsByName)
    {
        elements = elementsByName;
        FinishInline();
        BindMembers();
        ApplyPages(changed: null);
    }

    /// <summary>The same for a component that is defined inside another layout.</summary>
    internal void FinishInline()
    {
        if (Frame is { } frame) FrameChanged(frame);
        PartsReady();
    }

    /// <summary>Called when all parts of the component exist; buttons and sliders, for example, then set up their state.</summary>
    internal virtual void PartsReady() { }

    protected override void OnEnterStage(UiStage stage)
    {
        EnteredStageAt = GameClock.Current.UnscaledTime;
        if (NeedsUpdates) stage.AddUpdated(this);
        background?.SetStage(stage);
        // No foreach, because a handler may add children.
        for (int i = 0; i < children.Count; i++) children[i].SetStage(stage);
        foreach (var transition in transitions) transition.OwnerEnteredStage();
    }

    protected override void OnLeaveStage(UiStage stage)
    {
        if (NeedsUpdates) stage.RemoveUpdated(this);
        background?.SetStage(null);
        foreach (var child in children.ToArray()) child.SetStage(null);
        foreach (var transition in transitions) transition.OwnerLeftStage();
    }

    private bool NeedsUpdates =>
        HasOnUpdate.GetOrAdd(GetType(), static type => type.GetMethod(nameof(OnUpdate), Type.EmptyTypes)!.DeclaringType != typeof(UiComponent));
}

/// <summary>Opens and closes views. The game sets its screen manager here.</summary>
public interface IViewManager
{
    T OpenView<T>(Action<T>? open = null) where T : UiComponent;
    void CloseView(UiComponent view);
}
