using SkiaSharp;
using Toybox.UiKit.Layout;

namespace Toybox.UiKit;

/// <summary>An element that contains others: every screen, dialog, widget and row.</summary>
public partial class UiComponent : UiObject, IStyled
{
    private readonly List<UiObject> children = [];
    private readonly List<Controller> controllers = [];
    private readonly List<Transition> transitions = [];
    /// <summary>The named elements of the layout, at any depth.</summary>
    private Dictionary<string, UiObject>? elements;
    /// <summary>How many children have a <see cref="UiObject.DrawOrder"/>. They are the last ones.</summary>
    private int orderedCount;
    private bool _clip;

    /// <summary>The children in drawing order.</summary>
    public IReadOnlyList<UiObject> _children => children;
    public int ChildCount => children.Count;

    /// <summary>Whether empty areas receive touches too. If false, touches there go to the elements behind.</summary>
    public bool opaque { get; set; } = true;

    /// <summary>Whether the parts of children outside the component are cut off.</summary>
    public bool ClipsContent { get => _clip; set { _clip = value; Invalidate(); } }

    public ScrollPane? scrollPane { get; private set; }

    /// <summary>A hole in the component: nothing is drawn inside this shape, and touches go through it.</summary>
    public UiGraph? Hole { get => _hole; set { _hole = value; Invalidate(); } }
    private UiGraph? _hole;

    // ---- children ----

    public UiObject AddChild(UiObject child) => InsertChild(child, children.Count);

    /// <summary>Adds or moves a child. The index only counts children without a draw order; children with one stay above them.</summary>
    public UiObject InsertChild(UiObject child, int index)
    {
        if (child.Parent == this)
        {
            if (child.DrawOrder == 0)
            {
                children.Remove(child);
                children.Insert(Math.Clamp(index, 0, children.Count - orderedCount), child);
                Invalidate();
            }
            return child;
        }
        for (UiObject? ancestor = this; ancestor != null; ancestor = ancestor.Parent)
            if (ancestor == child) throw new InvalidOperationException($"{child.Path} can't be put into itself.");
        child.RemoveFromParent();
        child.Parent = this;
        if (child.DrawOrder == 0) children.Insert(Math.Clamp(index, 0, children.Count - orderedCount), child);
        else InsertByDrawOrder(child);
        child.SetStage(Stage);
        Invalidate();
        ChildrenChanged();
        return child;
    }

    public UiObject RemoveChild(UiObject child, bool dispose = false)
    {
        if (child.Parent != this) return child;
        children.Remove(child);
        if (child.DrawOrder != 0) orderedCount--;
        child.Parent = null;
        Invalidate();
        child.SetStage(null);
        ChildrenChanged();
        if (dispose) child.Dispose();
        return child;
    }

    public UiObject RemoveChildAt(int index, bool dispose = false) => RemoveChild(children[index], dispose);

    /// <summary>Removes the children with these indexes; -1 = up to the last.</summary>
    public void RemoveAllChildren(int from = 0, int to = -1, bool dispose = false)
    {
        if (to < 0) to = children.Count - 1;
        foreach (var child in children.GetRange(from, to - from + 1)) RemoveChild(child, dispose);
    }

    public UiObject ChildAt(int index) => children[index];
    public UiObject? FindChild(string name) => children.Find(child => child.Name == name);
    /// <summary>-1 if it isn't a child.</summary>
    public int IndexOfChild(UiObject child) => child.Parent == this ? children.IndexOf(child) : -1;

    /// <summary>Called after a child's draw order has changed.</summary>
    internal void SortChild(UiObject child, int oldDrawOrder)
    {
        children.Remove(child);
        if (oldDrawOrder != 0) orderedCount--;
        if (child.DrawOrder == 0) children.Insert(children.Count - orderedCount, child);
        else InsertByDrawOrder(child);
        Invalidate();
    }

    private void InsertByDrawOrder(UiObject child)
    {
        int index = children.Count;
        while (index > children.Count - orderedCount && children[index - 1].DrawOrder > child.DrawOrder) index--;
        children.Insert(index, child);
        orderedCount++;
    }

    protected virtual void ChildrenChanged() => scrollPane?.ContentChanged();
    internal virtual void ChildResized() => scrollPane?.ContentChanged();

    /// <summary>True while a list still has to position its rows.</summary>
    internal bool NeedsArrange;
    internal virtual void Arrange() { }

    /// <summary>Called when the scroll pane has moved the content.</summary>
    internal virtual void Scrolled() { }

