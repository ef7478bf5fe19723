namespace Toybox.Client;

/// <summary>Applies the player's anti-aliasing setting while the camera that carries this component is active.</summary>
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
