using System.Diagnostics;
using System.Globalization;
using Toybox.UiKit;

namespace Toybox.Studio;

/// <summary>How long each screen took from the tap to its first picture, when this process first opened it.</summary>
internal sealed class FirstOpenings
{
    private const char Gap = '\t';

    private readonly HashSet<string> known = [];
    private readonly HashSet<string> names = [.. Screens.Select(static address => Path.GetFileName(address))];

    /// <param name="Way">How it was reached.</param>
    public sealed record Opening(string Name, string Way, double Ms)
    {
        public static Opening? Read(string line) =>
            line.Split(Gap) is [var name, var way, var ms] ? new(name, way, double.Parse(ms, CultureInfo.InvariantCulture)) : null;

        public override string ToString() => string.Join(Gap, Name, Way, Ms.ToString("0.0", CultureInfo.InvariantCulture));
    }

    /// <summary>The addresses of the layouts that fill the canvas.</summary>
    public static List<string> Screens { get; } = [.. FindScreens()];

    public static List<UiComponent> Views =>
        [.. UiRoot.Ins._children.OfType<UiComponent>().Where(static view => view.visible && view.LayoutName.Length > 0)];

    public List<Opening> All { get; } = [];

    public bool Knows(string name) => known.Contains(name);

    /// <summary>The visible screens that are new, and the page if it is new. The very first screen is measured separately.</summary>
    public string[] TakeNew(string? page = null) =>
        [.. Views.Where(static view => view is not Main.LoadingUI { m_way.SelectedPage: "start" }).SelectMany(WithPages).Append(page)
            .OfType<string>().Where(known.Add)];

    /// <summary>Call this after the first picture of these screens was drawn.</summary>
    public void Add(string[] screens, string way, long tappedAt)
    {
        double ms = Stopwatch.GetElapsedTime(tappedAt).TotalMilliseconds;
        All.AddRange(screens.Select(screen => new Opening(screen, way, ms)));
    }

    /// <summary>Some screens are inside others.</summary>
    private IEnumerable<string> WithPages(UiComponent view) =>
        view._children.OfType<UiComponent>().Where(static inner => inner is { IsShown: true, width: >= Canvas.Width }).SelectMany(WithPages)
            .Concat(IsScreen(view) ? new[] { view.LayoutName } : []);

    // The gallery also puts single cells onto the canvas.
    private bool IsScreen(UiComponent view) =>
        names.Contains(view.LayoutName)
            || view.Parent == UiRoot.Ins && (view is UiWindow or Main.NoticeLine || Client.UIMgr.Ins.UIPool.ContainsValue(view));

    private static IEnumerable<string> FindScreens()
    {
        var client = typeof(Client.UIMgr).Assembly;
        foreach (string resource in client.GetManifestResourceNames().Where(static name => name.StartsWith("ui/", StringComparison.Ordinal)))
        {
            using var stream = client.GetManifestResourceStream(resource)!;
            if (System.Xml.Linq.XDocument.Load(stream).Root!.Attribute("size")?.Value is "720 1280" or "720 1660")
                yield return "kit://" + resource[3..^4];
        }
    }
}
