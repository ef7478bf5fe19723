namespace Toybox.Client;

public sealed partial class NetworkMgr
{
    /// <summary>
    /// The end of a story fight: reports a victory, and shows how it went. False when the server has not taken the report; then
    /// nothing is shown.
    /// </summary>
    /// <param name="closing">The result is shown only after this.</param>
    public async Task<bool> finishStage(bool isWin, Task? closing = null)
    {
        if (isWin && await FinishStageReward() == null) return false;
        if (closing != null) await closing;
        Screens.ShowBattleResult(isWin);
        if (isWin) enterNewStage = true;
        return true;
    }

    /// <summary>Reports that the present stage was won; gives its rewards, or nothing when the server refused.</summary>
    public async Task<List<HttpResultItem>?> FinishStageReward() =>
        m_HttpStageReward = await TryFetch<List<HttpResultItem>>("hangon.FinishStage", new { m_HttpAfkCheck!.stageId, success = true });
}
