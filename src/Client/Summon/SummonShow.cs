namespace Toybox.Client;

/// <summary>The animations and sounds of a summon in the town: the portal charges, then each hero steps out of his card.</summary>
internal sealed class SummonShow(StartMgr town)
{
    /// <summary>The time of the flash and the end of the portal's animation.</summary>
    private const double PortalFlashMs = 2700, PortalMs = 3000;
    /// <summary>
    /// Times in a hero's timeline: the card appears, he lands, he calls, and his name can be shown. The landing has a white flash, which is over
    /// when he calls.
    /// </summary>
    private const double CardMs = 1200, LandingMs = 2400, CallMs = 2650, RevealMs = 3000;

    /// <summary>The factor for the camera's field of view when it is closest to the portal.</summary>
    private const float ClosestView = .62f;

    /// <summary>The scene with the hero who is shown now.</summary>
    private SceneObject? summonTP;
    /// <summary>The movement of the camera towards the portal.</summary>
    private Tween? approach;
    /// <summary>The camera's normal field of view; null while it isn't changed.</summary>
    private float? normalView;

    /// <summary>Plays the animation of the portal, before the first hero appears.</summary>
    /// <param name="best">The quality of the best hero; it decides the colour of the light.</param>
    public async Task playSummonVfx(RoleQuality best, CancellationToken cancel)
    {
        if (town.summonProVfx is { } portal)
        {
            // The scene has a light for each quality, named Q1 to Q7.
            foreach (var light in portal.Children) light.Active = light.Name == $"Q{(int)best}";
            portal.Active = true;
        }
        ApproachPortal();
        Play("summon_charge");
        await GameTask.Delay(PortalFlashMs, cancel);
        Play("summon_flash");
        await GameTask.Delay(PortalMs - PortalFlashMs, cancel);
    }

    /// <summary>Completes when the hero's card can be shown.</summary>
    /// <param name="isQuick">
    /// For a common hero whom the player already has: the card can be shown immediately. The player may tap through several of them in a second,
    /// and so many flashes could cause a seizure. So the timeline starts after the flash.
    /// </param>
    public async Task playTimeline(RoleProperties hero, bool isQuick, CancellationToken cancel)
    {
        var timeline = OpenTimeline(hero);
        // Begins with a white light that fades out. The first hero always needs it, because the portal ends in white.
        bool isFirst = town.summonProVfx is { Active: true };
        if (isFirst || !isQuick) Show(town.summonBurstVfx, isShown: true);
        if (isQuick)
        {
            // If he appears between quick taps, he doesn't even move, because that would flicker too.
            double startMs = UiStage.Current.IsTappedQuickly ? RevealMs : CallMs;
            timeline?.PlayFrom(timeline.State, startMs / 1000 / timeline.Clip.Length);
            Play("summon_card");
            Play(CheerSoundOf(hero));
            return;
        }
        Play("sfx_light");
        await GameTask.Delay(CardMs, cancel);
        Play("summon_card");
        await GameTask.Delay(LandingMs - CardMs, cancel);
        Play("summon_flash");
        if (hero.Quality == RoleQuality.史诗) Play("summon_rare");
        else if (hero.Quality > RoleQuality.史诗) Play("jingle_rare");
        await GameTask.Delay(CallMs - LandingMs, cancel);
        Play(CheerSoundOf(hero));
        await GameTask.Delay(RevealMs - CallMs, cancel);
    }

    /// <summary>Removes the hero and the effects, and shows the town again.</summary>
    public void clearSummonGo()
    {
        approach?.Kill();
        if (normalView is { } view && town.mainCamera is { } camera) camera.FieldOfView = view;
        normalView = null;
        Show(town.summonProVfx, isShown: false);
        Show(town.summonBurstVfx, isShown: false);
        if (summonTP.IsNullOrDestroyed()) return;
        Show(town.mainCamera?.Object, isShown: true);
        // The object is destroyed only at the end of the frame, so it is hidden first.
        summonTP.Active = false;
        summonTP.Destroy();
        summonTP = null;
    }

    private void ApproachPortal()
    {
        if (town.mainCamera is not { } camera) return;
        float view = normalView ??= camera.FieldOfView;
        approach = Tween.Run(view, view * ClosestView, PortalMs / 1000, angle => camera.FieldOfView = angle).With(Ease.QuadIn);
    }

    /// <summary>
    /// Opens the scene with the hero's own animation, his timeline. Null for a hero without one; his card is then shown in front of the portal.
    /// </summary>
    private Animator? OpenTimeline(RoleProperties hero)
    {
        if (!AssetCatalog.Current.HasTemplate(hero.Timeline)) return null;
        var stage = summonTP = AssetCatalog.Current.Make(hero.Timeline);
        var stars = stage.Children.Where(static part => part.Name == "Star");
        foreach (var (i, star) in stars.Index()) star.Active = i < hero.star;
        // The timeline has its own camera.
        Show(town.mainCamera?.Object, isShown: false);
        var timeline = stage.Get<Animator>()!;
        timeline.Finished += _ => timelineStopped(stage);
        return timeline;
    }

    /// <summary>From now on the hero, who is the first child, only moves a little.</summary>
    private static void timelineStopped(SceneObject stage) => stage.Children[0].Get<Animator>()?.Play("UIWait");

    /// <summary>There is a sound for each combination of camp and class.</summary>
    private static string CheerSoundOf(RoleProperties hero) => $"joy_{(int)hero.Camp}{(int)hero.Type}";

    private static void Play(string sound) => SoundManager.inst.Play(_eSoundLayer.Effect, sound);

    private static void Show(SceneObject? thing, bool isShown)
    {
        if (!thing.IsNullOrDestroyed()) thing.Active = isShown;
    }
}
