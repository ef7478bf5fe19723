namespace Toybox.Config;

/// <summary>What a dispatch task can ask of its heroes.</summary>
public enum SearchCondition { Star, Camp, Job }

/// <summary>Conditions and costs of dispatch tasks, shared by the screens and the server.</summary>
public static class DispatchRules
{
    public const int MaxHeroes = 2;

    /// <summary>New tasks cost one of this item, or this many diamonds.</summary>
    public const int RefreshTicket = 229, RefreshGems = 30;

    public const long HourMs = 3_600_000;

    private const long MsPerGem = 360_000;

    /// <summary>One diamond for every started six minutes.</summary>
    public static int QuickFinishCost(long remainingMs) => (int)((Math.Max(0, remainingMs) + MsPerGem - 1) / MsPerGem);

    public static IEnumerable<SearchCondition> ConditionsOf(SearchTaskInfo task)
    {
        if (task.star != 0) yield return SearchCondition.Star;
        if (task.camp != 0) yield return SearchCondition.Camp;
        if (task.job != 0) yield return SearchCondition.Job;
    }

    public static bool Meets(HttpRoleInfo hero, SearchTaskInfo task, SearchCondition condition) => condition switch
    {
        SearchCondition.Star => hero.star >= task.star,
        SearchCondition.Camp => hero.camp == task.camp,
        SearchCondition.Job => (int)hero.cfg.Type == task.job,
        _ => false,
    };

    /// <summary>The message why this party can't take the task; null when it can.</summary>
    public static string? RefusalReason(SearchTaskInfo task, IReadOnlyList<HttpRoleInfo> party)
    {
        if (party.Count == 0) return "请选择需要上阵的英雄";
        if (party.Count > MaxHeroes) return "最多出阵两个英雄";
        foreach (var condition in ConditionsOf(task))
        {
            if (party.Any(hero => Meets(hero, task, condition))) continue;
            return condition switch
            {
                SearchCondition.Star => "所选的英雄未达到星级条件",
                SearchCondition.Camp => "所选的英雄未达到阵营条件",
                _ => "所选的英雄未达到职业条件",
            };
        }
        return null;
    }
}
