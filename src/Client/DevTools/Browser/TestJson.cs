using Shop;

namespace Toybox.Client;

/// <summary>./dev run --config-browser: reloads the tables and opens their browser when a scene has this component.</summary>
public sealed class TestJson : SceneComponent
{
    public bool loaded;

    /// <summary>Adds the component to the scene after the login, because some windows in the browser need a logged-in player.</summary>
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
        // Connects the layouts of the package "Shop", to which the browser belongs, with their classes.
        ShopBinder.BindAll();
        UIMgr.Ins.OpenView<ATestHuiZong>();
    }
}
