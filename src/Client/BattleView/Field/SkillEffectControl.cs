namespace Toybox.Client;

/// <summary>What a visual effect does besides its animation: it shakes the camera, plays a sound, and removes itself.</summary>
public sealed class SkillEffectControl : SceneComponent
{
    private const int DefaultLifeMs = 5000;

    /// <summary>How far the camera shakes.</summary>
    public float ShockLevel = .5f;

    /// <summary>When the camera shakes, in milliseconds after the effect's start.</summary>
    public int[] ShockTime = [];
    public string audioClip = "";
    /// <summary>In milliseconds; 0 for the default.</summary>
    public int aliveTime = DefaultLifeMs;

    /// <summary>Whether the owner removes the effect, so that it doesn't remove itself.</summary>
    public bool IsHeld { get; set; }

    protected override void OnStart()
    {
        foreach (int moment in ShockTime) Tween.Wait(moment / 1000.0, () => BattleCameraControl.onShock(ShockLevel)).On(this);
        if (!IsHeld) Tween.Wait((aliveTime > 0 ? aliveTime : DefaultLifeMs) / 1000.0, Object.Destroy).On(this);
        SoundManager.inst.Play(_eSoundLayer.Effect, audioClip);
    }

    protected override void OnDestroyed() => Tween.KillAll(this);
}
