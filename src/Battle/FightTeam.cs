namespace Toybox.Battle;

/// <summary>The fighters of a side, in the order of their seats.</summary>
public sealed class FightTeam(TeamSide side)
{
    public readonly TeamSide side = side;
    public readonly List<BattleProperties> rolesProp = [];
    private int formation;

    /// <summary>Replaces the fighters by those of a line-up.</summary>
    internal void CreateTeam(Fight fight, LineUpOnField lineUp)
    {
        rolesProp.Clear();
        formation = lineUp.Formation;
        for (int seat = 0; seat < lineUp.Seats.Length; seat++)
            if (lineUp.Seats[seat] is { } build)
                rolesProp.Add(new(fight, build, side, seat, gamingId: (int)side * FieldPlan.Positions + rolesProp.Count));
    }

    /// <summary>Also true for a side without any fighters.</summary>
    public bool CheckTeamDead() => rolesProp.TrueForAll(fighter => fighter.isDead);

    /// <summary>The place of a seat on the battlefield, which depends on the formation.</summary>
    internal Vector3 PlaceOf(int seat) => FieldPlan.Seat(side == TeamSide.OwnSide, seat) + FieldPlan.formOffSet[formation][seat];

    /// <summary>Tells every fighter of the side about an event that may trigger his passives.</summary>
    internal void TriggerSkill(TriggerType type, SkillTriggerOutcome outcome)
    {
        foreach (var fighter in rolesProp) fighter.TriggerSkill(type, outcome);
    }
}
