namespace Toybox.UiKit;

/// <summary>A switch with named pages. The layout says what each page shows.</summary>
public sealed class Controller
{
    private readonly UiComponent owner;
    private readonly string[] pages;
    private int _selectedIndex;

    internal Controller(UiComponent owner, string name, string[] pages, int start = 0)
    {
        (this.owner, this.name, this.pages, _selectedIndex) = (owner, name, pages, start);
        onChanged = new(owner);
    }

    internal UiComponent Owner => owner;
    public string name { get; }
    public int pageCount => pages.Length;
    public int previousIndex { get; private set; } = -1;

    /// <summary>The page has changed, by a tap or by code. What the page shows is in place already.</summary>
    public UiEvent onChanged { get; }

    /// <summary>A number without a page is an error, and changes nothing.</summary>
    public int selectedIndex
    {
        get => _selectedIndex;
        set
        {
            if (value == _selectedIndex) return;
            if (value < 0 || value >= pages.Length)
            {
                Log.Error($"{owner.Path}: the controller {name} has no page {value}, only 0 to {pages.Length - 1}.");
                return;
            }
            Show(value);
            onChanged.Call();
        }
    }

    /// <summary>A name without a page is an error, and changes nothing.</summary>
    public string selectedPage
    {
        get => pages.Length == 0 ? "" : pages[_selectedIndex];
        set
        {
            int index = Array.IndexOf(pages, value);
            if (index >= 0) selectedIndex = index;
            else Log.Error($"{owner.Path}: the controller {name} has no page \"{value}\", only {string.Join(", ", pages)}.");
        }
    }

    /// <summary>The player has tapped a tab: what its page brings slides in, and the lists show their rows anew.</summary>
    public void TurnTo(string page)
    {
        if (page == selectedPage) return;
        var hidden = owner.geared.FindAll(static element => !element.gears!.Shows);
        selectedPage = page;
        foreach (var element in hidden)
            if (element.gears!.Shows) element.Play(Flourish.Page);
        for (int i = 0; i < owner.numChildren; i++)
            if (owner.GetChildAt(i) is UiList list) list.ShowEntrance();
    }

    public void TurnTo(int index) => TurnTo(pages[index]);

    public int IndexOf(string page) => Array.IndexOf(pages, page);

    /// <summary>Changes the page without telling anybody.</summary>
    public void SetSilently(int index)
    {
        if (index != _selectedIndex && index >= 0 && index < pages.Length) Show(index);
    }

    private void Show(int index)
    {
        previousIndex = _selectedIndex;
        _selectedIndex = index;
        owner.ApplyPages(this);
    }
}
