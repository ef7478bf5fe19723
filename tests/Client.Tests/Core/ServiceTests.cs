using Main;
using Toybox.Client;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class ServiceTests : IDisposable
{
    private readonly HeadlessHost host = new();

    [Fact]
    public void Services_start_in_their_order_and_those_of_one_order_together()
    {
        var log = new List<string>();
        var progress = new List<float>();
        host.Wait(() =>
        {
            var services = new StartServices(findsAll: false);
            services.Add(LoadingStep.GlobalInfo, "last", () => Note("last", 0), order: 1);
            services.Add(LoadingStep.GlobalInfo, "slow", () => Note("slow", 50));
            services.Add(LoadingStep.GlobalInfo, "quick", () => Note("quick", 10));
            services.Add(LoadingStep.Scene, "other", () => Note("other", 0));
            return services.Run(LoadingStep.GlobalInfo, progress.Add);
        });
        Assert.Equal(["slow begins", "quick begins", "quick", "slow", "last begins", "last"], log);
        Assert.Equal([1 / 3f, 2 / 3f, 1], progress);

        async Task Note(string name, int ms)
        {
            log.Add(name + " begins");
            await GameTask.Delay(ms);
            log.Add(name);
        }
    }

    [Fact]
    public void The_first_template_of_a_name_stays_and_a_missing_one_fails()
    {
        host.Wait(async () =>
        {
            AssetCatalog.Current.AddTemplate("stone", () => new("stone"), "Prefabs");
            var assets = ResourceManager.inst;
            assets.init();
            await assets.LoadLabelAssets("Prefabs");
            var first = assets.assetDictionary["stone"];
            assets.assetLoadCompleted(new("stone", () => new("another"), []));
            Assert.Same(first, assets.assetDictionary["stone"]);
            Assert.Equal("stone", LoadingManager.inst.loadingName);
            await assets.LoadLabelAssets("nothing has this label");
            Assert.Equal("stone", (await assets.instantiateObject("stone")).Name);
            await Assert.ThrowsAsync<MissingAssetException>(() => assets.instantiateObject("wood"));
        });
    }

    [Fact]
    public void A_scene_opens_behind_a_progress_screen_which_also_goes_when_the_scene_is_broken()
    {
        host.Run(() =>
        {
            MainBinder.BindAll();
            AssetCatalog.Current.AddScene("garden", _ => [.5f]);
            AssetCatalog.Current.AddScene("ruin", _ => Ruin());
        });
        int finished = 0;
        host.Run(() => GameSceneManager.inst.OpenScene("garden", () => finished++));
        Assert.True(host.Run(() => UIMgr.Ins.isOpen<LoadingView>()));
        host.Until(() => finished == 1);
        host.Until(() => !UIMgr.Ins.isOpen<LoadingView>());
        Assert.Contains(host.Run(() => SceneWorld.Current.Scenes), scene => scene is { Key: "garden", IsActive: true });

        host.Run(() => GameSceneManager.inst.OpenScene("ruin", () => finished++));
        host.Until(() => !GameSceneManager.inst.isLoading && !UIMgr.Ins.isOpen<LoadingView>());
        Assert.Equal(1, finished);
        Assert.Contains(host.Log.Errors, error => error.Message == "The roof is missing.");

        static IEnumerable<float> Ruin()
        {
            yield return .2f;
            throw new InvalidOperationException("The roof is missing.");
        }
    }

    [Fact]
    public void The_platform_tells_who_and_how_it_went()
    {
        using var entered = host.Enter();
        var callback = new AcctSimpleCallback();
        var heard = new List<string>();
        callback.dataAction += user => heard.Add($"user {user?.extra?.id} {user?.extra?.isVerified}");
        callback.msgAction += news => heard.Add($"{news.Code} {news.Message}");
        callback.verifyCB.failure!(new(-1202, "again"));
        callback.accountCB.success!(new(0, "welcome", new() { extra = new() { id = 42 } }));
        callback.verifyCB.failure!(new(-5, "never told"));
        callback.verifyCB.failure!(new(-1202, "again"));
        callback.verifyCB.failure!(new(-1, "no"));
        callback.onLogoutCB.logout!(null);
        Assert.Equal(["user 42 False", "0 welcome", "user 42 True", "-1202 again", "-1 no", "user  ", "0 "], heard);
    }

    public void Dispose() => host.Dispose();
}
