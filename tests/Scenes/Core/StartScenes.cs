using Main;
using Toybox.Client;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>The loading screen: progress, a failed step, and the start button.</summary>
public sealed class LoadingScene : ScreenScene<LoadingUI>
{
    private float progress;
    private Task retry = Task.CompletedTask;

    protected override void Steps()
    {
        Step("something is loaded", () =>
        {
            Open();
            LoadingManager.inst.loadingName = "hero10402";
            Screen.CreateLoadProgress(() => progress, ActionHandler.Create());
        });
        Step("half of it", () => progress = .5f);
        Step("it fails", () => retry = Screen.ShowFailure("商店：连接不上服务器"));
        Step("try again", () => Tap(Screen.m_retry));
        Until("it goes on", () => retry.IsCompleted && Screen.m_status.SelectedPage == "loading");
        // The page with the start button.
        Step("everything is there", () => Screen.m_status.SelectedPage = "server");
        Step("start", () => Tap(Screen.m_start));
        // The start button sets this, and the loading steps wait for it.
        Until("the game goes on", () => LoadingManager.inst.isSelectServer);
    }
}

/// <summary>The progress screen for a change to another scene.</summary>
public sealed class SceneProgressScene : ScreenScene<LoadingView>
{
    private int finished;

    protected override void Steps()
    {
        Step("half", () =>
        {
            Open();
            Screen.Init(() => finished++);
            Screen.onProgress!(.5f);
        });
        Step("all of it, reported twice", () =>
        {
            Screen.onProgress!(1);
            Wait(300);
            Screen.onProgress!(1);
        });
        Until("it ends once", () => finished == 1);
    }
}

/// <summary>The list of servers. No screen of the game opens it.</summary>
public sealed class ServerListScene : ScreenScene<CheckServerUI>
{
    protected override void Steps() => Step("some servers", () =>
    {
        Open();
        Screen.m_serverList.FillRow = (i, row) =>
        {
            var node = (ServerNode)row;
            node.m_title.text = $"玩具{"一二三四五"[i]}区";
            node.m_status.selectedIndex = i % 3;
            node.m_haveRole.selectedIndex = i == 0 ? 1 : 0;
            node.m_userLvText.text = "Lv 12";
        };
        Screen.m_serverList.numItems = 5;
    });
}
