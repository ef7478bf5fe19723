namespace Toybox.Client;

/// <summary>The available heroes who meet one condition of a dispatch task.</summary>
public sealed record SearchIdleGroup(SearchCondition condition, List<HttpRoleInfo> roleInfos);

/// <summary>
/// Chooses the heroes for a dispatch task automatically. The task has up to three conditions, and each must be met by one of two heroes. If a
/// single hero meets all of them, only that hero is chosen.
/// </summary>
public static class SearchParty
{
    /// <summary>The heroes who meet one condition.</summary>
    public static List<HttpRoleInfo> GetIdleHero(List<HttpRoleInfo> idleHeros, SearchTaskInfo taskInfo, SearchCondition conditionTypes) =>
        idleHeros.FindAll(hero => DispatchRules.Meets(hero, taskInfo, conditionTypes));

    /// <param name="idle">The available heroes.</param>
    /// <returns>Null if the conditions can't be met.</returns>
    public static List<HttpRoleInfo>? Choose(SearchTaskInfo task, List<HttpRoleInfo> idle)
    {
        // One group of heroes for each condition, the largest group first. When several parties are possible, this order decides.
        var groups = DispatchRules.ConditionsOf(task)
            .Select(condition => new SearchIdleGroup(condition, GetIdleHero(idle, task, condition)))
            .OrderByDescending(static group => group.roleInfos.Count).ThenByDescending(static group => group.condition)
            .Select(static group => group.roleInfos).ToList();
        return groups switch
        {
            [] => FirstOfEach(idle),
            [var a] => FirstOfEach(a),
            [var a, var b] => FirstOfEach(a.Intersect(b)) ?? FirstOfEach(a, b),
            // One hero for all three conditions, or one for two of them and another for the third.
            [var a, var b, var c, ..] => FirstOfEach(a.Intersect(b).Intersect(c))
                ?? FirstOfEach(a.Intersect(b), c)
                ?? FirstOfEach(a.Intersect(c), b)
                ?? FirstOfEach(b.Intersect(c), a),
        };
    }

    /// <summary>The first hero of each group; null when a group is empty.</summary>
    private static List<HttpRoleInfo>? FirstOfEach(params IEnumerable<HttpRoleInfo>[] groups) =>
        Array.TrueForAll(groups, Enumerable.Any) ? [.. groups.Select(Enumerable.First)] : null;
}
