namespace Toybox.Client;

/// <summary>
/// The line-ups: which heroes fight in each battle mode, and in which formation. Screens count the formations from 0, the records
/// from 1. Saves have no idempotency key: with one, the server could answer a repeated save with its stored reply,
/// without replacing the line-up that was saved in between.
/// </summary>
public sealed partial class NetworkMgr
{
    /// <summary>Helpers aren't used, but a line-up must have five places for them.</summary>
    private static string[] NoHelpers => ["", "", "", "", ""];

    /// <summary>The line-up of each mode that was sent last.</summary>
    private readonly Dictionary<E_BATTLE_STAGE, HttpFormationData> lastSent = [];

    /// <summary>Modes whose last save has no reply yet. They are saved again after reconnecting.</summary>
    private readonly HashSet<E_BATTLE_STAGE> unconfirmed = [];

    /// <summary>The number of a formation in the records, which count from 1. A negative id means the first one.</summary>
    private static int NumberInRecords(int formID) => Math.Max(1, formID + 1);

    private IEnumerable<Func<Task>> SavesToRepeat => unconfirmed.Select(stage => (Func<Task>)(() => SaveAgain(stage)));

    /// <summary>Reads the line-ups of all modes.</summary>
    public async Task GetAllFormation()
    {
        m_HttpFormationData ??= [];
        foreach (var formation in await Fetch<List<HttpFormationData>>("formation.Formation"))
        {
            var stage = (E_BATTLE_STAGE)formation.battlefieldId;
            // Until a save is confirmed, the server may still have the old line-up.
            if (!unconfirmed.Contains(stage)) m_HttpFormationData[stage] = formation;
        }
    }

    /// <summary>
    /// Saves the line-up of one mode. Returns null when the server refused, and restores the old
    /// line-up. During the request, and when the server can't be reached, screens show the new line-up.
    /// </summary>
    public async Task<HttpFormationData?> saveFormation(int formID, string[] uids, int battleStage)
    {
        var stage = (E_BATTLE_STAGE)battleStage;
        // The cache that the screens read, so each change of it is visible at once.
        var lineUps = m_HttpFormationData!;
        var oldLineUp = lineUps.GetValueOrDefault(stage);
        var newLineUp = new HttpFormationData
        {
            battlefieldId = battleStage, formationId = NumberInRecords(formID), heros = [.. uids], helpers = oldLineUp?.helpers ?? NoHelpers,
        };
        // When a save is confirmed, the server's record takes the place of the object that was sent. Until then it is the same object.
        bool isOldUnconfirmed = oldLineUp != null && oldLineUp == lastSent.GetValueOrDefault(stage);
        lineUps[stage] = lastSent[stage] = newLineUp;
        unconfirmed.Add(stage);
        var stored = await TryFetch<HttpFormationData>("formation.updateformation", newLineUp);
        // The old line-up may never have reached the server either, so ask which one it has.
        if (stored == null && isOldUnconfirmed)
            oldLineUp = (await Fetch<List<HttpFormationData>>("formation.Formation")).Find(formation => formation.battlefieldId == battleStage);
        // If the line-up was changed again meanwhile, this reply is outdated.
        if (lastSent[stage] != newLineUp) return stored;
        unconfirmed.Remove(stage);
        if ((stored ?? oldLineUp) is { } validLineUp) lineUps[stage] = validLineUp;
        else lineUps.Remove(stage);
        return stored;
    }

    /// <summary>
    /// Saves a line-up while the player waits. If that fails, he sees the
    /// reason. Nothing changes until the server has accepted the line-up.
    /// </summary>
    public Task<bool> CommitFormation(int formID, string[] uids, E_BATTLE_STAGE stage)
    {
        var lineUp = new HttpFormationData { battlefieldId = (int)stage, formationId = NumberInRecords(formID), heros = uids, helpers = NoHelpers };
        // An older line-up must not be sent after this one.
        unconfirmed.Remove(stage);
        return Requests.Run("formation.updateformation", lineUp, reply =>
        {
            // Also in lastSent, so that the reply to an older save counts as outdated.
            m_HttpFormationData![stage] = lastSent[stage] = Read<HttpFormationData>(reply.data!.Value);
            return Task.CompletedTask;
        }, wait: true, hasKey: false);
    }

    /// <summary>Copies a line-up to several modes.</summary>
    public Task<bool> SyncFormation(int formID, string[] uids, int[] battleStages)
    {
        int formationId = NumberInRecords(formID);
        var request = new HttpFormationData2 { battlefieldIds = battleStages, formationId = formationId, heros = uids };
        // Older line-ups must not be sent after this one.
        unconfirmed.ExceptWith(battleStages.Select(static stage => (E_BATTLE_STAGE)stage));
        return Requests.Run("formation.syncformation", request, _ =>
        {
            foreach (int stage in battleStages)
            {
                if (!m_HttpFormationData!.TryGetValue((E_BATTLE_STAGE)stage, out var formation))
                    m_HttpFormationData[(E_BATTLE_STAGE)stage] = formation = new() { battlefieldId = stage, helpers = NoHelpers };
                formation.formationId = formationId;
                formation.heros = [.. uids];
            }
            return Task.CompletedTask;
        }, wait: true, "同步阵容失败:", "同步阵容成功", hasKey: false);
    }

    /// <summary>The line-up of a mode; one that was never saved starts as a copy of the story's.</summary>
    public Task<HttpFormationData> getFormation(int battlefieldId)
    {
        if (m_HttpFormationData!.TryGetValue((E_BATTLE_STAGE)battlefieldId, out var saved)) return Task.FromResult(saved);
        var story = m_HttpFormationData[E_BATTLE_STAGE.Story];
        return Task.FromResult(new HttpFormationData
        {
            battlefieldId = battlefieldId, formationId = story.formationId, heros = [.. story.heros], helpers = [.. story.helpers],
        });
    }

    private Task SaveAgain(E_BATTLE_STAGE stage)
    {
        // The player may have saved another line-up by now.
        if (!unconfirmed.Contains(stage)) return Task.CompletedTask;
        var lineUp = m_HttpFormationData![stage];
        return saveFormation(lineUp.formationId - 1, lineUp.heros, (int)stage);
    }
}
