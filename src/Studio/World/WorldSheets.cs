using System.Numerics;
using SkiaSharp;
using Toybox.Content.Figures;
using Toybox.Content.Kit;
using Toybox.Desktop;
using Toybox.Engine;

namespace Toybox.Studio;

/// <summary>Sheets with pictures of everything in the toy world, to be looked at: figures, clips, icons.</summary>
internal static class WorldSheets
{
    private const int Cell = 180, High = 210;

    public static int Run(string[] words)
    {
        string folder = "artifacts/sheets";
        Directory.CreateDirectory(folder);
        foreach (string word in words.Length == 0 ? ["figures", "clips"] : words)
        {
            switch (word)
            {
                case "figures": Save(Figures(_ => true), folder, word); break;
                case "clips": Save(Clips(), folder, word); break;
                default: Save(Figures(key => key.StartsWith(word)), folder, word); break;
            }
        }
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
            return AssetCatalog.Current.TemplateKeys.Where(wanted).ToArray();
        });
        return Table(host, keys.Length, Math.Min(8, keys.Length), (i, at) =>
        {
            var model = AssetCatalog.Current.Make(keys[i]);
            model.Position = at;
            model.Angles = new(0, 14, 0);
            return keys[i];
        });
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

    /// <summary>Puts things in rows before a camera far away.</summary>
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
        using var window = GameWindow.Unseen(columns * Cell, rows * High, fine: true, hasNoBars: true);
        window.Frame(host, 0);
        var shot = window.Shot();
        using var canvas = new SKCanvas(shot);
        using var font = new SKFont(SKTypeface.Default, 13);
        using var ink = new SKPaint { Color = new(0xFF5A3A4E), IsAntialias = true };
        for (int i = 0; i < count; i++) canvas.DrawText(names[i], (i % columns + .5f) * Cell, (i / columns + 1) * High - 6, SKTextAlign.Center, font, ink);
        return shot;
    }
}
