using Main;

namespace Toybox.Client;

/// <summary>Tells the hub where the town's camera is, from its animation events.</summary>
public sealed class CameraEventListener : SceneComponent
{
    private const string Speed = "SpeedCtrl";

    /// <summary>The hub; null until it has been opened.</summary>
    public StartUI? ui;
    public Animator? ani;

    protected override void OnWake() => ani = Object.Get<Animator>();

    public void AtoBStart() => EndBackwards("A");
    public void BtoAStart() => EndBackwards("B");
    public void AtoBComplete() { }
    public void BtoAComplete() { }
    public void inA() => ui?.changeScene(1);
    public void inB() => ui?.changeScene(2);

    /// <summary>The camera's flight was reversed and has ended where it began: back to normal speed.</summary>
    private void EndBackwards(string state)
    {
        if (ani == null || ani.GetNumber(Speed) >= 0) return;
        ani.SetNumber(Speed, 1);
        ani.Play(state);
    }
}
