namespace Toybox.Client;

/// <summary>
/// What the player can do for a divine beast next: claim the tasks that wake it, then
/// level it up. Used by its button, its costs and its red dot.
/// </summary>
public readonly record struct BeastStep(HttpBeastInfo Beast)
{
    public bool IsAwake => Beast.level > 0;

    public bool IsTopLevel => CfgMgr.inst.IsTopLevel(Beast);

    /// <summary>The costs of the next level: gold, then eggs.</summary>
    public (int Item, int Count)[] Costs => CfgMgr.inst.BeastCosts(Beast);

    /// <summary>The id of the first item of which the player has too few; 0 when he can pay for the level.</summary>
    public int MissingItem => Costs.FirstMissing(NetworkMgr.inst.getItemCount);

    /// <summary>Whether the beast can level up, or, while it sleeps, has a task whose reward can be claimed.</summary>
    public bool CanAdvance => IsAwake ? !IsTopLevel && MissingItem == 0 : Beast.Tasks.Exists(NetworkTask.IsClaimable);

    [RedDot(Dot.Beast, E_SYSTEM_TYPE.Beast)]
    public static async Task<bool> CanAnyAdvance()
    {
        bool isLoaded = await NetworkMgr.inst.InBackground(NetworkMgr.inst.getBeastInfo);
        return isLoaded && NetworkMgr.inst.m_httpBeastInfo!.Exists(static beast => new BeastStep(beast).CanAdvance);
    }
}
