namespace Toybox.Client;

/// <summary>
/// Opens and closes screens, dialogs and tips. Every view class has at most one instance.
/// It is stored here while it is open, and also after closing if its <c>needCache</c> is true ("kept").
/// </summary>
public sealed partial class UIMgr : IViewManager
{
    /// <summary>Open and kept views by the full name of their class.</summary>
    public readonly Dictionary<string, UiComponent> UIPool = [];

    /// <summary>The close callback from the latest opening of each view.</summary>
    public readonly Dictionary<string, Action<object?>?> UICloseEvent = [];

    private readonly HashSet<UiComponent> closing = [];
    /// <summary>Views that were built, but not opened yet, by the full name of their class.</summary>
    private readonly Dictionary<string, UiComponent> prebuilt = [];

    public UIMgr()
    {
        UiStage.Current.Views = this;
        UiStage.Current.TappedTooSoon += static () => Main.MessageUI.Ins.AddMessage("点得太快，停一下再点");
    }

    public static UIMgr Ins => GameContext.Current.Get<UIMgr>();

    /// <summary>Opens a view above all others.</summary>
    /// <param name="open">Passes the data to the view: <c>view => view.onOpened(hero, 2)</c>.</param>
    /// <param name="zOrder">How many views stay above this one, counting those that are always on top.</param>
    /// <param name="closeEvent">Called after the view has closed, with the message that it leaves in <c>deadMsg</c>.</param>
    public T OpenView<T>(Action<T>? open = null, int zOrder = 0, Action<object?>? closeEvent = null, bool isFullScreen = true, bool isCenter = false)
        where T : UiComponent => OpenView<T, T>(open, zOrder, closeEvent, isFullScreen, isCenter);

    /// <summary>
    /// Opens a view of the class T2 with the layout of its base class T. A view that is already
    /// open is opened again and moved to the top; its previous close callback is dropped.
    /// </summary>
    public T2 OpenView<T, T2>(Action<T2>? open = null, int zOrder = 0, Action<object?>? closeEvent = null,
        bool isFullScreen = true, bool isCenter = false)
        where T : UiComponent where T2 : UiComponent =>
        Open(KeyOf(typeof(T2)), Build<T, T2>, open, zOrder, closeEvent, isFullScreen, isCenter);

    /// <summary>Builds a large view for its next opening only, while the player has to wait anyway.</summary>
    public void Prebuild<T>() where T : UiComponent
    {
        var view = Build<T, T>();
        prebuilt[KeyOf(typeof(T))] = view;
        UiStage.Current.PreloadPictures(view);
    }

    private T Open<T>(string key, Func<T> build, Action<T>? open, int zOrder, Action<object?>? closeEvent, bool isFullScreen,
        bool isCenter) where T : UiComponent
    {
        bool isNew = !UIPool.TryGetValue(key, out var pooled);
        if (isNew) pooled = prebuilt.Remove(key, out var built) ? built : build();
        var view = (T)pooled!;
        UIPool[key] = view;
        // onOpened subscribes again.
        if (!isNew) view.Subscriptions.EndAll();
        UICloseEvent[key] = closeEvent;
        try
        {
            UiComponent.RunOpening(view, open);
        }
        catch when (isNew)
        {
            // Only a new view is removed: one that was already open or kept stays.
            UIPool.Remove(key);
            view.Dispose();
            throw;
        }
        // A view may close itself while it is opened. A kept view must not: it isn't disposed, so it would be shown anyway.
        if (view.IsDisposed) return view;
        var root = UiRoot.Ins;
        root.InsertChild(view, Math.Max(0, root.ChildCount - zOrder));
        if (isCenter) view.Center();
        else if (isFullScreen) view.CoverCanvas();
        CostlyDialogs.MoveFromLastTap(view);
        // A kept view appears at once.
        if (isNew) DialogMotions.EnterScreen(view);
        return view;
    }

    T IViewManager.OpenView<T>(Action<T>? open) => OpenView(open);

    /// <summary>Closes a view, calls its close callback, and notifies the other screens.</summary>
    public void CloseView(UiComponent ui)
    {
        if (Close(ui)) EventMgr.Ins.Send(E_UIEvent.CloseView);
    }

    /// <summary>Closes the view of this class, if there is one. Other screens are not told.</summary>
    public void CloseView<T>() where T : UiComponent
    {
        if (UIPool.TryGetValue(KeyOf(typeof(T)), out var view)) Close(view);
    }

    /// <summary>Builds a view that is kept after closing. Its first opening then causes no slow frame.</summary>
    public void Preload<T>() where T : UiComponent
    {
        if (getView<T>() == null) UIPool[KeyOf(typeof(T))] = Build<T, T>();
    }

    /// <summary>Closes all views and windows, including the hub.</summary>
    public void CloseAllView()
    {
        ViewWindowExt.HideWindows();
        foreach (var view in UIPool.Values.ToArray()) view.close();
    }

    /// <summary>The view of this class, open or kept; this never opens anything.</summary>
    public T? getView<T>() where T : UiComponent => UIPool.GetValueOrDefault(KeyOf(typeof(T))) as T;

    public bool isOpen<T>() where T : UiComponent => getView<T>() is { Parent: not null, visible: true };

    /// <summary>The open views above the one that contains an element.</summary>
    public IEnumerable<UiObject> ViewsOver(UiObject element)
    {
        var root = UiRoot.Ins;
        while (element.Parent is { } parent && parent != root) element = parent;
        return root._children.Skip(root.IndexOfChild(element) + 1)
            .Where(view => view is UiWindow || view is UiComponent { visible: true } component && UIPool.ContainsValue(component));
    }

    /// <summary>
    /// Returns false for a view that is disposed or already closing. For a kept view that is
    /// closed, onClosed and the close callback run again, so they must allow that.
    /// </summary>
    private bool Close(UiComponent ui)
    {
        if (ui.IsDisposed || !closing.Add(ui)) return false;
        try
        {
            // A view that isn't managed here has no key and no close callback.
            string? managedKey = UIPool.FirstOrDefault(entry => entry.Value == ui).Key;
            string key = managedKey ?? KeyOf(ui.GetType());
            var closeEvent = managedKey != null ? UICloseEvent.GetValueOrDefault(key) : null;
            UiStage.Current.AnimateLeaving(ui, dialogBgs.GetValueOrDefault(ui));
            Guard.Run("onClosed of " + key, ui.onClosed);
            ui.Subscriptions.EndAll();
            ui.RemoveFromParent();
            if (closeEvent != null) Guard.Run("opener of " + key, closeEvent, ui.deadMsg);
            // The close callback may have opened this same view again.
            if (ui.needCache || ui.Parent != null) return true;
            if (UIPool.GetValueOrDefault(key) == ui) UIPool.Remove(key);
            ui.Dispose();
            return true;
        }
        finally
        {
            closing.Remove(ui);
        }
    }

    private static T2 Build<T, T2>() where T : UiComponent where T2 : UiComponent
    {
        string url = UiFactory.AddressOfClass(typeof(T));
        if (url.Length > 0) return typeof(T) == typeof(T2) ? UiFactory.Current.Create<T2>(url) : UiFactory.Current.CreateAs<T2>(url);
        // A class without a layout creates itself.
        var create = typeof(T).GetMethod("CreateInstance", Type.EmptyTypes)
            ?? throw new InvalidOperationException($"{typeof(T)} has neither an address nor CreateInstance.");
        return (T2)create.Invoke(obj: null, parameters: null)!;
    }

    private static string KeyOf(Type view) => view.FullName!;
}
