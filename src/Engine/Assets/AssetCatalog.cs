namespace Toybox.Engine;

public sealed class MissingAssetException(string kind, string key) : Exception($"There is no {kind} \"{key}\".");

/// <summary>A template for scene objects, with its key and the labels for preloading.</summary>
public sealed record SceneTemplate(string Name, Func<SceneObject> Make, IReadOnlyList<string> Labels);

/// <summary>
/// Texts, sounds, object templates and scenes by key. Content fills it; the game only knows keys. Keys are
/// case-sensitive, and every load ends in a later frame.
/// </summary>
public sealed class AssetCatalog
{
    private readonly Dictionary<string, Func<string>> texts = [];
    private readonly Dictionary<string, Func<SoundClip>> sounds = [];
    private readonly Dictionary<string, SceneTemplate> templates = [];
    private readonly Dictionary<string, SceneRecipe> scenes = [];
    private readonly Dictionary<string, SoundClip> loadedSounds = [];

    public static AssetCatalog Current => GameContext.Current.Get<AssetCatalog>();

    public IReadOnlyCollection<string> SoundKeys => sounds.Keys;
    public IReadOnlyCollection<string> TemplateKeys => templates.Keys;

    public void AddText(string key, Func<string> read) => texts[key] = read;
    public void AddSound(string key, Func<SoundClip> make) => sounds[key] = make;
    public void AddScene(string key, SceneRecipe recipe) => scenes[key] = recipe;

    public void AddTemplate(string key, Func<SceneObject> make, params string[] labels) =>
        templates[key] = new(key, make, labels);

    public bool HasTemplate(string key) => templates.ContainsKey(key);

    public async Task<string> LoadText(string key)
    {
        await GameTask.NextFrame();
        return texts.TryGetValue(key, out var read) ? read() : throw new MissingAssetException("text", key);
    }

    public async Task<SoundClip> LoadSound(string key)
    {
        await GameTask.NextFrame();
        return Sound(key);
    }

    /// <summary>Returns the sound immediately, for callers that have already loaded it.</summary>
    public SoundClip Sound(string key)
    {
        if (loadedSounds.TryGetValue(key, out var clip)) return clip;
        if (!sounds.TryGetValue(key, out var make)) throw new MissingAssetException("sound", key);
        return loadedSounds[key] = make();
    }

    public async Task<SceneObject> LoadObject(string key, SceneObject? parent = null)
    {
        await GameTask.NextFrame();
        return Make(key, parent);
    }

    /// <summary>Creates the object immediately.</summary>
    public SceneObject Make(string key, SceneObject? parent = null)
    {
        if (!templates.TryGetValue(key, out var template)) throw new MissingAssetException("template", key);
        var made = template.Make();
        if (parent != null) made.SetParent(parent, keepLocalPose: true);
        return made;
    }

    /// <summary>Calls the function for every template with this label, then completes. A label without templates also completes.</summary>
    public async Task LoadLabel(string label, Action<SceneTemplate> each)
    {
        await GameTask.NextFrame();
        foreach (var template in templates.Values.Where(template => template.Labels.Contains(label)).ToArray()) each(template);
    }

    /// <summary>Everything comes with the program, so there is nothing to fetch.</summary>
    public Task DownloadLabel(string label) => GameTask.NextFrame();

    internal SceneRecipe SceneRecipe(string key) =>
        scenes.TryGetValue(key, out var recipe) ? recipe : throw new MissingAssetException("scene", key);
}
