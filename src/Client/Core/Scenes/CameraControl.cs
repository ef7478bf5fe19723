namespace Toybox.Client;

/// <summary>Keeps the smooth edges of a camera's picture in line with the player's setting.</summary>
public sealed class CameraControl : SceneComponent
{
    protected override void OnEnabled()
    {
        GameSettings.Current.OnAntiAliasingChange += ChangeAntiAliasing;
        ChangeAntiAliasing();
    }

    protected override void OnDisabled() => GameSettings.Current.OnAntiAliasingChange -= ChangeAntiAliasing;

    public void ChangeAntiAliasing() => Detail.Current.Smooth = GameSettings.Current.antialiasing;
}
