using Main;

namespace Toybox.Client;

/// <summary>
/// Tells the hub where the town's camera is. The camera's animation calls the public methods by their names: it rests in
/// area A (the home area) or B (the trials), and moves from A to B and back.
/// </summary>
public sealed class CameraEventListener : SceneComponent
{
    /// <summary>The animation's speed factor. It is negative while a move that was interrupted runs backwards.</summary>
    private const string SpeedFactor = "SpeedCtrl";

    /// <summary>The hub; null until it has been opened.</summary>
    public StartUI? ui;
    public Animator? ani;

    protected override void OnWake() => ani = Object.Get<Animator>();

    // These two events are at the start of a move, so they also come at the end of a move that runs backwards.
    public void AtoBStart() => EndBackwardMove("A");
    public void BtoAStart() => EndBackwardMove("B");
    public void AtoBComplete() { }
    public void BtoAComplete() { }
    public void inA() => ui?.changeScene(StartUI.HomeArea);
    public void inB() => ui?.changeScene(StartUI.TrialsArea);

    private void EndBackwardMove(string restingState)
    {
        if (ani == null || ani.GetNumber(SpeedFactor) >= 0) return;
        ani.SetNumber(SpeedFactor, 1);
        ani.Play(restingState);
    }
}
