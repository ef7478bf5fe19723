using Toybox.Client;

namespace Main;

/// <summary>The server has not heard how a fight went. The player tries again or leaves; nobody stays in a battle.</summary>
public partial class FightOverUI
{
    private FightResult unreported = null!;

    public override void onStart()
    {
        base.onStart();
        m_leave.onClick.Add(Leave);
        m_retry.onClick.Add(Retry);
    }

    public void onOpened(FightResult result)
    {
        unreported = result;
        m_dialog.SetScale(.6f, .6f);
        m_dialog.AnimateScale(Vector2.One, .25).With(Ease.BackOut).Unscaled();
    }

    private void Leave()
    {
        close();
        NetworkMgr.inst.LeaveUnreported();
        StartMgr.inst.LeaveFight();
    }

    private async Task Retry()
    {
        close();
        await BattleControl.Inst.Report(unreported, Task.CompletedTask);
    }
}
