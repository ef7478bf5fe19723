namespace Toybox.Client;

/// <summary>The next step for a beast. Used by its button, its costs and its red dot.</summary>
public readonly record struct BeastStep(HttpBeastInfo Beast)
{
    public bool IsAwake => Beast.level > 0;

    public bool IsTop => CfgMgr.inst.IsTopLevel(Beast);

    public (int Item, int Count)[] Costs => CfgMgr.inst.BeastCosts(Beast);

    /// <summary>The first item of which the player has too few; 0 when he can pay for the level.</summary>
    public int Lacking => Costs.FirstLacking(NetworkMgr.inst.getItemCount);

    public bool IsDue => IsAwake ? !IsTop && Lacking == 0 : Beast.Tasks.Exists(static task => task is { taskCompleted: true, rewarded: false });

    [RedDot(Dot.Beast, E_SYSTEM_TYPE.Beast)]
    public static async Task<bool> AnyIsDue() =>
        await NetworkMgr.inst.InBackground(NetworkMgr.inst.getBeastInfo)
            && NetworkMgr.inst.m_httpBeastInfo!.Exists(static beast => new BeastStep(beast).IsDue);
}
