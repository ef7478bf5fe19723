namespace Toybox.Battle;

/// <summary>How players put a team together, for trials with teams that nobody has chosen.</summary>
public static class TeamHabits
{
    public const int MaxOfOneJob = 2;

    private static readonly RoleType[] FrontToBack = [RoleType.守卫, RoleType.战士, RoleType.辅助, RoleType.法师];

    /// <summary>The lower, the further in front.</summary>
    public static int PlaceOf(RoleType job) => Array.IndexOf(FrontToBack, job);
}
