namespace Toybox.Client;

/// <summary>What comes next for a beast; its button, its costs and its red dots all read it.</summary>
public readonly record struct BeastStep(HttpBeastInfo Beast)
{
    public bool IsAwake => Beast.level > 0;

    public bool IsTop => CfgMgr.inst.IsTopLevel(Beast);

    public (int Item, int Count)[] Costs => CfgMgr.inst.BeastCosts(Beast);

    /// <summary>The first item of which there is too little; 0 when the level can be paid.</summary>
    public int Lacking => Costs.FirstLacking(NetworkMgr.inst.getItemCount);

    public bool IsDue => IsAwake ? !IsTop && Lacking == 0 : Beast.Tasks.Exists(static task => task is { taskCompleted: true, rewarded: false });

    [RedDot(Dot.Beast, E_SYSTEM_TYPE.Beast)]
    public static async Task<bool> AnyIsDue() =>
        await NetworkMgr.inst.Quietly(NetworkMgr.inst.getBeastInfo)
            && NetworkMgr.inst.m_httpBeastInfo!.Exists(static beast => new BeastStep(beast).IsDue);
}
