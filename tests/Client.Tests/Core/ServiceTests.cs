/*
 * Runs the services of the game's start in a headless host, which each test gets anew and disposes
 * at its end. Most tests let callbacks append to a list or raise a counter, and then compare the
 * result with the exact expected sequence. Scenes, templates and services are made up on the spot,
 * so that their delays and failures are known. Code of the game is run through the host's Run,
 * Wait and Until, or after Enter.
 */
using Main;
using Toybox.Client;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The services of the game's start: start order, templates, scene changes, and the callbacks of a platform account.</summary>
public sealed class ServiceTests : IDisposable
{
    private readonly HeadlessHost host = new();

    [Fact]
    public void Services_start_by_their_order_and_those_with_the_same_order_in_parallel()
    {
        var log = new List<string>();
        var progress = new List<float>();
        host.Wait(() =>
        {
            var services = new StartServices(findsAll: false);
            // It is added first but has the higher order, so the log shows that the order decides
            // and not the sequence of the calls.
            services.Add(LoadingStep.GlobalInfo, "last", () => Start("last", ms: 0), order: 1);
            services.Add(LoadingStep.GlobalInfo, "slow", () => Start("slow", ms: 50));
            services.Add(LoadingStep.GlobalInfo, "quick", () => Start("quick", ms: 10));
            // It belongs to a step that isn't run, so it must appear neither in the log nor in the
            // count behind the progress.
            services.Add(LoadingStep.Scene, "of another step", () => Start("of another step", ms: 0));
            return services.Run(LoadingStep.GlobalInfo, progress.Add);
        });
        // Both services of the lower order begin before either ends, and the quick one ends first,
        // after 10 ms against 50. Only when both are done does the last one begin.
        Assert.Equal(["slow begins", "quick begins", "quick", "slow", "last begins", "last"], log);
        // Three services belong to the step, and each adds a third when it ends.
        Assert.Equal([1 / 3f, 2 / 3f, 1], progress);

        async Task Start(string name, int ms)
        {
            // Written before the first await, so it marks the moment of the start itself.
            log.Add(name + " begins");
            await GameTask.Delay(ms);
            log.Add(name);
        }
    }

    [Fact]
    public void Of_two_templates_with_the_same_name_the_first_is_kept_and_a_missing_one_is_an_error()
    {
        host.Wait(async () =>
        {
            AssetCatalog.Current.AddTemplate("stone", () => new("stone"), "Prefabs");
            var assets = ResourceManager.inst;
            assets.init();
            await assets.LoadLabelAssets("Prefabs");
            var first = assets.assetDictionary["stone"];
            // Another template with the name of the first.
            assets.assetLoadCompleted(new("stone", () => new("another"), []));
            Assert.Same(first, assets.assetDictionary["stone"]);
            Assert.Equal("stone", LoadingManager.inst.loadingName);
            // A label without assets must end normally; only asking for a missing template by name
            // throws, as the last line of this test shows.
            await assets.LoadLabelAssets("nothing has this label");
            Assert.Equal("stone", (await assets.instantiateObject("stone")).Name);
            await Assert.ThrowsAsync<MissingAssetException>(() => assets.instantiateObject("wood"));
        });
    }

    [Fact]
    public void The_progress_screen_closes_when_the_scene_is_loaded_or_has_failed_to_load()
    {
        host.Run(() =>
        {
            MainBinder.BindAll();
            // The recipe of a scene returns its progress. The second one fails on the way.
            AssetCatalog.Current.AddScene("garden", _ => [.5f]);
            AssetCatalog.Current.AddScene("ruin", _ => BuildRuin());
        });
        // Both scenes raise the same counter, so if it is still 1 at the end, the failed scene
        // never called back.
        int finished = 0;
        host.Run(() => GameSceneManager.inst.OpenScene("garden", () => finished++));
        Assert.True(host.Run(() => UIMgr.Ins.isOpen<LoadingView>()));
        host.Until(() => finished == 1);
        // The screen may close later than the callback comes, so this is a wait of its own.
        host.Until(() => !UIMgr.Ins.isOpen<LoadingView>());
        Assert.Contains(host.Run(() => SceneWorld.Current.Scenes), scene => scene is { Key: "garden", IsActive: true });

        host.Run(() => GameSceneManager.inst.OpenScene("ruin", () => finished++));
        // A failed scene gives no callback to wait for, so the end of loading is seen from the
        // manager's flag and the closed screen.
        host.Until(() => !GameSceneManager.inst.isLoading && !UIMgr.Ins.isOpen<LoadingView>());
        Assert.Equal(1, finished);
        Assert.Contains(host.Log.Errors, error => error.Message == "The roof is missing.");

        static IEnumerable<float> BuildRuin()
        {
            // An iterator runs only while it is enumerated, so the exception comes in the middle
            // of loading, after the first progress value, and not when the recipe is called.
            yield return .2f;
            throw new InvalidOperationException("The roof is missing.");
        }
    }

    [Fact]
    public void Platform_callbacks_report_the_user_and_the_outcome()
    {
        using var entered = host.Enter();
        var callback = new AcctSimpleCallback();
        const int AlreadyVerified = -1202, NotVerified = -1, OtherFailure = -5;
        var log = new List<string>();
        // The null checks turn a missing user into empty texts, which gives "user  " after the
        // logout.
        callback.dataAction += user => log.Add($"user {user?.extra?.id} {user?.extra?.isVerified}");
        callback.msgAction += message => log.Add($"{message.Code} {message.Message}");
        // Before a login, nothing is reported.
        callback.verifyCB.failure!(new(AlreadyVerified, "again"));
        callback.accountCB.success!(new(0, "welcome", new() { extra = new() { id = 42 } }));
        // Codes other than these two aren't reported either.
        callback.verifyCB.failure!(new(OtherFailure, "not reported"));
        // This code counts as a success: the user is reported again, now as verified, and then the
        // message. NotVerified, next, brings only its message.
        callback.verifyCB.failure!(new(AlreadyVerified, "again"));
        callback.verifyCB.failure!(new(NotVerified, "no"));
        callback.onLogoutCB.logout!(null);
        // A logout is reported as nobody, with code 0.
        Assert.Equal(["user 42 False", "0 welcome", "user 42 True", "-1202 again", "-1 no", "user  ", "0 "], log);
    }

    public void Dispose() => host.Dispose();
}
