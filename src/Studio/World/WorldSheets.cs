using System.Numerics;
using SkiaSharp;
using Toybox.Content.Effects;
using Toybox.Content.Figures;
using Toybox.Content.Kit;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.UiKit.Drawing;

namespace Toybox.Studio;

/// <summary>Sheets with pictures of everything in the toy world, to be looked at: figures, clips, icons.</summary>
internal static partial class WorldSheets
{
    private const int Cell = 180, High = 210;

    private static readonly string[] Usual = ["heroes", "monsters", "clips", "icons", "heads", "cards", "effects", "town", "globe", "reveal"];

    private static readonly Dictionary<string, Func<SKBitmap>> Kinds = new()
    {
        ["heroes"] = () => Figures(key => key.StartsWith("hero")),
        ["monsters"] = () => Figures(key => !key.StartsWith("hero")),
        ["icons"] = () => Photos([.. IconNames()], 96, 12),
        ["heads"] = () => Photos([.. FigureNames().Select(key => "head_" + key)], 96, 12),
        ["cards"] = () => Photos([.. FigureNames().Select(key => "card_" + key)], 132, 9),
        ["draws"] = () => Photos([.. FigureNames().Where(key => key.EndsWith('1')).Select(key => key + "_draw")], 320, 5),
        ["stages"] = Stages,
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
        if (words.FirstOrDefault(word => !Kinds.ContainsKey(word) && !figures.Any(key => key.StartsWith(word))) is { } unknown)
        {
            Console.WriteLine($"There is no sheet \"{unknown}\". There are: {string.Join(", ", Kinds.Keys)}, " +
                $"or the beginning of a figure's key, such as {figures[0]}.");
            return 2;
        }
        string folder = "artifacts/sheets";
        Directory.CreateDirectory(folder);
        foreach (string word in words.Length == 0 ? Usual : words)
            Save(Kinds.TryGetValue(word, out var draw) ? draw() : Figures(key => key.StartsWith(word)), folder, word);
        return 0;
    }

    private static void Save(SKBitmap picture, string folder, string name)
    {
        string file = Path.Combine(folder, name + ".png");
        using (picture)
        using (var data = picture.Encode(SKEncodedImageFormat.Png, 90)) File.WriteAllBytes(file, data.ToArray());
        Console.WriteLine($"{file} {new FileInfo(file).Length / 1024} KB");
    }

    private static SKBitmap Figures(Func<string, bool> wanted)
    {
        using var host = new HeadlessHost();
        string[] keys = host.Run(() =>
        {
            FigureTemplates.Register(AssetCatalog.Current);
            return FigureTemplates.Models.Select(model => model.Name).Where(wanted).ToArray();
        });
        return Table(host, keys.Length, Math.Min(8, keys.Length), (i, at) =>
        {
            var model = AssetCatalog.Current.Make(keys[i]);
            model.Position = at;
            model.Angles = new(0, 14, 0);
            model.Scale = new(Math.Min(1, 2.3f / model.Find("Blood")!.Position.Y));
            return keys[i];
        });
    }

    /// <summary>A fight with ten fighters: once as drawn on a computer without a graphics card, and once in the best quality.</summary>
    private static SKBitmap Fight()
    {
        var sheet = new SKBitmap(1440, 1280);
        using var canvas = new SKCanvas(sheet);
        for (int fine = 0; fine < 2; fine++)
        {
            using var host = new HeadlessHost();
            host.Run(Bench.TenFighters);
            using var window = GameWindow.Offscreen(fine: fine > 0);
            for (int frame = 0; frame < 3; frame++) window.Frame(host, .1);
            using var shot = window.Screenshot();
            using var image = SKImage.FromBitmap(shot);
            canvas.DrawImage(image, fine * 720, 0, new SKSamplingOptions());
        }
        return sheet;
    }

