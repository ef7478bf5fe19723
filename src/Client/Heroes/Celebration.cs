namespace Toybox.Client;

internal static class Celebration
{
    private const int BurstMs = 1000;

    /// <summary>Shows an effect at the centre of an element that has just improved.</summary>
    public static void Burst(UiObject target, string effect, string? sound = null, float scale = 1)
    {
        if (sound != null) UiStage.Current.PlaySound(sound);
        UIMgr.Ins.CreateVFX(effect, target, new Vector3(scale), target.Size * target.scale / 2, BurstMs).Forget("an effect");
    }

    /// <summary>
    /// Celebrates only when the player sees the target again, because a reward
    /// window may still cover it. Does nothing when the target is gone by then.
    /// </summary>
    public static void WhenSeen(UiObject target, Action celebrate) => Wait(target, celebrate).Forget("a celebration");

    private static async Task Wait(UiObject target, Action celebrate)
    {
        await GameTask.WaitUntil(() => !target.IsOnStage || !UIMgr.Ins.ViewsOver(target).Any());
        if (target.IsOnStage) celebrate();
    }
}
