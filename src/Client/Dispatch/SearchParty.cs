namespace Toybox.Client;

/// <summary>The available heroes who meet one condition of a task.</summary>
public sealed record SearchIdleGroup(SearchCondition condition, List<HttpRoleInfo> roleInfos);

/// <summary>Chooses heroes for a dispatch task: only one, if that is enough.</summary>
public static class SearchParty
{
    public static List<HttpRoleInfo> GetIdleHero(List<HttpRoleInfo> idleHeros, SearchTaskInfo taskInfo, SearchCondition conditionTypes) =>
        idleHeros.FindAll(hero => DispatchRules.Meets(hero, taskInfo, conditionTypes));

    public static List<HttpRoleInfo>? Choose(SearchTaskInfo task, List<HttpRoleInfo> idle)
    {
        var groups = DispatchRules.ConditionsOf(task)
            .Select(condition => new SearchIdleGroup(condition, GetIdleHero(idle, task, condition)))
            .OrderByDescending(static group => group.roleInfos.Count).ThenByDescending(static group => group.condition)
            .Select(static group => group.roleInfos).ToList();
        return groups switch
        {
            [] => Party(idle),
            [var only] => Party(only),
            [var a, var b] => Party(a.Intersect(b)) ?? Party(a, b),
            [var a, var b, var c, ..] =>
                Party(a.Intersect(b).Intersect(c)) ?? Party(a.Intersect(b), c) ?? Party(a.Intersect(c), b) ?? Party(b.Intersect(c), a),
        };
    }

    /// <summary>The first hero of each group; null when a group is empty.</summary>
    private static List<HttpRoleInfo>? Party(params IEnumerable<HttpRoleInfo>[] places) =>
        Array.TrueForAll(places, Enumerable.Any) ? [.. places.Select(Enumerable.First)] : null;
}
