using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>Fills the row that shows the item with this index.</summary>
public delegate void RowFiller(int index, UiObject row);

public enum ListFlow
{
    Column, Row, Grid,
    /// <summary>Grids side by side, each as wide as the view.</summary>
    Pages,
}

/// <summary>
/// Shows items, each in one row. A "row" is the element of one item, also in a grid. Setting <see cref="numItems"/> fills all rows
/// immediately, even if the number stays the same. A virtual list only creates the visible rows.
/// </summary>
public sealed partial class UiList : UiComponent
{
    /// <summary>Rows that aren't used at the moment, by the address of their component.</summary>
    private readonly Dictionary<string, Stack<UiObject>> rowPool = [];
    private ListFlow _flow;
    private Vector2 _gap;
    private int _columns, _rows, _numItems;
    private float alignX, alignY;
    private bool isArranging;
    private UiAnimation? _entrance;

    public UiList()
    {
        RowTapped = new(this);
        RowRightTapped = new(this);
        MakeScrollable(ScrollDirection.Vertical);
    }

    /// <summary>Called for each row; several can be added with +=.</summary>
    public RowFiller? FillRow { get; set; }
    /// <summary>The name or address of the component that is used for the rows.</summary>
    public string RowLayout { get; set; } = "";
    /// <summary>Chooses another component for some items, by their index. An empty text stands for <see cref="RowLayout"/>.</summary>
    public Func<int, string>? ChooseRowLayout { get; set; }

    /// <summary>Raised after a tap has selected a row; the event's data is the row.</summary>
    public UiEvent RowTapped { get; }
    public UiEvent RowRightTapped { get; }

    public ListFlow Flow { get => _flow; set { _flow = value; PlaceAgain(); } }
    public float ColumnGap { get => _gap.X; set { _gap.X = value; PlaceAgain(); } }
    public float RowGap { get => _gap.Y; set { _gap.Y = value; PlaceAgain(); } }
    /// <summary>Columns of a grid or page; 0 = as many as fit.</summary>
    public int ColumnCount { get => _columns; set { _columns = value; PlaceAgain(); } }
    /// <summary>Lines of a page (0 = as many as fit), or of a list that scrolls sideways (0 = one).</summary>
    public int RowCount { get => _rows; set { _rows = value; PlaceAgain(); } }
    /// <summary>The alignment of the rows when there is more space than they need: 0 = left, .5 = middle, 1 = right.</summary>
    public float Align { get => alignX; set { alignX = value; PlaceAgain(); } }
    public float VerticalAlign { get => alignY; set { alignY = value; PlaceAgain(); } }

    /// <summary>
    /// The animation with which the rows appear one after another, when the list is shown or gets its first rows. By default, the rows of a
    /// vertical list rise.
    /// </summary>
    public UiAnimation Entrance
    {
        get => _entrance ?? (scrollPane!.Direction == ScrollDirection.Vertical ? UiAnimation.Row : UiAnimation.None);
        set => _entrance = value;
    }

    /// <summary>Plays the entrance animation again, for example when the list shows other content.</summary>
    public void PlayEntrance()
    {
        // While drawing, the stage calculates the animation of each row from this time.
        EnteredStageAt = GameClock.Current.UnscaledTime;
        Invalidate();
    }

    /// <summary>The number of items. Setting it fills all rows before it returns.</summary>
    public int numItems
    {
        get => IsVirtual ? _numItems : ChildCount;
        set
        {
            value = Math.Max(0, value);
            if (numItems == 0 && value > 0 && IsOnStage) PlayEntrance();
            if (IsVirtual)
            {
                _numItems = value;
                KeepSelectionWithin(value);
                RenderVirtual(refillsRows: true);
                return;
            }
            while (ChildCount > value) RemoveRowAt(ChildCount - 1);
            for (int i = 0; i < value; i++)
            {
                if (i < ChildCount)
                {
                    bool hasRightLayout = ChooseRowLayout == null || AddressOf(ChildAt(i)) == AddressOfRow(ChooseRowLayout(i));
                    if (hasRightLayout) continue;
                    RemoveRowAt(i);
                }
                InsertRow(i, ChooseRowLayout?.Invoke(i));
            }
            KeepSelectionWithin(value);
            // FillRow may remove rows, so the count is compared each time.
            for (int i = 0; i < value && i < ChildCount; i++) Render(i, ChildAt(i));
            Arrange();
        }
    }

    /// <summary>Shows these items, and calls the given function to fill the row of each.</summary>
    public void Show<TRow, T>(IReadOnlyList<T> items, Action<TRow, T> fill) where TRow : UiObject
    {
        FillRow = (index, row) => fill((TRow)row, items[index]);
        numItems = items.Count;
    }

