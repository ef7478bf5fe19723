using Main;

namespace Toybox.Client;

/// <summary>Hears from the town's camera where it is, and tells the hub.</summary>
public sealed class CameraEventListener : SceneComponent
{
    private const string Speed = "SpeedCtrl";

    /// <summary>The hub, as soon as it has been opened.</summary>
    public StartUI? ui;
    public Animator? ani;

    protected override void OnWake() => ani = Object.Get<Animator>();

    public void AtoBStart() => EndBackwards("A");
    public void BtoAStart() => EndBackwards("B");
    public void AtoBComplete() { }
    public void BtoAComplete() { }
    public void inA() => ui?.changeScene(1);
    public void inB() => ui?.changeScene(2);

    /// <summary>A flight that was turned back has come to its start: the camera rests where it came from.</summary>
    private void EndBackwards(string state)
    {
        if (ani == null || ani.GetNumber(Speed) >= 0) return;
        ani.SetNumber(Speed, 1);
        ani.Play(state);
    }
}
