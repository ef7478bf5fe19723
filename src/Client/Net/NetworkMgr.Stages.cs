namespace Toybox.Client;

public sealed partial class NetworkMgr
{
    /// <summary>
    /// The end of a story fight: reports a victory, and shows how it went. False when the server has not taken the report; then
    /// nothing is shown.
    /// </summary>
    /// <param name="stageId">The stage that was fought. The player may stand at a later one by now.</param>
    /// <param name="closing">The result is shown only after this.</param>
    public async Task<bool> finishStage(bool isWin, int stageId, Task? closing = null)
    {
        if (isWin && await FinishStageReward(stageId) == null) return false;
        if (closing != null) await closing;
        Screens.ShowBattleResult(isWin);
        if (isWin) enterNewStage = true;
        return true;
    }

    /// <summary>Reports that a stage was won; gives its rewards, or nothing when the server refused.</summary>
    public async Task<List<HttpResultItem>?> FinishStageReward(int stageId)
    {
        var reply = await rpcRes("hangon.FinishStage", Json.Write(new { stageId, success = true }));
        if (reply.code == httpRes.Ok) return m_HttpStageReward = Read<List<HttpResultItem>>(reply.data!.Value);
        // Who stands at a later stage has won this one, by a report whose answer was lost, and has its prizes.
        if ((await CheckAfkList()).stageId > stageId) return m_HttpStageReward = [];
        Requests.Failed("", reply.msg, isTold: true);
        return m_HttpStageReward = null;
    }
}
