/*
 * Plays a fight in a headless game with an offscreen window and saves pictures of it as one PNG
 * sheet. Run opens the formation screen, photographs it, taps the fight button, and then
 * alternates between taking a picture and advancing the game's time. Code that touches the game
 * goes through host.Run, while host.Until and host.Advance let its time pass. The order matters:
 * the stages must be prepared before the battle scene loads, and the formation screen must be open
 * before its view is used.
 */
using SkiaSharp;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.Tests;
using Toybox.UiKit;

namespace Toybox.Studio;

/// <summary>
/// ./dev film: pictures of a fight as players see it, without a server. The first picture shows the formation screen, the others the fight at
/// regular intervals.
/// </summary>
internal static class Film
{
    private const string Usage = "./dev film [--stage N[,N...]] [--scene map2] [--heroes 30001,10001,...] [--level N] [--formation 1] " +
        "[--height 1660] [--seed N] [--from MS] [--every MS] [--count N] [--scale .4] [--out FILE]";

    public static int Run(string[] words)
    {
        var options = new Dictionary<string, string>();
        for (int i = 0; i < words.Length; i += 2)
        {
            // Each name needs a value after it, so a last word without a partner, such as a lone
            // "--seed", shows the usage.
            if (!words[i].StartsWith("--") || i + 1 == words.Length)
            {
                Console.WriteLine(Usage);
                return 2;
            }
            // If a name is repeated, its last value counts.
            options[words[i][2..]] = words[i + 1];
        }
        int Number(string name, int byDefault) => options.TryGetValue(name, out string? text) ? int.Parse(text) : byDefault;
        // The invariant culture reads ".4" the same on computers that use a decimal comma.
        float scale = float.Parse(options.GetValueOrDefault("scale", ".4"), System.Globalization.CultureInfo.InvariantCulture);
        int[] heroes = [.. options.GetValueOrDefault("heroes", string.Join(',', ReferenceTeam.Starters)).Split(',').Select(int.Parse)];

        // Declared before the window, so that it is disposed after it.
        using var host = new HeadlessHost();
        host.Log.Written += static entry =>
        {
            if (entry.Level >= LogLevel.Warning) Console.WriteLine(entry);
        };
        using var window = GameWindow.Offscreen(height: Number("height", byDefault: 1280));
        int[] stages = [.. options.GetValueOrDefault("stage", "1").Split(',').Select(int.Parse)];
        host.Run(() =>
        {
            const int LevelOfStage = 0;
            OfflineGame.Prepare(stages[0], heroes, Number("level", byDefault: LevelOfStage));
            // Replaces the usual fight of the story, which has only one stage and reports to a server.
            BattleModes.Ins.Add(new MultiStageBattle(stages));
        });
        window.Layer = host.Run(static () => new StageLayer());
        host.Run(() => StartMgr.inst.LoadBattleScene(options.GetValueOrDefault("scene", OfflineGame.SceneKey), E_BATTLE_STAGE.Story));
        // The lines below use the view without a null check, so the screen must be open by then.
        host.Until(static () => UIMgr.Ins.isOpen<Main.ReadyUI>(), limitMs: 20_000, "the formation screen");
        // The game counts the formations from 0.
        host.Run(() => UIMgr.Ins.getView<Main.ReadyUI>()!.setFormID(Number("formation", byDefault: 1) - 1));
        host.Advance(ms: 2000);

        var pictures = new List<(string, SKImage)>();
        // Both frames last 0 seconds, so taking a picture doesn't move the fight on. With the
        // default scale, a height of 1280 becomes 512.
        void TakePicture(string name)
        {
            // The first frame requests the photos of heroes and items, and the second one shows them.
            window.Frame(host, seconds: 0);
            window.RenderAllPhotos(host);
            window.Frame(host, seconds: 0);
            using var shot = window.Screenshot();
            using var small = shot.Resize(new SKImageInfo((int)(shot.Width * scale), (int)(shot.Height * scale)),
                new SKSamplingOptions(SKCubicResampler.Mitchell));
            pictures.Add((name, SKImage.FromBitmap(small)));
        }
        TakePicture("ready");
        host.Run(() =>
        {
            // Seeded right before the tap, so that random numbers drawn while the screen loaded
            // don't change the fight. Without --seed the dice stay as they are.
            if (options.ContainsKey("seed")) Dice.Global.Seed((ulong)Number("seed", byDefault: 1));
            UIMgr.Ins.getView<Main.ReadyUI>()!.m_fightBtn.SimulateClick();
        });
        int msBetweenPictures = Number("every", byDefault: 500);
        // With the defaults, the pictures are taken 1000, 1500 and so on up to 6000 ms after the
        // tap. Their labels show the fight's own clock instead, or 0 if there is no fight.
        host.Advance(Number("from", byDefault: 1000));
        for (int i = 0; i < Number("count", byDefault: 11); i++)
        {
            TakePicture($"{host.Run(static () => BattleControl.Current?.Fight?.Now ?? 0)} ms");
            host.Advance(msBetweenPictures);
        }
        string file = options.GetValueOrDefault("out", "artifacts/film.png");
        // GetFullPath is needed for a bare name such as "film.png", which has no folder part that
        // could be created.
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(file))!);
        using var sheet = Sheet.Of(pictures);
        using var data = sheet.Encode(SKEncodedImageFormat.Png, quality: 90);
        using var stream = File.Create(file);
        data.SaveTo(stream);
        Console.WriteLine($"{file}  {sheet.Width} x {sheet.Height}");
        return 0;
    }
}
