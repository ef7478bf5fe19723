namespace Toybox.Config;

/// <summary>What the screens and the server both know about the expedition.</summary>
public static class ExpeditionRules
{
    /// <summary>The item that brings the whole party back on its feet.</summary>
    public const int ReviveItem = 225;

    /// <summary>So long a run lasts, with the day on which it begins.</summary>
    public const int Days = 3;

    /// <summary>The party stays on a node until it is passed; then it may go on along the node's links.</summary>
    /// <param name="current">Null before the run has begun.</param>
    public static bool CanEnter(ExploreMapInfo node, ExploreMapInfo? current, bool isCurrentPassed)
    {
        if (current == null) return node.floor == 0;
        return isCurrentPassed ? current.LeadsTo(node) : current.id == node.id;
    }

    /// <summary>Health as it is reported: whoever lives has at least one point.</summary>
    public static int WholeHp(double hp) => hp > 0 ? Math.Max(1, (int)hp) : 0;
}
