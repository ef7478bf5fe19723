using System.Collections.Concurrent;
using System.Reflection;

namespace Toybox.UiKit;

using Toybox.UiKit.Layout;

/// <summary>
/// Creates components from their layouts. A component has an address, like kit://Main/ShopUI for the layout "ShopUI" of the package "Main",
/// and gets the class that is registered for this address.
/// </summary>
public sealed class UiFactory
{
    private const string Scheme = "kit://";

    // By address. Layouts that come with the program never change.
    private static readonly ConcurrentDictionary<string, LayoutFile?> Embedded = new();

    // By address.
    private readonly Dictionary<string, Func<UiComponent>> classes = [];
    private readonly Dictionary<string, (DateTime Saved, LayoutFile? File)> reloaded = [];

    public static UiFactory Current => GameContext.Current.Get<UiFactory>();

    /// <summary>Folders with layouts that are reloaded whenever they were saved. The gallery (./dev gallery) sets them.</summary>
    public string[] Folders { get; set; } = [];

    /// <summary>Registers the class for the components at this address. A later call replaces an earlier one.</summary>
    public void Register(string url, Func<UiComponent> make) => classes[url] = make;

    /// <summary>Only checks that the program contains the package: layouts are read when they are needed.</summary>
    /// <exception cref="InvalidOperationException">The program has no such package.</exception>
    public void AddPackage(string name)
    {
        var resources = Assemblies().SelectMany(static assembly => assembly.GetManifestResourceNames());
        if (!resources.Any(resource => resource.StartsWith($"ui/{name}/", StringComparison.Ordinal)))
            throw new InvalidOperationException($"There is no package \"{name}\".");
    }

    /// <summary>Reads all layouts of an assembly before they are needed; on any thread.</summary>
    public static void PreloadLayouts(Assembly assembly)
    {
        foreach (string resource in assembly.GetManifestResourceNames().Where(static name => name.StartsWith("ui/", StringComparison.Ordinal)))
        {
            string name = resource["ui/".Length..^".xml".Length];
            Embedded.GetOrAdd(Scheme + name, _ => Read(name));
        }
    }

    /// <summary>The address of a component by its name; null if the package doesn't have it.</summary>
    public string? FindAddress(string package, string name) => Find(Scheme + package + "/" + name)?.Address;

    public bool Has(string url) => url.StartsWith(Scheme, StringComparison.Ordinal) && Find(url) != null;

    /// <summary>Converts "Name" in this package, "Other.Name" or an address to an address.</summary>
    public static string AddressOf(string name, string package)
    {
        if (name.StartsWith(Scheme, StringComparison.Ordinal)) return name;
        int dot = name.IndexOf('.');
        return dot > 0 ? Scheme + name[..dot] + "/" + name[(dot + 1)..] : Scheme + package + "/" + name;
    }

    /// <summary>The address in the constant URL of a generated class; empty for other classes.</summary>
    public static string AddressOfClass(Type type) =>
        type.GetField("URL", BindingFlags.Public | BindingFlags.Static | BindingFlags.FlattenHierarchy)?.GetValue(null) as string ?? "";

    public UiComponent Create(string package, string name) => Create(Scheme + package + "/" + name);

    public UiComponent Create(string url)
    {
        var file = Find(url) ?? throw new InvalidOperationException($"There is no component {url}.");
        var component = classes.TryGetValue(url, out var create) ? create() : CreateUnregistered(file);
        return LayoutBuilder.Build(component, file);
    }

    public T Create<T>(string url) where T : UiComponent
    {
        var component = Create(url);
        return component as T
            ?? throw new InvalidOperationException($"{url} is a {component.GetType().Name}, not a {typeof(T).Name}. Was BindAll called?");
    }

    /// <summary>Creates a component as an instance of this class instead of the registered class.</summary>
    public T CreateAs<T>(string url) where T : UiComponent =>
        (T)LayoutBuilder.Build(Activator.CreateInstance<T>(), Find(url) ?? throw new InvalidOperationException($"There is no component {url}."));

    internal LayoutFile? Find(string url)
    {
        string name = url[Scheme.Length..];
        foreach (string folder in Folders)
            if (PathOf(folder, name) is { } path && Reload(url, name, path) is { } file) return file;
        return Embedded.GetOrAdd(url, _ => Read(name));
    }

    /// <summary>The file of "Package/Name", in any subfolder of the package.</summary>
    private static string? PathOf(string folder, string name)
    {
        string package = Path.Combine(folder, Path.GetDirectoryName(name) ?? "");
        if (!Directory.Exists(package)) return null;
        return Directory.EnumerateFiles(package, Path.GetFileName(name) + ".xml", SearchOption.AllDirectories).FirstOrDefault();
    }

    /// <summary>Reads the file again if it was saved since the last call.</summary>
    private LayoutFile? Reload(string url, string name, string path)
    {
        var savedAt = File.GetLastWriteTimeUtc(path);
        if (reloaded.TryGetValue(url, out var last) && last.Saved == savedAt) return last.File;
        var file = last.File;
        try
        {
            file = Parse(name, File.ReadAllText(path));
            foreach (var mistake in LayoutCheck.Run(file, new RunningWorld(this))) Log.Error(mistake.ToString(), path);
        }
        catch (LayoutException e)
        {
            // The last valid version is used until the mistake is corrected.
            Log.Error(e.Message, path);
        }
        catch (IOException)
        {
            // The file is probably being written at the moment.
            return last.File;
        }
        reloaded[url] = (savedAt, file);
        return file;
    }

    /// <summary>The names that a layout can refer to in the running program.</summary>
    private sealed class RunningWorld(UiFactory factory) : ILayoutWorld
    {
        public IReadOnlyCollection<string> Frames => Drawing.Theme.Current.FrameNames;
        public IReadOnlyCollection<string> Texts => Drawing.Theme.Current.TextNames;
        public IReadOnlyCollection<string> Icons { get; } = [.. Drawing.Icons.Names];
        public IReadOnlyCollection<string> Colors => Drawing.Theme.Current.ColorNames;
        public LayoutFile? Component(string package, string name) => factory.Find(AddressOf(name, package));
        // The program has the layouts of all projects.
        public bool IsForeign(string package, string name) => false;
    }

    private static LayoutFile? Read(string name)
    {
        foreach (var assembly in Assemblies())
            if (assembly.GetManifestResourceStream($"ui/{name}.xml") is { } stream)
                using (var reader = new StreamReader(stream)) return Parse(name, reader.ReadToEnd());
        return null;
    }

    private static LayoutFile Parse(string name, string xml)
    {
        int slash = name.IndexOf('/');
        return LayoutFile.Read(name[..slash], name[(slash + 1)..], xml);
    }

    private static IEnumerable<Assembly> Assemblies() =>
        AppDomain.CurrentDomain.GetAssemblies()
            .Where(assembly => !assembly.IsDynamic && assembly.FullName!.StartsWith("Toybox.", StringComparison.Ordinal));

    /// <summary>Uses the toolkit's own class for the layout's first tag.</summary>
    private static UiComponent CreateUnregistered(LayoutFile file) =>
        LayoutBuilder.CreateElement(file.Root.Tag) as UiComponent ?? new UiComponent();
}
