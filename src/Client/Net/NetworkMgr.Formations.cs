namespace Toybox.Client;

/// <summary>
/// The line-ups. Screens count the layouts from 0, the records from 1. Saves have no idempotency key: with one, the
/// server could answer a repeated save with its stored reply, without replacing the line-up that was saved in between.
/// </summary>
public sealed partial class NetworkMgr
{
    private readonly Dictionary<E_BATTLE_STAGE, HttpFormationData> lastSaved = [];

    /// <summary>Modes whose last save has no reply yet. They are saved again after reconnecting.</summary>
    private readonly HashSet<E_BATTLE_STAGE> unsaved = [];

    private IEnumerable<Func<Task>> OwedSaves => unsaved.Select(stage => (Func<Task>)(() => SaveAgain(stage)));

    public async Task GetAllFormation()
    {
        m_HttpFormationData ??= [];
        foreach (var formation in await Fetch<List<HttpFormationData>>("formation.Formation"))
        {
            var stage = (E_BATTLE_STAGE)formation.battlefieldId;
            if (!unsaved.Contains(stage)) m_HttpFormationData[stage] = formation;
        }
    }

    /// <summary>
    /// Saves the line-up of one mode. Returns null when the server refused, and restores the old
    /// line-up. During the request, and when the server can't be reached, screens show the new line-up.
    /// </summary>
    public async Task<HttpFormationData?> saveFormation(int formID, string[] uids, int battleStage)
    {
        var stage = (E_BATTLE_STAGE)battleStage;
        var lineUps = m_HttpFormationData!;
        var known = lineUps.GetValueOrDefault(stage);
        var wanted = new HttpFormationData
        {
            battlefieldId = battleStage, formationId = Math.Max(1, formID + 1), heros = [.. uids], helpers = known?.helpers ?? ["", "", "", "", ""],
        };
        bool isKnownUnconfirmed = known != null && known == lastSaved.GetValueOrDefault(stage);
        lineUps[stage] = lastSaved[stage] = wanted;
        unsaved.Add(stage);
        var stored = await TryFetch<HttpFormationData>("formation.updateformation", wanted);
        // The line-up before this one may never have reached the server either.
        if (stored == null && isKnownUnconfirmed)
            known = (await Fetch<List<HttpFormationData>>("formation.Formation")).Find(formation => formation.battlefieldId == battleStage);
        // If the line-up was changed again meanwhile, this reply is outdated.
        if (lastSaved[stage] != wanted) return stored;
        unsaved.Remove(stage);
        if ((stored ?? known) is { } valid) lineUps[stage] = valid;
        else lineUps.Remove(stage);
        return stored;
    }

    /// <summary>Saves a line-up while the player waits. He sees the reason for a failure, and nothing changes until the server has accepted it.</summary>
    public Task<bool> CommitFormation(int formID, string[] uids, E_BATTLE_STAGE stage)
    {
        var wanted = new HttpFormationData { battlefieldId = (int)stage, formationId = formID + 1, heros = uids, helpers = ["", "", "", "", ""] };
        // An older line-up must not be sent after this one.
        unsaved.Remove(stage);
        return Requests.Run("formation.updateformation", wanted, reply =>
        {
            m_HttpFormationData![stage] = lastSaved[stage] = Read<HttpFormationData>(reply.data!.Value);
            return Task.CompletedTask;
        }, wait: true, hasKey: false);
    }

    /// <summary>Copies a line-up to several modes.</summary>
    public Task<bool> SyncFormation(int formID, string[] uids, int[] battleStages)
    {
        int layout = Math.Max(1, formID + 1);
        var request = new HttpFormationData2 { battlefieldIds = battleStages, formationId = layout, heros = uids };
        unsaved.ExceptWith(battleStages.Select(static stage => (E_BATTLE_STAGE)stage));
        return Requests.Run("formation.syncformation", request, _ =>
        {
            foreach (int stage in battleStages)
            {
                if (!m_HttpFormationData!.TryGetValue((E_BATTLE_STAGE)stage, out var formation))
                    m_HttpFormationData[(E_BATTLE_STAGE)stage] = formation = new() { battlefieldId = stage, helpers = ["", "", "", "", ""] };
                formation.formationId = layout;
                formation.heros = [.. uids];
            }
            return Task.CompletedTask;
        }, wait: true, "同步阵容失败:", "同步阵容成功", hasKey: false);
    }

    /// <summary>The line-up of a mode; one that was never saved starts as a copy of the story's.</summary>
    public Task<HttpFormationData> getFormation(int battlefieldId)
    {
        if (m_HttpFormationData!.TryGetValue((E_BATTLE_STAGE)battlefieldId, out var own)) return Task.FromResult(own);
        var story = m_HttpFormationData[E_BATTLE_STAGE.Story];
        return Task.FromResult(new HttpFormationData
        {
            battlefieldId = battlefieldId, formationId = story.formationId, heros = [.. story.heros], helpers = [.. story.helpers],
        });
    }

    private Task SaveAgain(E_BATTLE_STAGE stage)
    {
        if (!unsaved.Contains(stage)) return Task.CompletedTask;
        var lineUp = m_HttpFormationData![stage];
        return saveFormation(lineUp.formationId - 1, lineUp.heros, (int)stage);
    }
}