    /// <summary>Heroes as screens show them, one of each camp.</summary>
    private static SKBitmap Stages()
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
                var shown = camera.Get<RenderView>()!;
                (shown.Width, shown.Height) = (720, 800);
                return shown;
            });
            host.Advance(200);
            using var window = GameWindow.Offscreen(fine: true);
            using var photo = window.RenderPhoto(host, view);
            using var image = SKImage.FromBitmap(photo);
            canvas.DrawImage(image, SKRect.Create(i * Width, 0, Width, Height),
                new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), null);
        }
        return sheet;
    }

    private static SKBitmap Clips()
    {
        (string Hero, string Clip, double At)[] all =
        [
            ("hero30001", "Wait", 0), ("hero30001", "Show", .45), ("hero30001", "BeAttack", .08), ("hero30001", "Jump", .02),
            ("hero30001", "JumpB", .2), ("hero30001", "Attack", .22), ("hero30001", "Attack", .32), ("hero30301", "Shoot", .42),
            ("hero30502", "Cast", .62), ("hero30502", "Cast", .72), ("hero30001", "Ultimate", .8), ("hero30001", "Ultimate", 1.14),
            ("hero30001", "Death", .18), ("hero30001", "Death", .5), ("hero30001", "Victory", .22), ("hero30001", "Victory", .9),
        ];
        using var host = new HeadlessHost();
        host.Run(() => FigureTemplates.Register(AssetCatalog.Current));
        return Table(host, all.Length, 8, (i, at) =>
        {
            var model = AssetCatalog.Current.Make(all[i].Hero);
            model.Position = at;
            model.Angles = new(0, 14, 0);
            var animator = model.Get<Animator>()!;
            animator.Speed = 0;
            animator.PlayFrom("Wait", 0);
            animator.PlayFrom(all[i].Clip, all[i].At / animator.Set.Clips[all[i].Clip].Length);
            return $"{all[i].Clip} {all[i].At}";
        });
    }

    private static IEnumerable<string> IconNames() => Content.Icons.Photographs.IconNames;

    private static string[] FigureNames()
    {
        using var host = new HeadlessHost();
        return host.Run(() =>
        {
            return FigureTemplates.Models.Select(model => model.Name).ToArray();
        });
    }

    private static SKBitmap Photos(string[] names, int width, int columns)
    {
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
            int height = width * photo.Height / photo.Width, rows = (names.Length + columns - 1) / columns;
            sheet ??= new SKBitmap(columns * (width + 8), rows * (height + 24));
            if (canvas == null) (canvas = new SKCanvas(sheet)).Clear(new(0xFFA8C0E8));
            float x = i % columns * (width + 8) + 4, y = i / columns * (height + 24) + 2;
            using var image = SKImage.FromBitmap(photo);
            canvas.DrawImage(image, SKRect.Create(x, y, width, height), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), null);
            Caption(host, canvas, names[i], x + width / 2, y + height + 2);
        }
        Console.WriteLine($"{names.Length} photographs, {started.Elapsed.TotalMilliseconds / names.Length:0.0} ms each");
        canvas?.Dispose();
        return sheet!;
    }

    /// <summary>Arranges objects in rows in front of a distant camera.</summary>
    private static SKBitmap Table(HeadlessHost host, int count, int columns, Func<int, Vector3, string> add)
    {
        const float Wide = 2.25f, Tall = Wide * High / Cell;
        int rows = (count + columns - 1) / columns;
        string[] names = new string[count];
        host.Run(() =>
        {
            for (int i = 0; i < count; i++)
            {
                var at = new Vector3((i % columns - (columns - 1) / 2f) * Wide, ((rows - 1) / 2f - i / columns) * Tall - 1.05f, 0);
                names[i] = add(i, at);
                Blob.Make(null).Position = at;
            }
            var eye = new SceneObject("eye") { Position = new(0, 7, 60) };
            eye.LookAt(default);
            float high = rows * Tall;
            eye.Add(new Camera
            {
                FieldOfView = 2 * MathF.Atan(high / 2 / eye.Position.Length()) * 180 / MathF.PI, Near = 40, Far = 80,
                Look = new SceneLook { Ink = .00034f, Sky = [new(0, 0xBFE0FF), new(1, 0xFFE9C8)] },
            });
        });
        host.Advance(300);
        using var window = GameWindow.Offscreen(columns * Cell, rows * High, fine: true, onlyWorld: true);
        window.Frame(host, 0);
        var shot = window.Screenshot();
        using var canvas = new SKCanvas(shot);
        for (int i = 0; i < count; i++) Caption(host, canvas, names[i], (i % columns + .5f) * Cell, (i / columns + 1) * High - 18);
        return shot;
    }

    private static void Caption(HeadlessHost host, SKCanvas canvas, string text, float middle, float top, uint color = 0xFF3A2A4E) => host.Run(() =>
    {
        var block = TextBlock.Make(text, new TextStyle { Size = 12, Color = new(color) });
        block.Draw(canvas, middle - block.Size.Width / 2, top);
    });
}
