using System.Diagnostics;
using System.Globalization;
using Toybox.UiKit;

namespace Toybox.Studio;

/// <summary>
/// Collects, for ./dev bench, how long each screen took from the tap to its first picture when this process opened it for the first time.
/// </summary>
internal sealed class FirstOpenings
{
    private const char Separator = '\t';

    /// <summary>The names of the screens and pages that have been open before.</summary>
    private readonly HashSet<string> opened = [];

    /// <summary>The names of all layouts that fill the canvas.</summary>
    private readonly HashSet<string> screenNames = [.. Screens.Select(static address => Path.GetFileName(address))];

    /// <summary>The first opening of a screen. As text, it goes from the process that measures it to the one that prints the results.</summary>
    /// <param name="Way">How the screen was reached, such as "by a walk".</param>
    public sealed record Opening(string Name, string Way, double Ms)
    {
        /// <summary>Returns null if the line isn't an opening.</summary>
        public static Opening? Read(string line)
        {
            string[] parts = line.Split(Separator);
            return parts.Length == 3 ? new(Name: parts[0], Way: parts[1], Ms: double.Parse(parts[2], CultureInfo.InvariantCulture)) : null;
        }

        public override string ToString() => string.Join(Separator, Name, Way, Ms.ToString("0.0", CultureInfo.InvariantCulture));
    }

    /// <summary>The addresses of the layouts that fill the canvas.</summary>
    public static List<string> Screens { get; } = [.. FindScreens()];

    /// <summary>Everything with a layout that is currently visible on the canvas.</summary>
    public static List<UiComponent> VisibleViews =>
        [.. UiRoot.Ins._children.OfType<UiComponent>().Where(static view => view.visible && view.LayoutName.Length > 0)];

    public List<Opening> All { get; } = [];

    public bool WasOpened(string name) => opened.Contains(name);

    /// <summary>
    /// Returns the names of the visible screens that weren't open before, and the page's name if it wasn't open before. From then on they count
    /// as opened.
    /// </summary>
    public string[] TakeNew(string? page = null)
    {
        var names = VisibleViews.Where(static view => !IsFirstLoadingScreen(view)).SelectMany(ScreensIn).ToList();
        if (page != null) names.Add(page);
        return [.. names.Where(opened.Add)];
    }

    /// <summary>The loading screen at the start of the program has its own measurement.</summary>
    private static bool IsFirstLoadingScreen(UiComponent view) => view is Main.LoadingUI { m_way.SelectedPage: "start" };

    /// <summary>Call this after the first picture of these screens was drawn.</summary>
    public void Add(string[] screens, string way, long tappedAt)
    {
        double ms = Stopwatch.GetElapsedTime(tappedAt).TotalMilliseconds;
        All.AddRange(screens.Select(screen => new Opening(screen, way, ms)));
    }

    /// <summary>The names of the screens inside a view, and of the view if it is a screen itself.</summary>
    private IEnumerable<string> ScreensIn(UiComponent view)
    {
        var wideChildren = view._children.OfType<UiComponent>().Where(static child => child is { IsShown: true, width: >= Canvas.Width });
        foreach (string name in wideChildren.SelectMany(ScreensIn)) yield return name;
        if (IsScreen(view)) yield return view.LayoutName;
    }

    /// <summary>Not everything on the canvas is a screen: the gallery also puts single cells there.</summary>
    private bool IsScreen(UiComponent view)
    {
        if (screenNames.Contains(view.LayoutName)) return true;
        bool isWindowOrView = view is UiWindow or Main.NoticeLine || Client.UIMgr.Ins.UIPool.ContainsValue(view);
        return view.Parent == UiRoot.Ins && isWindowOrView;
    }

    /// <summary>Reads the sizes of all layouts, which are resources of the client with names such as "ui/Main/ShopUI.xml".</summary>
    private static IEnumerable<string> FindScreens()
    {
        var client = typeof(Client.UIMgr).Assembly;
        foreach (string resource in client.GetManifestResourceNames().Where(static name => name.StartsWith("ui/", StringComparison.Ordinal)))
        {
            using var stream = client.GetManifestResourceStream(resource)!;
            if (System.Xml.Linq.XDocument.Load(stream).Root!.Attribute("size")?.Value is "720 1280" or "720 1660")
                yield return "kit://" + resource["ui/".Length..^".xml".Length];
        }
    }
}