    private void Render(int index, UiObject row)
    {
        if (row is UiButton button && SelectionMode != SelectionMode.None) button.selected = IsSelected(index);
        if (FillRow == null) return;
        try
        {
            FillRow(index, row);
        }
        catch (Exception e)
        {
            // An exception in one row must not leave the list empty.
            Log.Error(e, $"row {index} of {Path}");
        }
    }

    // ---- adding and removing single rows ----

    /// <summary>Returns a row that isn't in the list yet: an unused one, or a new one.</summary>
    public UiObject TakeRow(string? layout = null)
    {
        string address = AddressOfRow(layout);
        return rowPool.TryGetValue(address, out var unused) && unused.TryPop(out var row) ? row : UiFactory.Current.Create(address);
    }

    /// <summary>Keeps a removed row for later use.</summary>
    public void RecycleRow(UiObject row)
    {
        string address = AddressOf(row);
        if (address.Length == 0)
        {
            // Without an address, the row was created by code, so the list wouldn't know when to use it again.
            row.Dispose();
            return;
        }
        if (!rowPool.TryGetValue(address, out var unused)) rowPool[address] = unused = new();
        unused.Push(row);
    }

    public UiObject AddRow(string? layout = null) => AddChild(TakeRow(layout));
    public UiObject InsertRow(int index, string? layout = null) => InsertChild(TakeRow(layout), index);
    public void RemoveRowAt(int index) => RecycleRow(RemoveChildAt(index));
    public void RemoveRow(UiObject child) => RecycleRow(RemoveChild(child));

    public void RemoveAllRows()
    {
        while (ChildCount > 0) RemoveRowAt(ChildCount - 1);
    }

    private static string AddressOf(UiObject row) => row is UiComponent component ? component.Address : "";

    private string AddressOfRow(string? layout)
    {
        if (string.IsNullOrEmpty(layout)) layout = RowLayout;
        return layout.Length == 0
            ? throw new InvalidOperationException($"{Path} needs a RowLayout, which says what component its rows are.")
            : UiFactory.AddressOf(layout, Package);
    }

    // ---- positions of the rows: a virtual list sets them when it renders its rows, any other list when they are needed ----

    private void PlaceAgain()
    {
        NeedsArrange = !IsVirtual;
        if (IsVirtual) RenderVirtual(refillsRows: false);
        Invalidate();
    }

    protected override void ChildrenChanged()
    {
        NeedsArrange = !IsVirtual;
        base.ChildrenChanged();
    }

    internal override void ChildResized()
    {
        NeedsArrange = !IsVirtual && !isArranging;
        base.ChildResized();
    }

    protected override void SizeChanged(float dw, float dh)
    {
        base.SizeChanged(dw, dh);
        PlaceAgain();
    }

    internal override void Arrange()
    {
        if (isArranging || IsVirtual) return;
        isArranging = true;
        NeedsArrange = false;
        var shown = _children.Where(static child => child.IsShown).ToList();
        places = ListPlaces.Of(this, shown.ConvertAll(static child => child.Size));
        for (int i = 0; i < shown.Count; i++) shown[i].SetPosition(places.Boxes[i].Left, places.Boxes[i].Top);
        scrollPane!.SetContentSize(places.Size.X, places.Size.Y);
        isArranging = false;
    }

    /// <summary>Makes the list as large as all of its rows, or as the first ones, up to this number.</summary>
    public void FitToRows(int maxRows = int.MaxValue)
    {
        if (NeedsArrange) Arrange();
        var pane = scrollPane!;
        var end = new Vector2(pane.ContentWidth, pane.ContentHeight);
        if (maxRows <= 0) end = Vector2.Zero;
        else if (maxRows < places.Boxes.Length) end = new(places.Boxes[maxRows - 1].Right, places.Boxes[maxRows - 1].Bottom);
        bool isSideways = _flow is ListFlow.Row or ListFlow.Pages;
        if (isSideways) width = end.X + pane.Padding.Left + pane.Padding.Right;
        else height = end.Y + pane.Padding.Top + pane.Padding.Bottom;
    }

    /// <summary>Scrolls until an item is visible or, with "first", until it is at the start of the view.</summary>
    public void ScrollToItem(int index, bool animated = false, bool first = false)
    {
        if (NeedsArrange) Arrange();
        if (index >= 0 && index < places.Boxes.Length) scrollPane!.ScrollIntoView(places.Boxes[index], animated, first);
    }

    public override void Dispose()
    {
        if (IsDisposed) return;
        base.Dispose();
        foreach (var row in rowPool.Values.SelectMany(static unused => unused)) row.Dispose();
        rowPool.Clear();
    }
}
