namespace Toybox.Client;

internal static class Celebration
{
    private const int BurstMs = 1000;

    /// <summary>An effect over the middle of something that has just got better.</summary>
    public static void Burst(UiObject target, string effect, string? sound = null, float scale = 1)
    {
        if (sound != null) UiStage.Current.PlaySound(sound);
        UIMgr.Ins.CreateVFX(effect, target, new Vector3(scale), target.size * target.scale / 2, BurstMs).Forget("an effect");
    }
}
