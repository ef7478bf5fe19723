namespace Toybox.Config;

/// <summary>Expedition rules that the screens and the server share.</summary>
public static class ExpeditionRules
{
    /// <summary>The item that revives and heals the whole party.</summary>
    public const int ReviveItem = 225;

    /// <summary>The duration of a run, including the day on which it begins.</summary>
    public const int Days = 3;

    /// <summary>Whether the party may enter a node. It must pass its current node first, and can then only follow that node's links.</summary>
    /// <param name="current">The party's current node; null before the first one.</param>
    public static bool CanEnter(ExploreMapInfo node, ExploreMapInfo? current, bool isCurrentPassed)
    {
        if (current == null) return node.floor == 0;
        return isCurrentPassed ? current.LeadsTo(node) : current.id == node.id;
    }

    /// <summary>Health as a whole number. A living hero has at least 1.</summary>
    public static int WholeHp(double hp) => hp > 0 ? Math.Max(1, (int)hp) : 0;
}
