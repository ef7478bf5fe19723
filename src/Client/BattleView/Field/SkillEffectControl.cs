namespace Toybox.Client;

/// <summary>What an effect does besides being seen: it shakes the camera, sounds, and ends.</summary>
public sealed class SkillEffectControl : SceneComponent
{
    private const int UsualLife = 5000;

    public float ShockLevel = .5f;

    /// <summary>Milliseconds after the effect's start.</summary>
    public int[] ShockTime = [];
    public string audioClip = "";
    public int aliveTime = UsualLife;

    /// <summary>Its owner ends it.</summary>
    public bool IsHeld { get; set; }

    protected override void OnStart()
    {
        foreach (int moment in ShockTime) Tween.Wait(moment / 1000.0, () => BattleCameraControl.onShock(ShockLevel)).On(this);
        if (!IsHeld) Tween.Wait((aliveTime > 0 ? aliveTime : UsualLife) / 1000.0, Object.Destroy).On(this);
        SoundManager.inst.Play(_eSoundLayer.Effect, audioClip);
    }

    protected override void OnDestroyed() => Tween.KillAll(this);
}
