namespace Toybox.Client;

internal static class Celebration
{
    private const int BurstMs = 1000;

    /// <summary>An effect over the middle of something that has just got better.</summary>
    public static void Burst(UiObject target, string effect, string? sound = null, float scale = 1)
    {
        if (sound != null) UiStage.Current.PlaySound(sound);
        UIMgr.Ins.CreateVFX(effect, target, new Vector3(scale), target.Size * target.scale / 2, BurstMs).Forget("an effect");
    }

    /// <summary>
    /// For what comes together with a reward, which would lie over it: waits until the player sees the target again. Nothing happens
    /// when it has gone meanwhile.
    /// </summary>
    public static void WhenSeen(UiObject target, Action celebrate) => Wait(target, celebrate).Forget("a celebration");

    private static async Task Wait(UiObject target, Action celebrate)
    {
        await GameTask.WaitUntil(() => !target.IsOnStage || !UIMgr.Ins.ViewsOver(target).Any());
        if (target.IsOnStage) celebrate();
    }
}
