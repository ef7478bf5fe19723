using System.Text.RegularExpressions;
using SkiaSharp;
using Toybox.Engine;
using Toybox.Scenes;
using Toybox.UiKit.Drawing;

namespace Toybox.Studio;

/// <summary>
/// ./dev shots: takes pictures of gallery scenes, without a visible window. All steps of a scene are shown side by side on one sheet. Also reports
/// faults of the layouts, such as texts that are cut off.
/// </summary>
internal static partial class Shots
{
    /// <summary>How many faults of a scene are printed.</summary>
    private const int MaxFaults = 16;
    private const string Usage = "./dev shots NAME... [--all] [--out DIR] [--scale .5] [--height 1660] [--last] [--apart]";

    public static int Run(string[] words)
    {
        var names = new List<string>();
        string folder = "artifacts/shots";
        float scale = .5f;
        int? height = null;
        bool allScenes = false, onlyLastStep = false, fileForEachStep = false;
        for (int i = 0; i < words.Length; i++)
            switch (words[i])
            {
                case "--all": allScenes = true; break;
                case "--last": onlyLastStep = true; break;
                case "--apart": fileForEachStep = true; break;
                case "--out" when i + 1 < words.Length: folder = words[++i]; break;
                case "--scale" when i + 1 < words.Length: scale = float.Parse(words[++i], System.Globalization.CultureInfo.InvariantCulture); break;
                case "--height" when i + 1 < words.Length: height = int.Parse(words[++i]); break;
                case ['-', ..]:
                    Console.WriteLine(Usage);
                    return 2;
                default: names.Add(words[i]); break;
            }
        var scenes = SceneBook.Find(names, allScenes);
        if (scenes.Count == 0)
        {
            Console.WriteLine(names.Count == 0 ? Usage : $"No scene has {string.Join(" or ", names)} in its name.");
            Console.WriteLine("There are: " + string.Join(", ", SceneBook.All.Select(scene => scene.Name)));
            return 2;
        }
        Directory.CreateDirectory(folder);
        bool hasFailed = false;
        using var photos = OffscreenPhotos.Open(height ?? 1280);
        var lastPictures = new List<(string, SKImage)>();
        foreach (var scene in scenes)
        {
            const float ScaleForAll = .25f;
            var pictures = Play(scene, photos, allScenes ? ScaleForAll : scale, height, onlyLastStep || allScenes, out string? error);
            if (error != null)
            {
                hasFailed = true;
                Console.WriteLine($"{scene.Name}: {error}");
            }
            if (allScenes)
            {
                if (pictures.Count > 0) lastPictures.Add((scene.Name, pictures[^1].Picture));
                continue;
            }
            if (fileForEachStep)
                for (int i = 0; i < pictures.Count; i++) Save(pictures[i].Picture, Path.Combine(folder, $"{scene.Name}-{i + 1:00}.png"));
            else if (pictures.Count > 0) Save(Sheet.Of(pictures), Path.Combine(folder, scene.Name + ".png"));
        }
        const int ScenesPerSheet = 24;
        foreach (var (index, sheet) in lastPictures.Chunk(ScenesPerSheet).Index())
            Save(Sheet.Of(sheet), Path.Combine(folder, $"all-{index + 1}.png"));
        return hasFailed ? 1 : 0;
    }

    /// <summary>Plays a scene up to its end or first error, and takes a picture after each step.</summary>
    /// <param name="photos">If null, everything in 3D is missing in the pictures.</param>
    /// <param name="onlyLastStep">Takes pictures only of the last step and of a step that fails.</param>
    private static List<(string Name, SKImage Picture)> Play(GalleryScene scene, OffscreenPhotos? photos, float scale, int? height,
        bool onlyLastStep, out string? error)
    {
        var pictures = new List<(string, SKImage)>();
        var faults = new HashSet<string>();
        error = null;
        try
        {
            using var player = new ScenePlayer(scene, height);
            if (photos != null) player.Host.Context.Set<IImageSource>(photos.ForNewGame());
            foreach (var step in scene.AllSteps)
            {
                try
                {
                    player.Play(step);
                }
                catch (SceneException e)
                {
                    error = e.Message;
                }
                if (error != null || !onlyLastStep || step == scene.AllSteps[^1]) pictures.Add((step.Name, Picture(player, photos, scale)));
                foreach (string fault in player.Host.Run(static () => Toybox.UiKit.UiStage.Current.Review()))
                    if (faults.Add(WithoutDetails(fault)) && faults.Count <= MaxFaults) Console.WriteLine($"{scene.Name}, \"{step.Name}\": {fault}");
                if (error != null) break;
            }
            if (faults.Count > MaxFaults) Console.WriteLine($"{scene.Name}: and {faults.Count - MaxFaults} more like these");
        }
        catch (SceneException e)
        {
            error = e.Message;
        }
        return pictures;
    }

    /// <summary>The same text for all rows of a list. They usually have the same fault, which is then reported only once.</summary>
    private static string WithoutDetails(string fault) => IndexOrText().Replace(fault, "");

    /// <summary>The index of a row, such as [3], and a text in quotes.</summary>
    [GeneratedRegex("""\[\d+\]|"[^"]*"(?= |$)""")]
    private static partial Regex IndexOrText();

    private static SKImage Picture(ScenePlayer player, OffscreenPhotos? photos, float scale)
    {
        if (photos == null) return player.Picture(scale);
        if (!photos.NeedsWindow(player.Host))
        {
            var picture = player.Picture(scale);
            // Only drawing the interface shows whether there are 3D views in it.
            if (!photos.NeedsWindow(player.Host)) return picture;
            picture.Dispose();
        }
        return photos.PictureWithWorld(player.Host, scale);
    }

    private static void Save(SKImage picture, string path)
    {
        using var data = picture.Encode(SKEncodedImageFormat.Png, quality: 90);
        using var file = File.Create(path);
        data.SaveTo(file);
        Console.WriteLine($"{path}  {picture.Width} x {picture.Height}");
    }
}
