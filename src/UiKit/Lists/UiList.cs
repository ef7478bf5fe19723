using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>Fills one row of a list.</summary>
public delegate void ItemRenderer(int index, UiObject item);

public enum ListFlow { Column, Row, Grid, Pages }

/// <summary>
/// Many things of one kind, or whatever the layout puts into it. Setting <see cref="numItems"/> fills every row at once,
/// also when the number stays the same. A virtual list only makes the rows that can be seen.
/// </summary>
public sealed partial class UiList : UiComponent
{
    private readonly Dictionary<string, Stack<UiObject>> pool = [];
    private ListFlow _flow;
    private Vector2 _gap;
    private int _columns, _rows, _numItems;
    private float alignX, alignY;
    private bool isArranging;
    private Flourish? _entrance;

    public UiList()
    {
        onClickItem = new(this);
        onRightClickItem = new(this);
        MakeScrollable(ScrollWay.Vertical);
    }

    /// <summary>Called for each row; several can be added with +=.</summary>
    public ItemRenderer? itemRenderer { get; set; }
    /// <summary>The component of a row, by name or address.</summary>
    public string defaultItem { get; set; } = "";
    /// <summary>Another component for some rows.</summary>
    public Func<int, string>? itemProvider { get; set; }

    /// <summary>A row was tapped; the event's data is the row. The selection has changed before.</summary>
    public UiEvent onClickItem { get; }
    public UiEvent onRightClickItem { get; }

    public ListFlow flow { get => _flow; set { _flow = value; Renew(); } }
    public float columnGap { get => _gap.X; set { _gap.X = value; Renew(); } }
    public float lineGap { get => _gap.Y; set { _gap.Y = value; Renew(); } }
    /// <summary>Columns of a grid or page; 0 = as many as fit.</summary>
    public int columnCount { get => _columns; set { _columns = value; Renew(); } }
    /// <summary>Rows of a page; 0 = as many as fit.</summary>
    public int lineCount { get => _rows; set { _rows = value; Renew(); } }
    /// <summary>Where the rows stand in spare room: 0 = left, .5 = middle, 1 = right.</summary>
    public float align { get => alignX; set { alignX = value; Renew(); } }
    public float valign { get => alignY; set { alignY = value; Renew(); } }

    /// <summary>
    /// How the rows come in, one after the other, when the list appears or gets its first ones. Unless it is set, those of a
    /// list that scrolls down rise.
    /// </summary>
    public Flourish entrance
    {
        get => _entrance ?? (scrollPane!.way == ScrollWay.Vertical ? Flourish.Row : Flourish.None);
        set => _entrance = value;
    }

    /// <summary>Lets the rows come in again, as when the list shows something else.</summary>
    public void ShowEntrance()
    {
        enteredAt = GameClock.Current.UnscaledTime;
        Changed();
    }

    /// <summary>Assigning fills all rows before it returns.</summary>
    public int numItems
    {
        get => isVirtual ? _numItems : numChildren;
        set
        {
            value = Math.Max(0, value);
            if (numItems == 0 && value > 0 && onStage) ShowEntrance();
            if (isVirtual)
            {
                _numItems = value;
                KeepSelectionWithin(value);
                RenderVirtual(true);
                return;
            }
            while (numChildren > value) RemoveChildToPoolAt(numChildren - 1);
            for (int i = 0; i < value; i++)
            {
                if (i < numChildren && itemProvider != null && UrlOf(GetChildAt(i)) != Address(itemProvider(i))) RemoveChildToPoolAt(i);
                else if (i < numChildren) continue;
                AddItemFromPoolAt(i, itemProvider?.Invoke(i));
            }
            KeepSelectionWithin(value);
            for (int i = 0; i < value && i < numChildren; i++) Render(i, GetChildAt(i));
            Arrange();
        }
    }

    /// <summary>One row for each thing.</summary>
    public void Show<TRow, T>(IReadOnlyList<T> things, Action<TRow, T> fill) where TRow : UiObject
    {
        itemRenderer = (index, item) => fill((TRow)item, things[index]);
        numItems = things.Count;
    }

