namespace Toybox.Client;

/// <summary>Creates visual effects by their asset key. A missing key is logged once, and nothing is shown.</summary>
public sealed class FieldEffects
{
    private readonly HashSet<string> missing = [];

    public static FieldEffects Ins => GameContext.Current.Get<FieldEffects>();

    /// <param name="isHeld">Whether the effect stays until the caller removes it; otherwise it removes itself.</param>
    public SceneObject? Show(string key, SceneObject? parent, bool isHeld = false)
    {
        if (key.Length == 0 || parent.IsNullOrDestroyed()) return null;
        if (!AssetCatalog.Current.HasTemplate(key))
        {
            if (missing.Add(key)) Log.Error("技能释放特效失败Effect:" + key);
            return null;
        }
        var effect = AssetCatalog.Current.Make(key, parent);
        var control = effect.Get<SkillEffectControl>() ?? effect.Add<SkillEffectControl>();
        control.IsHeld = isHeld;
        return effect;
    }
}
