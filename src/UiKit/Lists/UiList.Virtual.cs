using SkiaSharp;

namespace Toybox.UiKit;

// A virtual list knows the size of every row, but only has those that can be seen.
public sealed partial class UiList
{
    private readonly SortedDictionary<int, UiObject> seen = [];
    private readonly List<Vector2> sizes = [];
    private ListPlaces places = ListPlaces.None;
    private bool isRendering;

    public bool IsVirtual { get; private set; }

    /// <summary>From now on only the rows that can be seen exist. Calling it again changes nothing.</summary>
    public void MakeVirtual()
    {
        if (IsVirtual) return;
        _numItems = ChildCount;
        RemoveAllRows();
        IsVirtual = true;
        NeedsArrange = false;
        if (_numItems > 0) RenderVirtual(true);
    }

    /// <summary>Fills all visible rows again.</summary>
    public void RefreshRows()
    {
        if (IsVirtual) RenderVirtual(true);
        else numItems = numItems;
    }

    /// <summary>The index of the item that a child shows.</summary>
    public int ItemIndexOfChild(int childIndex)
    {
        if (!IsVirtual || childIndex < 0) return childIndex;
        var child = ChildAt(childIndex);
        foreach (var (index, item) in seen)
            if (item == child) return index;
        return -1;
    }

    /// <summary>The index of the child that shows an item; -1 when it isn't visible.</summary>
    public int ChildIndexOfItem(int itemIndex) =>
        !IsVirtual ? itemIndex < ChildCount ? itemIndex : -1 : seen.TryGetValue(itemIndex, out var item) ? IndexOfChild(item) : -1;

    /// <summary>The number of the thing that a row shows, whether the list is virtual or not.</summary>
    public int IndexOf(UiObject item) => ItemIndexOfChild(IndexOfChild(item));

    internal override void Scrolled()
    {
        if (IsVirtual) RenderVirtual(false);
        if (turns != null && turns.PageCount > 0) turns.selectedIndex = Math.Clamp(scrollPane!.CurrentPage, 0, turns.PageCount - 1);
    }

    private void RenderVirtual(bool all)
    {
        if (isRendering || IsDisposed) return;
        isRendering = true;
        try
        {
            if (all) Resize();
            Place();
            // Rows may be higher or lower than estimated, which makes other rows visible, so it repeats.
            for (int round = 0; round < 8 && RenderSeen(all && round == 0); round++) Place();
        }
        finally
        {
            isRendering = false;
        }
    }

    private void Resize()
    {
        if (sizes.Count > _numItems) sizes.RemoveRange(_numItems, sizes.Count - _numItems);
        if (sizes.Count == _numItems) return;
        var sample = TakeRow(ChooseRowLayout?.Invoke(sizes.Count));
        var size = sample.Size;
        RecycleRow(sample);
        while (sizes.Count < _numItems) sizes.Add(size);
    }

    private void Place()
    {
        places = ListPlaces.Of(this, sizes);
        scrollPane!.SetContent(places.Size.X, places.Size.Y);
        foreach (var (index, item) in seen)
            if (index < places.Boxes.Length) item.SetPosition(places.Boxes[index].Left, places.Boxes[index].Top);
    }

    /// <summary>Returns true if a row's size differs from the estimate.</summary>
    private bool RenderSeen(bool all)
    {
        var pane = scrollPane!;
        var window = SKRect.Create(pane.ScrollX, pane.ScrollY, pane.ViewWidth, pane.ViewHeight);
        var wanted = new HashSet<int>();
        for (int i = 0; i < places.Boxes.Length; i++)
            if (places.Boxes[i].IntersectsWith(window)) wanted.Add(i);
        foreach (int gone in seen.Keys.Where(index => !wanted.Contains(index)).ToArray()) Forget(gone);
        bool resized = false;
        int child = 0;
        for (int i = 0; i < places.Boxes.Length; i++)
        {
            if (!wanted.Contains(i)) continue;
            string address = AddressOfRow(ChooseRowLayout?.Invoke(i));
            if (seen.TryGetValue(i, out var item) && AddressOf(item) != address) Forget(i);
            bool isNew = !seen.ContainsKey(i);
            if (isNew) item = seen[i] = InsertRow(child, address);
            child++;
            if (!isNew && !all) continue;
            Render(i, item!);
            item!.SetPosition(places.Boxes[i].Left, places.Boxes[i].Top);
            var size = item.Size;
            if (size == sizes[i]) continue;
            if (places.Boxes[i].Top < pane.ScrollY && Flow == ListFlow.Column) pane.Correct(0, size.Y - sizes[i].Y);
            sizes[i] = size;
            resized = true;
        }
        return resized;
    }

    private void Forget(int index)
    {
        var item = seen[index];
        seen.Remove(index);
        RemoveRow(item);
    }
}
