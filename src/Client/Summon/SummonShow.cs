namespace Toybox.Client;

/// <summary>The animations and sounds of a summon in the town: the portal charges, then each hero steps out of his card.</summary>
internal sealed class SummonShow(StartMgr town)
{
    // The times in the portal's animation and in a hero's timeline, in milliseconds.
    private const double PortalFlashMs = 2700, PortalMs = 3000;
    private const double QuickStartMs = 1000, CardMs = 1200, LandingMs = 2400, CallMs = 2650, RevealMs = 3000;

    /// <summary>The playback speed until the landing, for a hero whom the player already has.</summary>
    private const float QuickSpeed = 5;

    /// <summary>The factor for the camera's field of view when it is closest to the portal.</summary>
    private const float Closest = .62f;

    private SceneObject? summonTP;
    private Tween? approach;
    private float? restingView;

    /// <param name="best">The quality of the best hero; it decides the colour of the light.</param>
    public async Task playSummonVfx(RoleQuality best, CancellationToken cancel)
    {
        if (town.summonProVfx is { } portal)
        {
            foreach (var light in portal.Children) light.Active = light.Name == $"Q{(int)best}";
            portal.Active = true;
        }
        ApproachPortal();
        Play("summon_charge");
        await GameTask.Delay(PortalFlashMs, cancel);
        Play("summon_flash");
        await GameTask.Delay(PortalMs - PortalFlashMs, cancel);
    }

    /// <summary>Completes when the hero's card can be shown. For a quick reveal, that is immediately.</summary>
    public async Task playTimeline(RoleProperties hero, bool isQuick, CancellationToken cancel)
    {
        var timeline = OpenTimeline(hero);
        if (isQuick)
        {
            Play("summon_card");
            Hurry(timeline, hero, cancel).Forget("a quick reveal");
            return;
        }
        Show(town.summonBurstVfx, true);
        Play("sfx_light");
        await GameTask.Delay(CardMs, cancel);
        Play("summon_card");
        await GameTask.Delay(LandingMs - CardMs, cancel);
        Play("summon_flash");
        if (hero.Quality >= RoleQuality.史诗) Play(hero.Quality == RoleQuality.史诗 ? "summon_rare" : "jingle_rare");
        await GameTask.Delay(CallMs - LandingMs, cancel);
        Play(CheerSoundOf(hero));
        await GameTask.Delay(RevealMs - CallMs, cancel);
    }

    public void clearSummonGo()
    {
        approach?.Kill();
        if (restingView is { } view && town.mainCamera is { } eye) eye.FieldOfView = view;
        restingView = null;
        Show(town.summonProVfx, false);
        Show(town.summonBurstVfx, false);
        if (summonTP.IsNullOrDestroyed()) return;
        Show(town.mainCamera?.Object, true);
        summonTP.Active = false;
        summonTP.Destroy();
        summonTP = null;
    }

    private void ApproachPortal()
    {
        if (town.mainCamera is not { } eye) return;
        float view = restingView ??= eye.FieldOfView;
        approach = Tween.Run(view, view * Closest, PortalMs / 1000, angle => eye.FieldOfView = angle).With(Ease.QuadIn);
    }

    /// <summary>Null for a hero without a timeline; his card is then shown in front of the portal.</summary>
    private Animator? OpenTimeline(RoleProperties hero)
    {
        if (!AssetCatalog.Current.HasTemplate(hero.Timeline)) return null;
        var stage = summonTP = AssetCatalog.Current.Make(hero.Timeline);
        foreach (var (i, star) in stage.Children.Where(static part => part.Name == "Star").Index()) star.Active = i < hero.star;
        Show(town.mainCamera?.Object, false);
        var timeline = stage.Get<Animator>()!;
        timeline.Finished += _ => timelineStopped(stage);
        return timeline;
    }

    private static void timelineStopped(SceneObject stage) => stage.Children[0].Get<Animator>()?.Play("UIWait");

    private static async Task Hurry(Animator? timeline, RoleProperties hero, CancellationToken cancel)
    {
        if (timeline == null) return;
        timeline.PlayFrom(timeline.State, QuickStartMs / 1000 / timeline.Clip.Length);
        timeline.Speed = QuickSpeed;
        await GameTask.Delay((LandingMs - QuickStartMs) / QuickSpeed);
        if (cancel.IsCancellationRequested || timeline.Object.IsNullOrDestroyed()) return;
        timeline.Speed = 1;
        Play(CheerSoundOf(hero));
    }

    private static string CheerSoundOf(RoleProperties hero) => $"joy_{(int)hero.Camp}{(int)hero.Type}";

    private static void Play(string sound) => SoundManager.inst.Play(_eSoundLayer.Effect, sound);

    private static void Show(SceneObject? thing, bool isShown)
    {
        if (!thing.IsNullOrDestroyed()) thing.Active = isShown;
    }
}
