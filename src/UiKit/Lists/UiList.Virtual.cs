using SkiaSharp;

namespace Toybox.UiKit;

// A virtual list only has rows for the visible items. For all others it remembers or estimates the size that their rows would have.
public sealed partial class UiList
{
    // A row that differs from its estimated size moves the others, which may make more rows visible. So it repeats, at most this often.
    private const int MaxRounds = 8;

    /// <summary>By the index of the item that they show.</summary>
    private readonly SortedDictionary<int, UiObject> visibleRows = [];
    /// <summary>By the index of the item.</summary>
    private readonly List<Vector2> sizes = [];
    private ListPlaces places = ListPlaces.None;
    private bool isRendering;

    public bool IsVirtual { get; private set; }

    /// <summary>From now on, only the visible rows exist. Calling it again changes nothing.</summary>
    public void MakeVirtual()
    {
        if (IsVirtual) return;
        _numItems = ChildCount;
        RemoveAllRows();
        IsVirtual = true;
        NeedsArrange = false;
        if (_numItems > 0) RenderVirtual(refillsRows: true);
    }

    /// <summary>Fills all visible rows again.</summary>
    public void RefreshRows()
    {
        if (IsVirtual) RenderVirtual(refillsRows: true);
        // Assigning the number fills all rows.
        else numItems = numItems;
    }

    /// <summary>The index of the item that a child shows.</summary>
    public int ItemIndexOfChild(int childIndex)
    {
        if (!IsVirtual || childIndex < 0) return childIndex;
        var child = ChildAt(childIndex);
        foreach (var (index, row) in visibleRows)
            if (row == child) return index;
        return -1;
    }

    /// <summary>The index of the child that shows an item; -1 if it isn't visible.</summary>
    public int ChildIndexOfItem(int itemIndex)
    {
        if (!IsVirtual) return itemIndex < ChildCount ? itemIndex : -1;
        return visibleRows.TryGetValue(itemIndex, out var row) ? IndexOfChild(row) : -1;
    }

    /// <summary>The index of the item that a row shows, whether the list is virtual or not.</summary>
    public int IndexOf(UiObject row) => ItemIndexOfChild(IndexOfChild(row));

    internal override void Scrolled()
    {
        if (IsVirtual) RenderVirtual(refillsRows: false);
        if (pageController is { PageCount: > 0 })
            pageController.selectedIndex = Math.Clamp(scrollPane!.CurrentPage, 0, pageController.PageCount - 1);
    }

    /// <summary>Creates and removes rows, so that exactly the visible ones exist.</summary>
    /// <param name="refillsRows">Whether rows that already exist are filled again.</param>
    private void RenderVirtual(bool refillsRows)
    {
        // Placing and filling rows can scroll or resize the list, which calls this again.
        if (isRendering || IsDisposed) return;
        isRendering = true;
        try
        {
            if (refillsRows) EstimateSizes();
            PlaceRows();
            for (int round = 0; round < MaxRounds; round++)
            {
                bool hasNewSizes = RenderVisibleRows(refillsRows && round == 0);
                if (!hasNewSizes) break;
                PlaceRows();
            }
        }
        finally
        {
            isRendering = false;
        }
    }

    /// <summary>New items get the size of an empty row until they are shown for the first time.</summary>
    private void EstimateSizes()
    {
        if (sizes.Count > _numItems) sizes.RemoveRange(_numItems, sizes.Count - _numItems);
        if (sizes.Count == _numItems) return;
        var sample = TakeRow(ChooseRowLayout?.Invoke(sizes.Count));
        var size = sample.Size;
        RecycleRow(sample);
        while (sizes.Count < _numItems) sizes.Add(size);
    }

    private void PlaceRows()
    {
        places = ListPlaces.Of(this, sizes);
        scrollPane!.SetContentSize(places.Size.X, places.Size.Y);
        // Rows of items that no longer exist are removed later, by RenderVisibleRows.
        foreach (var (index, row) in visibleRows)
            if (index < places.Boxes.Length) row.SetPosition(places.Boxes[index].Left, places.Boxes[index].Top);
    }

    /// <summary>Returns true if the size of a row differs from the remembered one.</summary>
    private bool RenderVisibleRows(bool refillsRows)
    {
        var pane = scrollPane!;
        var view = SKRect.Create(pane.ScrollX, pane.ScrollY, pane.ViewWidth, pane.ViewHeight);
        var visibleItems = new HashSet<int>();
        for (int i = 0; i < places.Boxes.Length; i++)
            if (places.Boxes[i].IntersectsWith(view)) visibleItems.Add(i);
        foreach (int hiddenItem in visibleRows.Keys.Where(index => !visibleItems.Contains(index)).ToArray()) RemoveRowOfItem(hiddenItem);
        bool hasNewSizes = false;
        int childIndex = 0;
        for (int i = 0; i < places.Boxes.Length; i++)
        {
            if (!visibleItems.Contains(i)) continue;
            string address = AddressOfRow(ChooseRowLayout?.Invoke(i));
            if (visibleRows.TryGetValue(i, out var row) && AddressOf(row) != address) RemoveRowOfItem(i);
            bool isNew = !visibleRows.ContainsKey(i);
            if (isNew) row = visibleRows[i] = InsertRow(childIndex, address);
            childIndex++;
            if (!isNew && !refillsRows) continue;
            Render(i, row!);
            row!.SetPosition(places.Boxes[i].Left, places.Boxes[i].Top);
            var size = row.Size;
            if (size == sizes[i]) continue;
            if (places.Boxes[i].Top < pane.ScrollY && Flow == ListFlow.Column) pane.KeepVisibleRows(addedHeight: size.Y - sizes[i].Y);
            sizes[i] = size;
            hasNewSizes = true;
        }
        return hasNewSizes;
    }

    private void RemoveRowOfItem(int index)
    {
        visibleRows.Remove(index, out var row);
        RemoveRow(row!);
    }
}
