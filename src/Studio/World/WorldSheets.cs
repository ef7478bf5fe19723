using System.Numerics;
using SkiaSharp;
using Toybox.Content.Effects;
using Toybox.Content.Figures;
using Toybox.Content.Kit;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.UiKit.Drawing;

namespace Toybox.Studio;

/// <summary>
/// ./dev sheets: draws everything in the toy world on large pictures, so that artists can check it: models of heroes and enemies ("figures"),
/// their movements ("clips"), icons, effects and scenes.
/// </summary>
internal static partial class WorldSheets
{
    /// <summary>The size of a figure's cell on a sheet, in pixels.</summary>
    private const int CellWidth = 180, CellHeight = 210;

    /// <summary>The sheets that are drawn when none is named.</summary>
    private static readonly string[] UsualKinds = ["heroes", "monsters", "clips", "icons", "heads", "cards", "effects", "town", "globe", "reveal"];

    private static readonly Dictionary<string, Func<SKBitmap>> Kinds = new()
    {
        ["heroes"] = () => Figures(key => key.StartsWith("hero")),
        ["monsters"] = () => Figures(key => !key.StartsWith("hero")),
        ["icons"] = () => Photos([.. IconNames()], width: 96, columns: 12),
        ["heads"] = () => Photos([.. FigureNames().Select(key => "head_" + key)], width: 96, columns: 12),
        ["cards"] = () => Photos([.. FigureNames().Select(key => "card_" + key)], width: 132, columns: 9),
        // The large portraits of every hero whose key ends with 1.
        ["draws"] = () => Photos([.. FigureNames().Where(key => key.EndsWith('1')).Select(key => key + "_draw")], width: 320, columns: 5),
        ["stages"] = HeroesOnScreens,
        ["fight"] = Fight,
        ["effects"] = Effects,
        ["globe"] = () => Globe(fine: false),
        ["globe-fine"] = () => Globe(fine: true),
        ["reveal"] = Reveal,
        ["town"] = () => Town(fine: false),
        ["town-fine"] = () => Town(fine: true),
        ["clips"] = Clips,
    };

    public static int Run(string[] words)
    {
        string[] figures = FigureNames();
        string? unknown = words.FirstOrDefault(word => !Kinds.ContainsKey(word) && !figures.Any(key => key.StartsWith(word)));
        if (unknown != null)
        {
            Console.WriteLine($"There is no sheet \"{unknown}\". There are: {string.Join(", ", Kinds.Keys)}, " +
                $"or the beginning of a figure's key, such as {figures[0]}.");
            return 2;
        }
        const string Folder = "artifacts/sheets";
        Directory.CreateDirectory(Folder);
        foreach (string word in words.Length == 0 ? UsualKinds : words)
            Save(Kinds.TryGetValue(word, out var draw) ? draw() : Figures(key => key.StartsWith(word)), Folder, word);
        return 0;
    }

    private static void Save(SKBitmap picture, string folder, string name)
    {
        string file = Path.Combine(folder, name + ".png");
        using (picture)
        using (var data = picture.Encode(SKEncodedImageFormat.Png, quality: 90)) File.WriteAllBytes(file, data.ToArray());
        Console.WriteLine($"{file} {new FileInfo(file).Length / 1024} KB");
    }

    /// <summary>The figures whose keys are wanted, each in its own cell.</summary>
    private static SKBitmap Figures(Func<string, bool> wanted)
    {
        using var host = new HeadlessHost();
        string[] keys = host.Run(() =>
        {
            FigureTemplates.Register(AssetCatalog.Current);
            return FigureTemplates.Models.Select(model => model.Name).Where(wanted).ToArray();
        });
        return Grid(host, keys.Length, columns: Math.Min(8, keys.Length), (i, position) =>
        {
            var model = AssetCatalog.Current.Make(keys[i]);
            model.Position = position;
            model.Angles = new(0, 14, 0);
            // Makes tall figures small enough for their cell. "Blood" is the place of the health bar, just above the figure.
            float height = model.Find("Blood")!.Position.Y;
            model.Scale = new(Math.Min(1, 2.3f / height));
            return keys[i];
        });
    }

