namespace Toybox.Client;

/// <summary>What an effect does besides its visuals: it shakes the camera, plays a sound, and removes itself.</summary>
public sealed class SkillEffectControl : SceneComponent
{
    private const int UsualLife = 5000;

    public float ShockLevel = .5f;

    /// <summary>When the camera shakes, in milliseconds after the effect's start.</summary>
    public int[] ShockTime = [];
    public string audioClip = "";
    public int aliveTime = UsualLife;

    /// <summary>The owner removes the effect.</summary>
    public bool IsHeld { get; set; }

    protected override void OnStart()
    {
        foreach (int moment in ShockTime) Tween.Wait(moment / 1000.0, () => BattleCameraControl.onShock(ShockLevel)).On(this);
        if (!IsHeld) Tween.Wait((aliveTime > 0 ? aliveTime : UsualLife) / 1000.0, Object.Destroy).On(this);
        SoundManager.inst.Play(_eSoundLayer.Effect, audioClip);
    }

    protected override void OnDestroyed() => Tween.KillAll(this);
}
