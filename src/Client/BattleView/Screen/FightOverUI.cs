using Toybox.Client;

namespace Main;

/// <summary>
/// How a fight went, and the way back. Opened with a result, it says that the server has not heard of it: the player tries again
/// or leaves.
/// </summary>
public partial class FightOverUI
{
    private FightResult? unreported;

    public override void onStart()
    {
        base.onStart();
        m_confirm.onClick.Add(Leave);
        m_leave.onClick.Add(Leave);
        m_retry.onClick.Add(Retry);
    }

    public override void onOpened(object? customData)
    {
        base.onOpened(customData);
        unreported = customData as FightResult;
        m_state.selectedPage = customData switch { true => "won", false => "lost", FightResult => "failed", _ => "done" };
        m_dialog.SetScale(.6f, .6f);
        m_dialog.TweenScale(Vector2.One, .25).With(Ease.BackOut).Unscaled();
    }

    private void Leave()
    {
        close();
        StartMgr.inst.EndBattle();
    }

    private async Task Retry()
    {
        if (unreported is not { } result) return;
        close();
        await BattleControl.Inst.Report(result);
    }
}
