using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>Fills one row of a list.</summary>
public delegate void RowFiller(int index, UiObject item);

public enum ListFlow { Column, Row, Grid, Pages }

/// <summary>
/// A list of similar rows, or of any elements from the layout. Setting <see cref="numItems"/> fills all rows immediately, even if the
/// number stays the same. A virtual list only creates the visible rows.
/// </summary>
public sealed partial class UiList : UiComponent
{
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
    /// <summary>The component of a row, by name or address.</summary>
    public string RowLayout { get; set; } = "";
    /// <summary>Another component for some rows.</summary>
    public Func<int, string>? ChooseRowLayout { get; set; }

    /// <summary>A row was tapped; the event's data is the row. The selection has changed before.</summary>
    public UiEvent RowTapped { get; }
    public UiEvent RowRightTapped { get; }

    public ListFlow Flow { get => _flow; set { _flow = value; Renew(); } }
    public float ColumnGap { get => _gap.X; set { _gap.X = value; Renew(); } }
    public float RowGap { get => _gap.Y; set { _gap.Y = value; Renew(); } }
    /// <summary>Columns of a grid or page; 0 = as many as fit.</summary>
    public int ColumnCount { get => _columns; set { _columns = value; Renew(); } }
    /// <summary>Rows of a page; 0 = as many as fit.</summary>
    public int RowCount { get => _rows; set { _rows = value; Renew(); } }
    /// <summary>The alignment of the rows when there is more space than they need: 0 = left, .5 = middle, 1 = right.</summary>
    public float Align { get => alignX; set { alignX = value; Renew(); } }
    public float VerticalAlign { get => alignY; set { alignY = value; Renew(); } }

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
        EnteredStageAt = GameClock.Current.UnscaledTime;
        Invalidate();
    }

    /// <summary>Assigning fills all rows before it returns.</summary>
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
                RenderVirtual(true);
                return;
            }
            while (ChildCount > value) RemoveRowAt(ChildCount - 1);
            for (int i = 0; i < value; i++)
            {
                if (i < ChildCount && ChooseRowLayout != null && AddressOf(ChildAt(i)) != AddressOfRow(ChooseRowLayout(i))) RemoveRowAt(i);
                else if (i < ChildCount) continue;
                InsertRow(i, ChooseRowLayout?.Invoke(i));
            }
            KeepSelectionWithin(value);
            for (int i = 0; i < value && i < ChildCount; i++) Render(i, ChildAt(i));
            Arrange();
        }
    }

    /// <summary>Shows one row for each item.</summary>
    public void Show<TRow, T>(IReadOnlyList<T> things, Action<TRow, T> fill) where TRow : UiObject
    {
        FillRow = (index, item) => fill((TRow)item, things[index]);
        numItems = things.Count;
    }

    private void Render(int index, UiObject item)
    {
        if (item is UiButton button && SelectionMode != SelectionMode.None) button.selected = IsSelected(index);
        if (FillRow == null) return;
        try
        {
            FillRow(index, item);
        }
        catch (Exception e)
        {
            // An exception in one row must not leave the list empty.
            Log.Error(e, $"row {index} of {Path}");
        }
    }

    // ---- rows by hand ----

    public UiObject TakeRow(string? layout = null)
    {
        string address = AddressOfRow(layout);
        return rowPool.TryGetValue(address, out var spares) && spares.TryPop(out var item) ? item : UiFactory.Current.Create(address);
    }

    public void RecycleRow(UiObject item)
    {
        string address = AddressOf(item);
        if (address.Length == 0)
        {
            item.Dispose();
            return;
        }
        if (!rowPool.TryGetValue(address, out var spares)) rowPool[address] = spares = new();
        spares.Push(item);
    }

    public UiObject AddRow(string? layout = null) => AddChild(TakeRow(layout));
    public UiObject InsertRow(int index, string? layout = null) => InsertChild(TakeRow(layout), index);
    public void RemoveRowAt(int index) => RecycleRow(RemoveChildAt(index));
    public void RemoveRow(UiObject child) => RecycleRow(RemoveChild(child));

    public void RemoveAllRows()
    {
        while (ChildCount > 0) RemoveRowAt(ChildCount - 1);
    }

    private static string AddressOf(UiObject item) => item is UiComponent component ? component.Address : "";

    private string AddressOfRow(string? layout)
    {
        if (string.IsNullOrEmpty(layout)) layout = RowLayout;
        return layout.Length == 0
            ? throw new InvalidOperationException($"{Path} doesn't know which component its rows are.")
            : UiFactory.AddressOf(layout, Package);
    }

    // ---- places ----

    private void Renew()
    {
        NeedsArrange = !IsVirtual;
        if (IsVirtual) RenderVirtual(false);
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
        Renew();
    }

    internal override void Arrange()
    {
        if (isArranging || IsVirtual) return;
        isArranging = true;
        NeedsArrange = false;
        var shown = _children.Where(static child => child.IsShown).ToList();
        places = ListPlaces.Of(this, shown.ConvertAll(static child => child.Size));
        for (int i = 0; i < shown.Count; i++) shown[i].SetPosition(places.Boxes[i].Left, places.Boxes[i].Top);
        scrollPane!.SetContent(places.Size.X, places.Size.Y);
        isArranging = false;
    }

    /// <summary>Makes the list as large as its rows, or as the first ones.</summary>
    public void FitToRows(int count = int.MaxValue)
    {
        if (NeedsArrange) Arrange();
        var pane = scrollPane!;
        bool isSideways = _flow is ListFlow.Row or ListFlow.Pages;
        float length = isSideways ? pane.ContentWidth : pane.ContentHeight;
        if (count < places.Boxes.Length) length = count <= 0 ? 0 : isSideways ? places.Boxes[count - 1].Right : places.Boxes[count - 1].Bottom;
        if (isSideways) width = length + pane.Padding.Left + pane.Padding.Right;
        else height = length + pane.Padding.Top + pane.Padding.Bottom;
    }

    public void ScrollToItem(int index, bool animated = false, bool first = false)
    {
        if (NeedsArrange) Arrange();
        if (index >= 0 && index < places.Boxes.Length) scrollPane!.ScrollIntoView(places.Boxes[index], animated, first);
    }

    public override void Dispose()
    {
        if (IsDisposed) return;
        base.Dispose();
        foreach (var item in rowPool.Values.SelectMany(static spares => spares)) item.Dispose();
        rowPool.Clear();
    }
}
