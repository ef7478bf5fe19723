using System.Collections.Concurrent;
using System.Reflection;

namespace Toybox.UiKit;

using Toybox.UiKit.Layout;

/// <summary>
/// Builds the components of the packages, each as the class that is registered for its address, wherever it appears: alone,
/// inside another component, or as the row of a list.
/// </summary>
public sealed class UiFactory
{
    private const string Scheme = "kit://";

    // Layouts that come with the program never change.
    private static readonly ConcurrentDictionary<string, LayoutFile?> Embedded = new();

    private readonly Dictionary<string, Func<UiComponent>> classes = [];
    private readonly Dictionary<string, (DateTime Saved, LayoutFile? File)> saved = [];

    public static UiFactory Current => GameContext.Current.Get<UiFactory>();

    /// <summary>Folders with layouts that are reloaded whenever they were saved. The gallery sets them.</summary>
    public string[] Folders { get; set; } = [];

    /// <summary>Registers the class for the components at this address. A later call replaces an earlier one.</summary>
    public void Register(string url, Func<UiComponent> make) => classes[url] = make;

    /// <exception cref="InvalidOperationException">The program has no such package.</exception>
    public void AddPackage(string name)
    {
        if (!Assemblies().Any(assembly => assembly.GetManifestResourceNames()
            .Any(resource => resource.StartsWith($"ui/{name}/", StringComparison.Ordinal))))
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

    /// <summary>The address of a component by its name; nothing when the package doesn't have it.</summary>
    public string? FindAddress(string package, string name) => Find(Scheme + package + "/" + name)?.Address;

    public bool Has(string url) => url.StartsWith(Scheme, StringComparison.Ordinal) && Find(url) != null;

    /// <summary>Converts "Name" in this package, "Other.Name" or an address to an address.</summary>
    public static string AddressOf(string name, string package) =>
        name.StartsWith(Scheme, StringComparison.Ordinal) ? name
        : name.IndexOf('.') is > 0 and var dot ? Scheme + name[..dot] + "/" + name[(dot + 1)..]
        : Scheme + package + "/" + name;

    /// <summary>The address that a generated class carries.</summary>
    public static string AddressOfClass(Type type) =>
        type.GetField("URL", BindingFlags.Public | BindingFlags.Static | BindingFlags.FlattenHierarchy)?.GetValue(null) as string ?? "";

    public UiComponent Create(string package, string name) => Create(Scheme + package + "/" + name);

    public UiComponent Create(string url)
    {
        var file = Find(url) ?? throw new InvalidOperationException($"There is no component {url}.");
        return LayoutBuilder.Build(classes.TryGetValue(url, out var make) ? make() : Plain(file), file);
    }

    public T Create<T>(string url) where T : UiComponent
    {
        var made = Create(url);
        return made as T
            ?? throw new InvalidOperationException($"{url} has become a {made.GetType().Name}, not a {typeof(T).Name}. Was BindAll called?");
    }

    /// <summary>Creates a component as an instance of this class, and ignores the registered one.</summary>
    public T CreateAs<T>(string url) where T : UiComponent =>
        (T)LayoutBuilder.Build(Activator.CreateInstance<T>(), Find(url) ?? throw new InvalidOperationException($"There is no component {url}."));

    internal LayoutFile? Find(string url)
    {
        string name = url[Scheme.Length..];
        foreach (string folder in Folders)
            if (PathOf(folder, name) is { } path && Saved(url, name, path) is { } fresh) return fresh;
        return Embedded.GetOrAdd(url, _ => Read(name));
    }

    /// <summary>The file of "Package/Name", in any subfolder of the package.</summary>
    private static string? PathOf(string folder, string name)
    {
        string package = Path.Combine(folder, Path.GetDirectoryName(name) ?? "");
        if (!Directory.Exists(package)) return null;
        return Directory.EnumerateFiles(package, Path.GetFileName(name) + ".xml", SearchOption.AllDirectories).FirstOrDefault();
    }

    private LayoutFile? Saved(string url, string name, string path)
    {
        var time = File.GetLastWriteTimeUtc(path);
        if (saved.TryGetValue(url, out var known) && known.Saved == time) return known.File;
        var file = known.File;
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
            return known.File;
        }
        saved[url] = (time, file);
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

    private static UiComponent Plain(LayoutFile file) => LayoutBuilder.MakeKind(file.Root.Tag) as UiComponent ?? new UiComponent();
}
