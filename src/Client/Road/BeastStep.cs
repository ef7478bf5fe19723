namespace Toybox.Client;

/// <summary>What comes next for a beast; its button, its costs and its red dots all read it.</summary>
public readonly record struct BeastStep(HttpBeastInfo Beast)
{
    public bool IsAwake => Beast.level > 0;

    public bool IsTop => CfgMgr.inst.beastLvCfg[Beast.level + 1].id == 0;

    public (int Item, long Count)[] Costs =>
        [(Row.getCoinID(Beast.beast_id), Row.getCoinCount(Beast.beast_id)), (Row.getExpID(Beast.beast_id), Row.getExpCount(Beast.beast_id))];

    /// <summary>The first item of which there is too little; 0 when the level can be paid.</summary>
    public int Lacking => Array.Find(Costs, static cost => NetworkMgr.inst.getItemCount(cost.Item) < cost.Count).Item;

    public bool IsDue => IsAwake ? !IsTop && Lacking == 0 : Beast.Tasks.Exists(static task => task is { taskCompleted: true, rewarded: false });

    private BeastLvCfg Row => CfgMgr.inst.beastLvCfg[Math.Max(1, Beast.level)];

    [RedDot(Dot.Beast, E_SYSTEM_TYPE.Beast)]
    public static async Task<bool> AnyIsDue() =>
        await NetworkMgr.inst.Quietly(NetworkMgr.inst.getBeastInfo) && NetworkMgr.inst.m_httpBeastInfo!.Exists(static beast => new BeastStep(beast).IsDue);
}
