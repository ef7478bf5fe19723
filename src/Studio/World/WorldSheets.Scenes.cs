using SkiaSharp;
using Toybox.Content;
using Toybox.Desktop;
using Toybox.Engine;

namespace Toybox.Studio;

// The big scenes, as players see them.
internal static partial class WorldSheets
{
    /// <summary>Both areas of the town, the camera between them, and the end of a flight to a house.</summary>
    private static SKBitmap Town(bool fine) => Moments("Menu", "CameraRig", fine, ("A", 0), ("AtoB", .5), ("B", 0), ("Bto4", 1));

    /// <summary>One picture for each state of an animator.</summary>
    private static SKBitmap Moments(string scene, string animated, bool fine, params (string State, double At)[] states)
    {
        using var host = new HeadlessHost();
        host.Wait(() =>
        {
            GameContent.AddToGame();
            return SceneWorld.Current.Load(scene, additive: false).Task;
        });
        host.Advance(4000);
        using var window = GameWindow.Unseen(fine: fine);
        var sheet = new SKBitmap(720 * states.Length, 1280);
        using var canvas = new SKCanvas(sheet);
        for (int i = 0; i < states.Length; i++)
        {
            host.Run(() =>
            {
                var animator = SceneWorld.Current.Find(animated)!.Get<Animator>()!;
                animator.PlayFrom(states[i].State, states[i].At);
                animator.Speed = 0;
            });
            host.Advance(1200);
            window.Frame(host, 0);
            using var shot = window.Shot();
            using var image = SKImage.FromBitmap(shot);
            canvas.DrawImage(image, i * 720, 0, new SKSamplingOptions());
        }
        return sheet;
    }
}
