using SkiaSharp;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Scenes;

/// <summary>Plays a scene without a window, on a clock that stands still between the steps.</summary>
public sealed class ScenePlayer : IDisposable
{
    // Long enough for dialogs to open and for lists to stop moving.
    private const double SettleMs = 600;

    public ScenePlayer(GalleryScene scene, int? height = null)
    {
        scene.Run(ms => Host.Advance(ms));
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

    public void Check(string when)
    {
        if (Host.Log.Errors.FirstOrDefault() is { } error) throw new SceneException($"Error while {when}: {error}", error.Exception);
    }

    public SKImage Picture(float scale = 1) => Host.Run(() => UiStage.Current.Picture(scale));

    public void Dispose() => Host.Dispose();
}

public sealed class SceneException(string message, Exception? inner) : Exception(message, inner);