    private void Render(int index, UiObject item)
    {
        if (item is UiButton button && selectionMode != SelectionMode.None) button.selected = IsSelected(index);
        if (itemRenderer == null) return;
        try
        {
            itemRenderer(index, item);
        }
        catch (Exception e)
        {
            // One bad row must not empty the list.
            Log.Error(e, $"row {index} of {Path}");
        }
    }

    // ---- rows by hand ----

    public UiObject GetFromPool(string? url = null)
    {
        string address = Address(url);
        return pool.TryGetValue(address, out var waiting) && waiting.TryPop(out var item) ? item : UiFactory.Current.Create(address);
    }

    public void ReturnToPool(UiObject item)
    {
        string address = UrlOf(item);
        if (address.Length == 0)
        {
            item.Dispose();
            return;
        }
        if (!pool.TryGetValue(address, out var waiting)) pool[address] = waiting = new();
        waiting.Push(item);
    }

    public UiObject AddItemFromPool(string? url = null) => AddChild(GetFromPool(url));
    public UiObject AddItemFromPoolAt(int index, string? url = null) => AddChildAt(GetFromPool(url), index);
    public void RemoveChildToPoolAt(int index) => ReturnToPool(RemoveChildAt(index));
    public void RemoveChildToPool(UiObject child) => ReturnToPool(RemoveChild(child));

    public void RemoveChildrenToPool()
    {
        while (numChildren > 0) RemoveChildToPoolAt(numChildren - 1);
    }

    private static string UrlOf(UiObject item) => item is UiComponent component ? component.resourceURL : "";

    private string Address(string? url)
    {
        if (string.IsNullOrEmpty(url)) url = defaultItem;
        return url.Length == 0
            ? throw new InvalidOperationException($"{Path} doesn't know which component its rows are.")
            : UiFactory.AddressOf(url, Package);
    }

    // ---- places ----

    private void Renew()
    {
        needsArrange = !isVirtual;
        if (isVirtual) RenderVirtual(false);
        Changed();
    }

    protected override void ChildrenChanged()
    {
        needsArrange = !isVirtual;
        base.ChildrenChanged();
    }

    internal override void ChildResized()
    {
        needsArrange = !isVirtual && !isArranging;
        base.ChildResized();
    }

    protected override void SizeChanged(float dw, float dh)
    {
        base.SizeChanged(dw, dh);
        Renew();
    }

    internal override void Arrange()
    {
        if (isArranging || isVirtual) return;
        isArranging = true;
        needsArrange = false;
        var shown = _children.Where(static child => child.isShown).ToList();
        places = ListPlaces.Of(this, shown.ConvertAll(static child => child.size));
        for (int i = 0; i < shown.Count; i++) shown[i].SetXY(places.Boxes[i].Left, places.Boxes[i].Top);
        scrollPane!.SetContent(places.Size.X, places.Size.Y);
        isArranging = false;
    }

    /// <summary>Makes the list as large as its rows, or as the first ones.</summary>
    public void ResizeToFit(int count = int.MaxValue)
    {
        if (needsArrange) Arrange();
        var pane = scrollPane!;
        bool isSideways = _flow is ListFlow.Row or ListFlow.Pages;
        float length = isSideways ? pane.contentWidth : pane.contentHeight;
        if (count < places.Boxes.Length) length = count <= 0 ? 0 : isSideways ? places.Boxes[count - 1].Right : places.Boxes[count - 1].Bottom;
        if (isSideways) width = length + pane.pad.Left + pane.pad.Right;
        else height = length + pane.pad.Top + pane.pad.Bottom;
    }

    public void ScrollToView(int index, bool animated = false, bool first = false)
    {
        if (needsArrange) Arrange();
        if (index >= 0 && index < places.Boxes.Length) scrollPane!.ScrollToView(places.Boxes[index], animated, first);
    }

    public override void Dispose()
    {
        if (isDisposed) return;
        base.Dispose();
        foreach (var item in pool.Values.SelectMany(static waiting => waiting)) item.Dispose();
        pool.Clear();
    }
}
