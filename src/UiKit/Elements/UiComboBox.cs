/*
 * Shows the chosen entry as its title and builds a popup with one button per entry on each click.
 * Items and the index belong together: the index is -1 or points into the array, and each change
 * of it ends in ShowChoice. Open creates the rows in the order of the entries, and Choose relies
 * on that to turn the tapped row back into an index. Only Choose raises SelectionChanged, after
 * the new index is set.
 */
namespace Toybox.UiKit;

/// <summary>Lets the player choose one entry from a list that opens below or above.</summary>
public class UiComboBox : UiComponent
{
    private const int MaxVisibleRows = 8;
    private const float RowHeight = 64, DropdownPadding = 8, ArrowSize = 30, ArrowMargin = 14;

    private string[] _items = [];
    private int _selectedIndex = -1;
    private UiComponent? dropdown;

    public UiComboBox() => SelectionChanged = new(this);

    /// <summary>Raised when the player has chosen another entry, but not when code sets <see cref="selectedIndex"/>.</summary>
    public UiEvent SelectionChanged { get; }

    public string[] Items
    {
        get => _items;
        set
        {
            _items = value;
            // Keeps the index valid without raising an event: with index 5 and three new entries
            // it becomes 2, and with no entries -1. If nothing was selected, the first entry is.
            if (_selectedIndex >= value.Length) _selectedIndex = value.Length - 1;
            else if (_selectedIndex < 0 && value.Length > 0) _selectedIndex = 0;
            ShowChoice();
        }
    }

    /// <summary>-1 = none.</summary>
    public int selectedIndex
    {
        get => _selectedIndex;
        set
        {
            // An index outside the entries is ignored without an error, so Items has to be set
            // before it.
            if (_selectedIndex == value || value < -1 || value >= _items.Length) return;
            _selectedIndex = value;
            ShowChoice();
        }
    }

    /// <summary>The text of the selected entry. Setting a text that no entry has deselects.</summary>
    public string value
    {
        get => _selectedIndex < 0 ? "" : _items[_selectedIndex];
        set => selectedIndex = Array.IndexOf(_items, value);
    }

    /// <summary>Keeps the controller's page and the selected entry in sync.</summary>
    internal void BindSelection(Controller controller)
    {
        // This can't go round in circles: a page change only sets the index, which raises no
        // SelectionChanged.
        SelectionChanged.Add(() => controller.selectedIndex = selectedIndex);
        controller.OnApplied(() => selectedIndex = controller.selectedIndex);
    }

    internal override bool CreatesCaption => true;

    internal override void PartsReady()
    {
        if (FindChild("arrow") == null && Frame != null)
        {
            var arrow = new UiImage
            {
                Name = "arrow", icon = "down", Anchor = Anchor.Right | Anchor.Middle,
                // The colour "brownSoft" of the theme.
                Color = new SkiaSharp.SKColor(0xFF8C6248),
            };
            arrow.SetSize(ArrowSize, ArrowSize);
            // Uses the size at this moment: in a box of 300 by 60, the arrow is placed at 256, 15.
            arrow.SetPosition(width - ArrowSize - ArrowMargin, (height - ArrowSize) / 2);
            AddChild(arrow);
        }
        onClick.Add(Open);
    }

    private void ShowChoice() => title = _selectedIndex < 0 ? "" : _items[_selectedIndex];

    private void Open()
    {
        if (_items.Length == 0) return;
        dropdown?.Dispose();
        dropdown = new UiComponent { Name = "dropdown" };
        // Three entries give 3 * 64 + 16 = 208. Twenty give 8 * 64 + 16 = 528, and the others are
        // reached by scrolling.
        dropdown.SetSize(width, Math.Min(MaxVisibleRows, _items.Length) * RowHeight + 2 * DropdownPadding);
        dropdown.Style = "panel.inner";
        var list = new UiList { Name = "list" };
        list.SetPosition(DropdownPadding, DropdownPadding);
        list.SetSize(width - 2 * DropdownPadding, dropdown.height - 2 * DropdownPadding);
        dropdown.AddChild(list);
        for (int i = 0; i < _items.Length; i++)
        {
            var row = new UiButton { Name = "item" + i };
            row.SetSize(list.width, RowHeight);
            // In the theme, "row.ready" is the highlighted row.
            row.Style = i == _selectedIndex ? "row.ready" : "row";
            row.title = _items[i];
            list.AddChild(row);
        }
        list.RowTapped.Add(Choose);
        UiRoot.Ins.ShowPopup(dropdown, opener: this);
        if (_selectedIndex > 0) list.ScrollToItem(_selectedIndex);
    }

    private void Choose(UiEventArgs args)
    {
        var row = (UiObject)args.Data!;
        // Read before the popup is hidden, so that it doesn't depend on what hiding does to the
        // row's parent.
        int index = row.Parent!.IndexOfChild(row);
        UiRoot.Ins.HidePopup(dropdown);
        // Tapping the entry that is already selected only closes the list.
        if (index == _selectedIndex) return;
        selectedIndex = index;
        SelectionChanged.Raise();
    }

    public override void Dispose()
    {
        // The dropdown was handed to UiRoot and not added as a child here, so it is disposed
        // explicitly.
        dropdown?.Dispose();
        base.Dispose();
    }
}
