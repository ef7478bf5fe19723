using Shop;

namespace Toybox.Client;

/// <summary>Reloads the tables and opens their browser, in every scene with this component.</summary>
public sealed class TestJson : SceneComponent
{
    public bool loaded;

    /// <summary>The shop windows in the browser need a logged-in player, so this waits for the login.</summary>
    public static async Task PlaceAfterLoading()
    {
        await GameTask.WaitUntil(static () => LoadingManager.inst.IsComplete);
        new SceneObject(nameof(TestJson)).Add<TestJson>();
    }

    protected override void OnStart() => Open().Forget();

    private async Task Open()
    {
        if (loaded) return;
        loaded = true;
        await JsonManager.initJsonInfos();
        ShopBinder.BindAll();
        UIMgr.Ins.OpenView<ATestHuiZong>();
    }
}
