using Main;

namespace Toybox.Client;

/// <summary>Shows the windows and messages of the network code in the UI.</summary>
public partial class NetworkScreensOnStage : NetworkScreens
{
    // A drawing order above all screens, for questions that the player must answer before the game can go on.
    private const int AboveAll = 120_000;

    // A request that follows a reply this quickly, without a new tap, counts as part of the same wait.
    private const double PauseSeconds = .1;

    private string? shownQuestion;
    private double waitingSince, waitedUntil = double.NegativeInfinity;

    // The overlay itself is asked every time, because it may have timed out and been opened again for another call.
    public override string? WaitingFor => UIMgr.Ins.isOpen<ConnectingUI>() ? UIMgr.Ins.getView<ConnectingUI>()!.m_rpcID : null;

    public override void OpenWait(string rpcID)
    {
        double now = GameClock.Current.RealTime;
        bool continuesLastWait = now - waitedUntil <= PauseSeconds && !UiStage.Current.HasNewTap;
        if (WaitingFor == null && !continuesLastWait) waitingSince = now;
        UIMgr.Ins.OpenView<ConnectingUI>(view => view.onOpened(rpcID, waitingSince));
    }

    public override void CloseWait()
    {
        waitedUntil = GameClock.Current.RealTime;
        UIMgr.Ins.CloseView<ConnectingUI>();
    }

    /// <summary>Called when the server has answered. The second tap of a double tap then doesn't repeat the request.</summary>
    public override void EndTap() => UiStage.Current.AnswerTap();

    public override void ShowToast(string text) => UIMgr.Ins.showToast(text);
    public override void ShowToast(List<HttpResultItem> rewards) => UIMgr.Ins.showToast(rewards);
    public override void ShowMessage(HttpResultItem reward) => MessageUI.Ins.AddMessage(reward);

    public override void ShowRewards(List<HttpResultItem> rewards)
    {
        // If the game was closed right after a claim, the rewards come again with the next login. They wait until the hub is open, because it
        // would cover the window, and no tap could close it.
        if (LoadingManager.inst is { IsComplete: false, onComplete: { } onLoaded })
        {
            onLoaded.On(this, () => ShowRewards(rewards));
            return;
        }
        // Rewards that arrive while the reward window is open are added to it.
        if (UIMgr.Ins.isOpen<RewardUI>()) rewards = [.. UIMgr.Ins.getView<RewardUI>()!.rewardList, .. rewards];
        UIMgr.Ins.openDialog<RewardUI>(view => view.onOpened(rewards));
    }

    public override void Confirm(string message, Action cancel, Action confirm)
    {
        shownQuestion = message;
        UIMgr.Ins.openCCWindow(message, cancel, confirm);
    }

    public override void AskToRestart(string message, Action quit, Action restart, bool canWait)
    {
        var window = AskAboveAll(message, quit, restart, "重新进入");
        if (canWait) return;
        // A tap beside the window would lead back into a game that no longer saves anything.
        window.m_closeButton.visible = false;
        UIMgr.Ins.dialogBgs[window].onClick.Clear();
    }

    public override void AskToUpdate(string message, Action quit) => AskAboveAll(message, quit, static () => { }, "继续游戏");

    public override void CloseConfirm()
    {
        // The window is shared, and may show another question by now.
        if (UIMgr.Ins.getView<ccWindow>() is { } window && window.m_msg.text == shownQuestion) window.close();
    }

    private ccWindow AskAboveAll(string message, Action quit, Action goOn, string goOnText)
    {
        shownQuestion = message;
        var window = UIMgr.Ins.openDialog<ccWindow>();
        window.DrawOrder = AboveAll;
        window.init(message, quit, goOn, "退出游戏", goOnText);
        return window;
    }
}
