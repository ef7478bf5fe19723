namespace Toybox.UiKit;

public enum SelectionMode { None, One, Many }

// The selection refers to the items by their index, not to the rows that currently show them.
public sealed partial class UiList
{
    private readonly SortedSet<int> selection = [];
    /// <summary>Controllers whose page follows the selected item, or the visible page of the list.</summary>
    private Controller? selectionController, pageController;

    public SelectionMode SelectionMode { get; set; } = SelectionMode.One;

    /// <summary>The maximum number of items that the player can select; deselecting is always allowed.</summary>
    public int SelectionLimit { get; set; } = int.MaxValue;

    /// <summary>
    /// The index of the first selected item; -1 for none. Setting it deselects all other items, whatever the <see cref="SelectionMode"/>.
    /// </summary>
    public int selectedIndex
    {
        get => selection.Count == 0 ? -1 : selection.Min;
        set
        {
            if (selection.Count == 1 && selection.Contains(value)) return;
            selection.Clear();
            if (value >= 0 && value < numItems) selection.Add(value);
            ShowSelection();
        }
    }

    public bool IsSelected(int index) => selection.Contains(index);

    /// <summary>The indexes of all selected items in ascending order.</summary>
    public List<int> SelectedIndexes() => [.. selection];

    /// <summary>Selects an item, in the mode Many in addition to the others. Does nothing in the mode None.</summary>
    public void Select(int index, bool scrollToView = false)
    {
        if (index < 0 || index >= numItems || SelectionMode == SelectionMode.None) return;
        if (SelectionMode == SelectionMode.One) selection.Clear();
        selection.Add(index);
        ShowSelection();
        if (scrollToView) ScrollToItem(index);
    }

    public void Deselect(int index)
    {
        if (selection.Remove(index)) ShowSelection();
    }

    public void DeselectAll()
    {
        selection.Clear();
        ShowSelection();
    }

    /// <summary>Keeps the controller's page and the selected item in sync.</summary>
    internal void BindSelection(Controller controller)
    {
        selectionController = controller;
        controller.OnApplied(() =>
        {
            // The list may not have its items yet.
            if (numItems > controller.selectedIndex) selectedIndex = controller.selectedIndex;
        });
    }

    /// <summary>Keeps the controller's page and the visible page of the list in sync.</summary>
    internal void BindPage(Controller controller)
    {
        pageController = controller;
        // At the start, when "changed" is null, the list has no items and so no pages to scroll to.
        controller.Owner.PageApplied += changed =>
        {
            if (changed == controller && scrollPane!.CurrentPage != controller.selectedIndex) scrollPane.CurrentPage = controller.selectedIndex;
        };
    }

    internal override void Clicked(UiEventArgs args)
    {
        if (RowOf(args.Source) is not { } row || SelectionMode == SelectionMode.None) return;
        int index = IndexOf(row);
        if (SelectionMode == SelectionMode.One) selectedIndex = index;
        else if (selection.Contains(index)) Deselect(index);
        else if (selection.Count < SelectionLimit) Select(index);
    }

    /// <summary>The row that an element belongs to.</summary>
    internal UiObject? RowOf(UiObject? element)
    {
        while (element != null && element.Parent != this) element = element.Parent;
        return element;
    }

    /// <summary>Deselects items that no longer exist.</summary>
    private void KeepSelectionWithin(int count)
    {
        if (selection.RemoveWhere(index => index >= count) > 0) ShowSelection();
    }

    private void ShowSelection()
    {
        for (int i = 0; i < ChildCount; i++)
            if (ChildAt(i) is UiButton button) button.selected = IsSelected(ItemIndexOfChild(i));
        if (selectionController != null && selectedIndex >= 0 && selectedIndex < selectionController.PageCount)
            selectionController.selectedIndex = selectedIndex;
    }
}
