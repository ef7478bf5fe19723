namespace Toybox.Client;

/// <summary>Reports the fights of the story.</summary>
public sealed partial class NetworkMgr
{
    /// <summary>
    /// The end of a story fight: reports a victory, then shows the result. Returns
    /// false when the server didn't accept the report; nothing is shown then.
    /// </summary>
    /// <param name="stageId">The stage that was fought. The player may have reached a later one by now.</param>
    /// <param name="closingScene">The scene that ends the fight. The result is shown after it.</param>
    public async Task<bool> finishStage(bool isWin, int stageId, Task? closingScene = null)
    {
        if (isWin && await FinishStageReward(stageId) == null) return false;
        if (closingScene != null) await closingScene;
        Screens.ShowBattleResult(isWin);
        if (isWin) enterNewStage = true;
        return true;
    }

    /// <summary>Reports a won stage and returns its rewards; null when the server refused.</summary>
    public async Task<List<HttpResultItem>?> FinishStageReward(int stageId)
    {
        var reply = await rpcRes("hangon.FinishStage", Json.Write(new { stageId, success = true }));
        if (reply.code == httpRes.Ok) return m_HttpStageReward = Read<List<HttpResultItem>>(reply.data!.Value);
        // A player at a later stage has already won this one: the report arrived, but its reply was lost.
        if ((await CheckAfkList()).stageId > stageId) return m_HttpStageReward = [];
        Requests.ReportFailure(failure: "", reply.msg, showsErrors: true);
        return m_HttpStageReward = null;
    }
}
