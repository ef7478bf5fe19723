namespace Toybox.Battle;

/// <summary>A side as it takes the field: builds by seat, 0 to 8, at most five, and the formation that moves the seats.</summary>
public sealed class LineUpOnField
{
    public readonly FighterBuild?[] Seats = new FighterBuild?[FieldPlan.Seats];
    public readonly int Formation;

    public LineUpOnField(IReadOnlyList<FighterBuild?> seats, int formation)
    {
        for (int i = 0; i < seats.Count && i < Seats.Length; i++) Seats[i] = seats[i];
        if (Seats.Count(build => build is not null) > FieldPlan.Positions)
            throw new ArgumentException($"A side has at most {FieldPlan.Positions} fighters.");
        Formation = formation;
    }

    /// <summary>A divine beast goes along: everybody of the side starts with the buff that has the id of its skill.</summary>
    public void Bless(RoleInfo beast)
    {
        foreach (var build in Seats)
            if (build is not null) build.Buffs = [.. build.Buffs, beast.baseSkillIDs[0]];
    }

    /// <summary>From the five positions of a line-up.</summary>
    public static LineUpOnField ByPosition(IReadOnlyList<FighterBuild?> positions, int formation)
    {
        var seats = new FighterBuild?[FieldPlan.Seats];
        int[] places = FieldPlan.formPool[formation];
        for (int i = 0; i < positions.Count && i < places.Length; i++) seats[places[i] - 1] = positions[i];
        return new(seats, formation);
    }
}

/// <summary>All that decides a fight. The same set-up gives the same fight.</summary>
public sealed record FightSetup
{
    public required BattleTables Tables { get; init; }
    public required LineUpOnField Own { get; init; }
    /// <summary>The enemy's waves, fought one after the other.</summary>
    public required IReadOnlyList<LineUpOnField> Waves { get; init; }
    /// <summary>The first turn of the last round is the last one.</summary>
    public int MaxRound { get; init; } = 15;
    public ulong Seed { get; init; }
    /// <summary>A banner before every wave, not only before the last one.</summary>
    public bool AnnouncesEveryWave { get; init; }
    /// <summary>For trying out skills: they never take the last point of health, and no side ever loses.</summary>
    public bool IsTest { get; init; }
}

public sealed record FightResult(TeamSide Winner, int Turns, int Rounds, int Wave, int MaxWave, IReadOnlyList<FighterResult> Fighters)
{
    public bool IsWin => Winner == TeamSide.OwnSide;

    /// <summary>Lost with own fighters still standing: the rounds ran out.</summary>
    public bool IsLostByRounds => !IsWin && Fighters.Any(static fighter => fighter is { Side: TeamSide.OwnSide, IsAlive: true });

    /// <summary>What the enemy has lost in all waves.</summary>
    public float DamageDone => Fighters.Where(fighter => fighter.Side == TeamSide.OtherSide).Sum(fighter => fighter.Tally.Taken);
}

/// <summary>How a fighter came out of a fight.</summary>
/// <param name="Wave">0 for the own side, which fights all of them.</param>
public sealed record FighterResult(TeamSide Side, int Wave, int Seat, FighterBuild Build, float Hp, bool IsAlive, FighterTally Tally);
