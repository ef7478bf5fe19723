using System.Text.RegularExpressions;
using SkiaSharp;
using Toybox.Engine;
using Toybox.Scenes;
using Toybox.UiKit.Drawing;

namespace Toybox.Studio;

/// <summary>Pictures of gallery scenes without a window. All steps of a scene are shown side by side on one sheet.</summary>
internal static partial class Shots
{
    private const int MaxNotes = 16;
    private const string Usage = "./dev shots NAME... [--all] [--out DIR] [--scale .5] [--height 1660] [--last] [--apart]";

    public static int Run(string[] words)
    {
        var names = new List<string>();
        string folder = "artifacts/shots";
        float scale = .5f;
        int? height = null;
        bool all = false, last = false, apart = false;
        for (int i = 0; i < words.Length; i++)
            switch (words[i])
            {
                case "--all": all = true; break;
                case "--last": last = true; break;
                case "--apart": apart = true; break;
                case "--out" when i + 1 < words.Length: folder = words[++i]; break;
                case "--scale" when i + 1 < words.Length: scale = float.Parse(words[++i], System.Globalization.CultureInfo.InvariantCulture); break;
                case "--height" when i + 1 < words.Length: height = int.Parse(words[++i]); break;
                case ['-', ..]:
                    Console.WriteLine(Usage);
                    return 2;
                default: names.Add(words[i]); break;
            }
        var scenes = SceneBook.Find(names, all);
        if (scenes.Count == 0)
        {
            Console.WriteLine(names.Count == 0 ? Usage : $"No scene has {string.Join(" or ", names)} in its name.");
            Console.WriteLine("There are: " + string.Join(", ", SceneBook.All.Select(scene => scene.Name)));
            return 2;
        }
        Directory.CreateDirectory(folder);
        int failed = 0;
        using var photos = OffscreenPhotos.Open(height ?? 1280);
        var thumbs = new List<(string, SKImage)>();
        foreach (var scene in scenes)
        {
            var pictures = Play(scene, photos, all ? .25f : scale, height, last || all, out string? mistake);
            if (mistake != null)
            {
                failed++;
                Console.WriteLine($"{scene.Name}: {mistake}");
            }
            if (all)
            {
                thumbs.AddRange(pictures.TakeLast(1).Select(picture => (scene.Name, picture.Picture)));
                continue;
            }
            if (apart)
                for (int i = 0; i < pictures.Count; i++) Save(pictures[i].Picture, Path.Combine(folder, $"{scene.Name}-{i + 1:00}.png"));
            else if (pictures.Count > 0) Save(Sheet.Of(pictures), Path.Combine(folder, scene.Name + ".png"));
        }
        if (all)
            foreach (var (page, number) in thumbs.Chunk(24).Select((page, i) => (page, i + 1)))
                Save(Sheet.Of(page), Path.Combine(folder, $"all-{number}.png"));
        return failed == 0 ? 0 : 1;
    }

    private static List<(string Name, SKImage Picture)> Play(GalleryScene scene, OffscreenPhotos? photos, float scale, int? height,
        bool onlyLast, out string? mistake)
    {
        var pictures = new List<(string, SKImage)>();
        var seen = new HashSet<string>();
        mistake = null;
        try
        {
            using var player = new ScenePlayer(scene, height);
            if (photos != null) player.Host.Context.Set<IImageSource>(photos.ImageSource());
            foreach (var step in scene.AllSteps)
            {
                try
                {
                    player.Play(step);
                }
                catch (SceneException e)
                {
                    mistake = e.Message;
                }
                if (mistake != null || !onlyLast || step == scene.AllSteps[^1]) pictures.Add((step.Name, Picture(player, photos, scale)));
                foreach (string note in player.Host.Run(static () => Toybox.UiKit.UiStage.Current.Review()))
                    if (seen.Add(Gist(note)) && seen.Count <= MaxNotes) Console.WriteLine($"{scene.Name}, \"{step.Name}\": {note}");
                if (mistake != null) break;
            }
            if (seen.Count > MaxNotes) Console.WriteLine($"{scene.Name}: and {seen.Count - MaxNotes} more like these");
        }
        catch (SceneException e)
        {
            mistake = e.Message;
        }
        return pictures;
    }

    // Rows of a list usually have the same fault, so it is reported only once.
    private static string Gist(string note) => Particulars().Replace(note, "");

    [GeneratedRegex("""\[\d+\]|"[^"]*"(?= |$)""")]
    private static partial Regex Particulars();

    private static SKImage Picture(ScenePlayer player, OffscreenPhotos? photos, float scale)
    {
        if (photos == null) return player.Picture(scale);
        if (!photos.NeedsWindow(player.Host))
        {
            var flat = player.Picture(scale);
            if (!photos.NeedsWindow(player.Host)) return flat;
            flat.Dispose();
        }
        return photos.World(player.Host, scale);
    }

    private static void Save(SKImage picture, string path)
    {
        using var data = picture.Encode(SKEncodedImageFormat.Png, 90);
        using var file = File.Create(path);
        data.SaveTo(file);
        Console.WriteLine($"{path}  {picture.Width} x {picture.Height}");
    }
}
