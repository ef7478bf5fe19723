namespace Toybox.UiKit;

/// <summary>A switch between named pages, one of which is always selected. The layout says what each page shows.</summary>
public sealed class Controller
{
    private readonly UiComponent owner;
    private readonly string[] pages;
    private int _selectedIndex;

    internal Controller(UiComponent owner, string name, string[] pages, int start = 0)
    {
        (this.owner, Name, this.pages, _selectedIndex) = (owner, name, pages, start);
        Changed = new(owner);
    }

    internal UiComponent Owner => owner;
    public string Name { get; }
    public int PageCount => pages.Length;
    /// <summary>-1 until the page changes for the first time.</summary>
    public int PreviousIndex { get; private set; } = -1;

    /// <summary>Raised when the page has changed, by a tap or by code. All elements already show the new page.</summary>
    public UiEvent Changed { get; }

    /// <summary>Setting an index that has no page logs an error and changes nothing.</summary>
    public int selectedIndex
    {
        get => _selectedIndex;
        set
        {
            if (value == _selectedIndex) return;
            if (value < 0 || value >= pages.Length)
            {
                Log.Error($"{owner.Path}: the controller {Name} has no page {value}, only 0 to {pages.Length - 1}.");
                return;
            }
            Show(value);
            Changed.Raise();
        }
    }

    /// <summary>Setting the name of a page that doesn't exist logs an error and changes nothing.</summary>
    public string SelectedPage
    {
        get => pages.Length == 0 ? "" : pages[_selectedIndex];
        set
        {
            int index = Array.IndexOf(pages, value);
            if (index >= 0) selectedIndex = index;
            else Log.Error($"{owner.Path}: the controller {Name} has no page \"{value}\", only {string.Join(", ", pages)}.");
        }
    }

    /// <summary>Changes the page after the player has tapped a tab: newly shown elements slide in, and lists play their entrance animation.</summary>
    public void SelectPage(string page)
    {
        if (page == SelectedPage) return;
        var hiddenBefore = owner.PagedElements.FindAll(static element => !element.PageStates!.IsShown);
        SelectedPage = page;
        foreach (var element in hiddenBefore)
            if (element.PageStates!.IsShown) element.Play(UiAnimation.Page);
        for (int i = 0; i < owner.ChildCount; i++)
            if (owner.ChildAt(i) is UiList list) list.PlayEntrance();
    }

    public void SelectPage(int index) => SelectPage(pages[index]);

    public int IndexOf(string page) => Array.IndexOf(pages, page);

    /// <summary>
    /// Adds an action that runs whenever all elements show the current page: after each change, and when the owner has just been created.
    /// </summary>
    internal void OnApplied(Action action) => owner.PageApplied += changed =>
    {
        if (changed == null || changed == this) action();
    };

    /// <summary>Changes the page without raising <see cref="Changed"/>. Ignores an index that has no page.</summary>
    public void SetSilently(int index)
    {
        if (index != _selectedIndex && index >= 0 && index < pages.Length) Show(index);
    }

    private void Show(int index)
    {
        PreviousIndex = _selectedIndex;
        _selectedIndex = index;
        owner.ApplyPages(this);
    }
}
