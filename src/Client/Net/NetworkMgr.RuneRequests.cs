namespace Toybox.Client;

/// <summary>Requests for wearing and upgrading runes.</summary>
public sealed partial class NetworkMgr
{
    private static readonly int[] RuneCosts = [1, 210, 211, 212];

    public Task<bool> useRune(string heroUID, string runeUID, int pos) =>
        WearRune(heroUID, runeUID, "rune.UseRune", new { heroId = heroUID, runeId = runeUID, position = pos }, "装备符文");

    public Task<bool> unwieldRune(string runeUID) => WearRune(Wearer(runeUID), runeUID, "rune.TakeoffRune", new { runeId = runeUID }, "卸下符文");

    /// <summary>The server's notifications about the merged runes arrive before the reply.</summary>
    public Task<bool> mergeRune(string runeUID, string[] costRune)
    {
        string wearer = Wearer(runeUID);
        return Change("rune.MergeRune", new { runeId = runeUID, costRuneId = costRune }, "合成符文失败:", "合成符文成功", async _ =>
        {
            await getItemsSingle(1);
            SendWearer(wearer);
            Send(E_HttpEvent.REFRESH_ALL_RUNE);
            if (m_httpRuneInfoDic!.TryGetValue(runeUID, out var rune)) TrakMgr.inst.traceEvent("fuwenid_compose", Text(rune.runeId));
        });
    }

    public Task<bool> uprankRune(string runeUID) => ChangeRune(runeUID, "rune.EvolveRune", "淬炼符文", RuneCosts, () =>
    {
        Send(E_HttpEvent.REFRESH_RUNE_SINGLE);
        if (m_httpRuneInfoDic!.TryGetValue(runeUID, out var rune)) TrakMgr.inst.traceEvent("fuwenlvup", Text(rune.evolve));
    });

    public Task<bool> remakeRune(string runeUID) =>
        ChangeRune(runeUID, "rune.RebuildRune", "重铸符文", RuneCosts, () => TrakMgr.inst.traceEvent("fuwenremake"));
    public Task<bool> saveRemakeRune(string runeUID) =>
        ChangeRune(runeUID, "rune.ConfirmRebuildRune", "保存符文", [], () => TrakMgr.inst.traceEvent("fuwenremake_save"));

    private Task<bool> WearRune(string hero, string runeUID, string rpcID, object request, string what)
    {
        var before = Snapshot(hero);
        return Change(rpcID, request, what + "失败:", what + "成功", async _ =>
        {
            await GameTask.WhenAll(getRoleSingle(hero), getRuneSingle(runeUID));
            calculatePropChange(before, Snapshot(hero), false);
            Send(E_HttpEvent.REFRESH_ROLE_SINGLE, hero);
        });
    }

    private Task<bool> ChangeRune(string runeUID, string rpcID, string what, int[] costs, Action then)
    {
        string wearer = Wearer(runeUID);
        return Change(rpcID, new { runeId = runeUID }, what + "失败:", what + "成功", async _ =>
        {
            await GameTask.WhenAll(costs.Length > 0 ? getItemsSingle(costs) : Task.CompletedTask, getRuneSingle(runeUID));
            SendWearer(wearer);
            then();
        });
    }

    private string Wearer(string runeUID) => m_httpRuneInfoDic![runeUID].heroId;

    private void SendWearer(string uid)
    {
        if (uid.Length > 0) Send(E_HttpEvent.REFRESH_ROLE_SINGLE, uid);
    }
}
