using Shop;

namespace Toybox.Client;

/// <summary>Reads the tables anew and opens their browser, wherever a scene has this component.</summary>
public sealed class TestJson : SceneComponent
{
    public bool loaded;

    /// <summary>The shop windows in the browser need a player, so it comes after the login.</summary>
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
