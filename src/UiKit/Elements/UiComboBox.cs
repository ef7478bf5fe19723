namespace Toybox.UiKit;

/// <summary>Lets the player choose one entry from a list that opens below or above.</summary>
public class UiComboBox : UiComponent
{
    private const int MaxShown = 8;
    private const float RowHeight = 64;

    private string[] _items = [];
    private int _selectedIndex = -1;
    private UiComponent? dropdown;

    public UiComboBox() => SelectionChanged = new(this);

    /// <summary>The player has chosen.</summary>
    public UiEvent SelectionChanged { get; }

    public string[] Items
    {
        get => _items;
        set
        {
            _items = value;
            if (_selectedIndex >= value.Length) _selectedIndex = value.Length - 1;
            else if (_selectedIndex < 0 && value.Length > 0) _selectedIndex = 0;
            ShowChoice();
        }
    }

    public int selectedIndex
    {
        get => _selectedIndex;
        set
        {
            if (_selectedIndex == value || value < -1 || value >= _items.Length) return;
            _selectedIndex = value;
            ShowChoice();
        }
    }

    public string value
    {
        get => _selectedIndex < 0 ? "" : _items[_selectedIndex];
        set => selectedIndex = Array.IndexOf(_items, value);
    }

    /// <summary>The controller's page and the choice follow each other.</summary>
    internal void BindSelection(Controller controller)
    {
        SelectionChanged.Add(() => controller.selectedIndex = selectedIndex);
        controller.Owner.PageApplied += changed => { if (changed == null || changed == controller) selectedIndex = controller.selectedIndex; };
    }

    internal override bool MakesCaption => true;

    internal override void PartsReady()
    {
        if (FindChild("arrow") == null && Frame != null)
        {
            var arrow = new UiImage
            {
                Name = "arrow", icon = "down", Color = new SkiaSharp.SKColor(0xFF8C6248),
                Anchor = Anchor.Right | Anchor.Middle
            };
            arrow.SetSize(30, 30);
            arrow.SetPosition(width - 44, (height - 30) / 2);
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
        dropdown.SetSize(width, Math.Min(MaxShown, _items.Length) * RowHeight + 16);
        dropdown.Style = "panel.inner";
        var list = new UiList { Name = "list" };
        list.SetPosition(8, 8);
        list.SetSize(width - 16, dropdown.height - 16);
        dropdown.AddChild(list);
        for (int i = 0; i < _items.Length; i++)
        {
            var row = new UiButton { Name = "item" + i };
            row.SetSize(width - 16, RowHeight);
            row.Style = i == _selectedIndex ? "row.ready" : "row";
            row.title = _items[i];
            list.AddChild(row);
        }
        list.RowTapped.Add(Choose);
        UiRoot.Ins.ShowPopup(dropdown, this);
        if (_selectedIndex > 0) list.ScrollToItem(_selectedIndex);
    }

    private void Choose(UiEventArgs args)
    {
        int chosen = dropdown!.FindChild("list") is UiList list ? list.IndexOfChild((UiObject)args.Data!) : -1;
        UiRoot.Ins.HidePopup(dropdown);
        if (chosen < 0 || chosen == _selectedIndex) return;
        selectedIndex = chosen;
        SelectionChanged.Raise();
    }

    public override void Dispose()
    {
        dropdown?.Dispose();
        base.Dispose();
    }
}
