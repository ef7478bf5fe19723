using Toybox.Client;

namespace Main;

/// <summary>Shown when the result of a fight couldn't be reported. The player can retry or leave, so he never gets stuck in a battle.</summary>
public partial class FightOverUI
{
    private FightResult unreportedResult = null!;

    public override void onStart()
    {
        base.onStart();
        m_leave.onClick.Add(Leave);
        m_retry.onClick.Add(Retry);
    }

    public void onOpened(FightResult result)
    {
        unreportedResult = result;
        m_dialog.SetScale(.6f, .6f);
        m_dialog.AnimateScale(Vector2.One, .25).With(Ease.BackOut).Unscaled();
    }

    private void Leave()
    {
        close();
        // The server may have accepted the report all the same, so the player's data is read again.
        NetworkMgr.inst.LeaveUnreported();
        StartMgr.inst.LeaveFight();
    }

    private async Task Retry()
    {
        close();
        // The closing animations of the fight are already over.
        await BattleControl.Inst.Report(unreportedResult, closing: Task.CompletedTask);
    }
}
