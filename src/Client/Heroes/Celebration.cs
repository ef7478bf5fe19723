namespace Toybox.Client;

/// <summary>Effects and sounds for something that the player has just improved.</summary>
internal static class Celebration
{
    private const int BurstMs = 1000;

    /// <summary>Shows a short effect at the centre of an element.</summary>
    public static void Burst(UiObject target, string effect, string? sound = null, float scale = 1)
    {
        if (sound != null) UiStage.Current.PlaySound(sound);
        // The effect is placed on the canvas, where a scaled element has another size.
        UIMgr.Ins.CreateVFX(effect, target, new Vector3(scale), target.Size * target.scale / 2, BurstMs).Forget("an effect");
    }

    /// <summary>
    /// Calls <paramref name="celebrate"/> as soon as no other view covers the target, because a reward window may still be open above it.
    /// Does nothing if the target is closed before that.
    /// </summary>
    public static void WhenSeen(UiObject target, Action celebrate) => Wait(target, celebrate).Forget("a celebration");

    private static async Task Wait(UiObject target, Action celebrate)
    {
        await GameTask.WaitUntil(() => !target.IsOnStage || !UIMgr.Ins.ViewsOver(target).Any());
        if (target.IsOnStage) celebrate();
    }
}
