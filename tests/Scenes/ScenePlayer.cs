using SkiaSharp;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Scenes;

/// <summary>Plays a scene without a window, on a clock that stands still between the steps.</summary>
public sealed class ScenePlayer : IDisposable
{
    // Long enough for dialogs to open and for lists to stop moving.
    private const double SettleMs = 600;

    /// <param name="height">The height of the canvas; null for that of the scene.</param>
    public ScenePlayer(GalleryScene scene, int? height = null)
    {
        scene.UseClock(ms => Host.Advance(ms));
        Host.Run(() =>
        {
            GameScreen.Current.Resize(Canvas.Width, height ?? scene.CanvasHeight);
            scene.Prepare();
        });
        Check("preparing");
    }

    public HeadlessHost Host { get; } = new();

    public void Play(SceneStep step)
    {
        try
        {
            Host.Run(step.Action);
            if (step.Condition != null) Host.Until(step.Condition, step.LimitMs, step.Name);
            Host.Advance(SettleMs);
        }
        catch (Exception e) when (e is not SceneException)
        {
            throw new SceneException($"Step \"{step.Name}\": {e.Message}", e);
        }
        Check($"step \"{step.Name}\"");
    }

    /// <summary>Throws if the game has logged an error.</summary>
    /// <param name="when">What the scene was doing, for the message.</param>
    public void Check(string when)
    {
        if (Host.Log.Errors.FirstOrDefault() is { } error) throw new SceneException($"Error while {when}: {error}", error.Exception);
    }

    public SKImage Picture(float scale = 1) => Host.Run(() => UiStage.Current.Picture(scale));

    public void Dispose() => Host.Dispose();
}

/// <summary>A step of a scene has failed.</summary>
public sealed class SceneException(string message, Exception? inner) : Exception(message, inner);