    /// <summary>A fight with ten fighters: once as drawn on a computer without a graphics card, and once in the best quality.</summary>
    private static SKBitmap Fight()
    {
        var sheet = new SKBitmap(1440, 1280);
        using var canvas = new SKCanvas(sheet);
        foreach (bool isFine in (bool[])[false, true])
        {
            using var host = new HeadlessHost();
            host.Run(Bench.BuildTenFighters);
            using var window = GameWindow.Offscreen(fine: isFine);
            for (int frame = 0; frame < 3; frame++) window.Frame(host, seconds: .1);
            using var shot = window.Screenshot();
            using var image = SKImage.FromBitmap(shot);
            canvas.DrawImage(image, x: isFine ? 720 : 0, y: 0, new SKSamplingOptions());
        }
        return sheet;
    }

    /// <summary>Heroes as screens such as the hero list show them, one of each camp.</summary>
    private static SKBitmap HeroesOnScreens()
    {
        const int Width = 360, Height = 400;
        string[] heroes = ["hero10403", "hero20602", "hero30401", "hero40601"];
        var sheet = new SKBitmap(Width * 4, Height);
        using var canvas = new SKCanvas(sheet);
        for (int i = 0; i < heroes.Length; i++)
        {
            using var host = new HeadlessHost();
            var view = host.Run(() =>
            {
                FigureTemplates.Register(AssetCatalog.Current);
                var camera = AssetCatalog.Current.Make("RenderTexture/RenderImageCamera");
                var model = AssetCatalog.Current.Make(heroes[i], camera.Find("RenderImage/model_root"));
                model.Scale = new(2.5f);
                var view = camera.Get<RenderView>()!;
                // Twice the size on the sheet, for smooth edges.
                (view.Width, view.Height) = (Width * 2, Height * 2);
                return view;
            });
            host.Advance(ms: 200);
            using var window = GameWindow.Offscreen(fine: true);
            using var photo = window.RenderPhoto(host, view);
            using var image = SKImage.FromBitmap(photo);
            canvas.DrawImage(image, SKRect.Create(i * Width, 0, Width, Height),
                new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), paint: null);
        }
        return sheet;
    }

    /// <summary>Typical moments of the movements that all figures share.</summary>
    private static SKBitmap Clips()
    {
        (string Hero, string Clip, double Seconds)[] moments =
        [
            ("hero30001", "Wait", 0), ("hero30001", "Show", .45), ("hero30001", "BeAttack", .08), ("hero30001", "Jump", .02),
            ("hero30001", "JumpB", .2), ("hero30001", "Attack", .22), ("hero30001", "Attack", .32), ("hero30301", "Shoot", .42),
            ("hero30502", "Cast", .62), ("hero30502", "Cast", .72), ("hero30001", "Ultimate", .8), ("hero30001", "Ultimate", 1.14),
            ("hero30001", "Death", .18), ("hero30001", "Death", .5), ("hero30001", "Victory", .22), ("hero30001", "Victory", .9),
        ];
        using var host = new HeadlessHost();
        host.Run(() => FigureTemplates.Register(AssetCatalog.Current));
        return Grid(host, moments.Length, columns: 8, (i, position) =>
        {
            var (hero, clip, seconds) = moments[i];
            var model = AssetCatalog.Current.Make(hero);
            model.Position = position;
            model.Angles = new(0, 14, 0);
            var animator = model.Get<Animator>()!;
            // Stands still at the moment to be shown.
            animator.Speed = 0;
            // As in a fight, the clip follows the waiting pose.
            animator.PlayFrom("Wait", normalizedTime: 0);
            animator.PlayFrom(clip, normalizedTime: seconds / animator.Set.Clips[clip].Length);
            return $"{clip} {seconds}";
        });
    }

    private static IEnumerable<string> IconNames() => Content.Icons.Photographs.IconNames;

    private static string[] FigureNames()
    {
        using var host = new HeadlessHost();
        return host.Run(() => FigureTemplates.Models.Select(model => model.Name).ToArray());
    }

    /// <summary>Photos of the photo book in rows, each with its name below.</summary>
    /// <param name="width">The width of each photo on the sheet, in pixels.</param>
    private static SKBitmap Photos(string[] names, int width, int columns)
    {
        // Between the photos, in pixels. The names are in the vertical gaps.
        const int GapX = 8, GapY = 24;
        using var host = new HeadlessHost();
        host.Run(() => Content.Icons.Photographs.Register(PhotoBook.Current));
        using var window = GameWindow.Offscreen();
        SKBitmap? sheet = null;
        SKCanvas? canvas = null;
        var started = System.Diagnostics.Stopwatch.StartNew();
        for (int i = 0; i < names.Length; i++)
        {
            using var photo = window.RenderPhoto(host, names[i]);
            if (photo == null) continue;
            // All photos of one kind have the same shape.
            int height = width * photo.Height / photo.Width, rows = (names.Length + columns - 1) / columns;
            if (sheet == null || canvas == null)
            {
                sheet = new SKBitmap(columns * (width + GapX), rows * (height + GapY));
                canvas = new SKCanvas(sheet);
                canvas.Clear(new(0xFFA8C0E8));
            }
            float x = i % columns * (width + GapX) + 4, y = i / columns * (height + GapY) + 2;
            using var image = SKImage.FromBitmap(photo);
            canvas.DrawImage(image, SKRect.Create(x, y, width, height), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), paint: null);
            Caption(host, canvas, names[i], x + width / 2, y + height + 2);
        }
        Console.WriteLine($"{names.Length} photographs, {started.Elapsed.TotalMilliseconds / names.Length:0.0} ms each");
        canvas?.Dispose();
        return sheet!;
    }

    /// <summary>Arranges 3D objects in rows, takes one picture of them all, and writes a name below each.</summary>
    /// <param name="add">Puts the object with this index at this position, and returns its name.</param>
    private static SKBitmap Grid(HeadlessHost host, int count, int columns, Func<int, Vector3, string> add)
    {
        // The size of a cell in the 3D world.
        const float Width3D = 2.25f, Height3D = Width3D * CellHeight / CellWidth;
        int rows = (count + columns - 1) / columns;
        string[] names = new string[count];
        host.Run(() =>
        {
            for (int i = 0; i < count; i++)
            {
                float x = (i % columns - (columns - 1) / 2f) * Width3D;
                // Figures stand on their position, so this is near the lower edge of the cell.
                float y = ((rows - 1) / 2f - i / columns) * Height3D - 1.05f;
                var position = new Vector3(x, y, 0);
                names[i] = add(i, position);
                // The soft shadow below the figure.
                Blob.Make(parent: null).Position = position;
            }
            // Far away, so that all figures are seen from nearly the same angle.
            var eye = new SceneObject("eye") { Position = new(0, 7, 60) };
            eye.LookAt(default);
            float halfHeight = rows * Height3D / 2;
            eye.Add(new Camera
            {
                // In degrees; just enough for all rows.
                FieldOfView = 2 * MathF.Atan(halfHeight / eye.Position.Length()) * 180 / MathF.PI, Near = 40, Far = 80,
                Look = new SceneLook { Ink = .00034f, Sky = [new(0, 0xBFE0FF), new(1, 0xFFE9C8)] },
            });
        });
        host.Advance(ms: 300);
        using var window = GameWindow.Offscreen(columns * CellWidth, rows * CellHeight, fine: true, onlyWorld: true);
        window.Frame(host, seconds: 0);
        var shot = window.Screenshot();
        using var canvas = new SKCanvas(shot);
        for (int i = 0; i < count; i++)
            Caption(host, canvas, names[i], (i % columns + .5f) * CellWidth, (i / columns + 1) * CellHeight - CaptionHeight);
        return shot;
    }

    private const int CaptionHeight = 18;

    /// <summary>Writes a name below a picture.</summary>
    /// <param name="middle">The horizontal middle of the text.</param>
    private static void Caption(HeadlessHost host, SKCanvas canvas, string text, float middle, float top, uint color = 0xFF3A2A4E) => host.Run(() =>
    {
        var block = TextBlock.Make(text, new TextStyle { Size = 12, Color = new(color) });
        block.Draw(canvas, middle - block.Size.Width / 2, top);
    });
}
