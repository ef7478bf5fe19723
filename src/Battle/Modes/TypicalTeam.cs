namespace Toybox.Battle;

/// <summary>How players usually build a team; used for simulated teams.</summary>
public static class TypicalTeam
{
    /// <summary>A team has at most this many heroes with the same job.</summary>
    public const int MaxOfOneJob = 2;

    /// <summary>Guard, warrior, support, mage.</summary>
    private static readonly RoleType[] FrontToBack = [RoleType.守卫, RoleType.战士, RoleType.辅助, RoleType.法师];

    /// <summary>The position of a job in the line-up; lower is further in front.</summary>
    public static int PlaceOf(RoleType job) => Array.IndexOf(FrontToBack, job);
}
