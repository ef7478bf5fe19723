namespace Toybox.Client;

/// <summary>Requests for wearing and upgrading runes.</summary>
public sealed partial class NetworkMgr
{
    /// <summary>The ids of the items that runes may cost: gold, and the three kinds of tempering stones (淬炼石).</summary>
    private static readonly int[] RuneCosts = [E_ITEM_EASY.gold, 210, 211, 212];

    public Task<bool> useRune(string heroUID, string runeUID, int pos) =>
        WearRune(heroUID, runeUID, "rune.UseRune", new { heroId = heroUID, runeId = runeUID, position = pos }, "装备符文");

    public Task<bool> unwieldRune(string runeUID) => WearRune(WearerOf(runeUID), runeUID, "rune.TakeoffRune", new { runeId = runeUID }, "卸下符文");

    /// <summary>Improves a rune by using up others.</summary>
    public Task<bool> mergeRune(string runeUID, string[] costRune)
    {
        // Read now, because the server's notifications about the merged runes arrive before the reply.
        string wearer = WearerOf(runeUID);
        return Change("rune.MergeRune", new { runeId = runeUID, costRuneId = costRune }, "合成符文失败:", "合成符文成功", async _ =>
        {
            await getItemsSingle(E_ITEM_EASY.gold);
            RefreshWearer(wearer);
            Send(E_HttpEvent.REFRESH_ALL_RUNE);
            if (m_httpRuneInfoDic!.TryGetValue(runeUID, out var rune)) TrakMgr.inst.traceEvent("fuwenid_compose", Text(rune.runeId));
        });
    }

    /// <summary>Tempers a rune (淬炼), which raises its rank.</summary>
    public Task<bool> uprankRune(string runeUID) => ChangeRune(runeUID, "rune.EvolveRune", "淬炼符文", RuneCosts, () =>
    {
        // No uid is needed: the rune's screen redraws what it shows.
        Send(E_HttpEvent.REFRESH_RUNE_SINGLE);
        if (m_httpRuneInfoDic!.TryGetValue(runeUID, out var rune)) TrakMgr.inst.traceEvent("fuwenlvup", Text(rune.evolve));
    });

    /// <summary>Draws new stats for a rune. They count only when the player saves them.</summary>
    public Task<bool> remakeRune(string runeUID) =>
        ChangeRune(runeUID, "rune.RebuildRune", "重铸符文", RuneCosts, () => TrakMgr.inst.traceEvent("fuwenremake"));
    public Task<bool> saveRemakeRune(string runeUID) =>
        ChangeRune(runeUID, "rune.ConfirmRebuildRune", "保存符文", [], () => TrakMgr.inst.traceEvent("fuwenremake_save"));

    /// <param name="action">The name of the change, for the log.</param>
    private Task<bool> WearRune(string hero, string runeUID, string rpcID, object request, string action)
    {
        // Copied now, because the server's notifications change the record before the reply arrives.
        var before = Snapshot(hero);
        return Change(rpcID, request, action + "失败:", action + "成功", async _ =>
        {
            await GameTask.WhenAll(getRoleSingle(hero), getRuneSingle(runeUID));
            calculatePropChange(before, Snapshot(hero), onlyBase: false);
            Send(E_HttpEvent.REFRESH_ROLE_SINGLE, hero);
        });
    }

    private Task<bool> ChangeRune(string runeUID, string rpcID, string action, int[] costs, Action then)
    {
        string wearer = WearerOf(runeUID);
        return Change(rpcID, new { runeId = runeUID }, action + "失败:", action + "成功", async _ =>
        {
            await GameTask.WhenAll(costs.Length > 0 ? getItemsSingle(costs) : Task.CompletedTask, getRuneSingle(runeUID));
            RefreshWearer(wearer);
            then();
        });
    }

    /// <summary>The uid of the hero who wears the rune; empty if nobody does.</summary>
    private string WearerOf(string runeUID) => m_httpRuneInfoDic![runeUID].heroId;

    private void RefreshWearer(string uid)
    {
        if (uid.Length > 0) Send(E_HttpEvent.REFRESH_ROLE_SINGLE, uid);
    }
}