    /// <summary>The package in which the component looks for other components that are given by name, such as a list's rows.</summary>
    internal string Package
    {
        get
        {
            if (PackageOfLayout != null) return PackageOfLayout;
            return Address.Length > 0 ? Address["kit://".Length..Address.LastIndexOf('/')] : Parent?.Package ?? "Main";
        }
    }
    /// <summary>Only set if the component is defined inside another layout: the package of that layout.</summary>
    internal string? PackageOfLayout;

    // ---- controllers, transitions, elements of the layout ----

    public IReadOnlyList<Controller> Controllers => controllers;
    public IReadOnlyList<Transition> Transitions => transitions;

    public virtual Controller? FindController(string name) => controllers.Find(controller => controller.Name == name);
    public Transition? FindTransition(string name) => transitions.Find(transition => transition.Name == name);

    /// <summary>Sets the pages of this component's controllers, for example "state=red tab=bag".</summary>
    public void SetPages(string pages)
    {
        LastSetPages = pages;
        foreach (var part in LayoutValues.Conditions(pages) ?? [])
            if (FindController(part.Controller) is { } controller) controller.SelectedPage = part.Pages[0];
            else Log.Error($"{Path} has no controller \"{part.Controller}\".");
    }

    /// <summary>The text that was last passed to <see cref="SetPages"/>.</summary>
    internal string LastSetPages { get; private set; } = "";

    internal Controller Add(Controller controller)
    {
        controllers.Add(controller);
        return controller;
    }

    internal void Add(Transition transition) => transitions.Add(transition);

    /// <summary>Updates all elements after a controller's page has changed, or at the start, with null.</summary>
    internal void ApplyPages(Controller? changed)
    {
        foreach (var element in PagedElements) element.PageStates!.Apply(changed);
        PageApplied?.Invoke(changed);
    }

    /// <summary>The elements that this component's controllers show, hide or change, at any depth of the layout.</summary>
    internal readonly List<UiObject> PagedElements = [];

    /// <summary>Raised after a page change was applied to all elements; with null when the component was created.</summary>
    internal event Action<Controller?>? PageApplied;

    // ---- size, scrolling, touches ----

    /// <summary>How far scrolling has moved the children.</summary>
    internal SKPoint ContentOffset => scrollPane?.Offset ?? default;

    public ScrollPane MakeScrollable(ScrollDirection direction)
    {
        scrollPane ??= new(this);
        scrollPane.Direction = direction;
        ClipsContent = true;
        return scrollPane;
    }

    protected override void SizeChanged(float dw, float dh)
    {
        background?.SetSize(width, height);
        // The members of a group follow the group instead.
        for (int i = 0; i < children.Count; i++)
            if (children[i].Group == null) children[i].FollowParent(dw, dh);
        scrollPane?.SizeChanged();
        ArrangeCaption();
    }

    protected internal override UiObject? HitTest(SKPoint at)
    {
        bool inside = Contains(at);
        if (_clip && !inside) return null;
        if (_hole != null && _hole.Covers(at)) return null;
        var offset = ContentOffset;
        for (int i = children.Count - 1; i >= 0; i--)
            if (children[i] != _hole && Hit(children[i], at - offset) is { } hit) return hit;
        return inside && (opaque || Background != null || HasTouchHandler) ? this : null;
    }

    /// <summary>The innermost element of a child at a point of this component.</summary>
    private static UiObject? Hit(UiObject child, SKPoint at)
    {
        // A view that opens or closes ignores touches. They must not reach the views below it, so a stand-in takes them.
        if (child is UiComponent { BlocksTouchesBelow: true, touchable: false, IsShown: true } view)
            return view.touchBlocker ??= new() { Name = view.Path };
        if (!child.touchable || !child.IsShown || !child.LocalMatrix.TryInvert(out var toChild)) return null;
        return child.HitTest(toChild.MapPoint(at));
    }

    public override void Dispose()
    {
        if (IsDisposed) return;
        base.Dispose();
        foreach (var transition in transitions) transition.Stop(showsEnd: false);
        scrollPane?.Stop();
        scrollPane?.ForgetGroundPictures();
        // Each child removes itself from the list, and its handlers may remove others. So the next index may be beyond the end.
        for (int i = children.Count - 1; i >= 0; i = Math.Min(i, children.Count) - 1)
            Guard.Run("Dispose of " + children[i].GetType().Name, children[i].Dispose);
    }
}
