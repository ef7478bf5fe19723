namespace Toybox.Battle;

/// <summary>One side at the start of a fight: the fighters by seat (0 to 8, at most five), and the formation that shifts the seats.</summary>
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

    /// <summary>Adds a divine beast. All fighters of the side start with its buff, which has the same id as the beast's skill.</summary>
    public void AddBeast(RoleInfo beast)
    {
        foreach (var build in Seats)
            if (build is not null) build.Buffs = [.. build.Buffs, beast.baseSkillIDs[0]];
    }

    /// <summary>Puts the five positions of a line-up on the seats that the formation gives them.</summary>
    public static LineUpOnField ByPosition(IReadOnlyList<FighterBuild?> positions, int formation)
    {
        var seats = new FighterBuild?[FieldPlan.Seats];
        int[] seatNumbers = FieldPlan.formPool[formation]; // They count from 1.
        for (int i = 0; i < positions.Count && i < seatNumbers.Length; i++) seats[seatNumbers[i] - 1] = positions[i];
        return new(seats, formation);
    }
}

/// <summary>Everything that determines a fight. The same set-up gives the same fight.</summary>
public sealed record FightSetup
{
    public required BattleTables Tables { get; init; }
    public required LineUpOnField OwnSide { get; init; }
    /// <summary>The enemy's waves, fought one after the other.</summary>
    public required IReadOnlyList<LineUpOnField> Waves { get; init; }
    /// <summary>If no side has won after the first turn of this round, the player loses.</summary>
    public int MaxRound { get; init; } = 15;
    public ulong Seed { get; init; }
    /// <summary>Shows a banner before every wave, not only before the last one.</summary>
    public bool AnnouncesEveryWave { get; init; }
    /// <summary>A fight on the test bench for skills: they never take the last point of health, and no side ever loses.</summary>
    public bool IsTest { get; init; }
}

/// <summary>How a fight ended.</summary>
/// <param name="Wave">The wave in which it ended, counted from 1.</param>
public sealed record FightResult(TeamSide Winner, int Turns, int Rounds, int Wave, int MaxWave, IReadOnlyList<FighterResult> Fighters)
{
    public bool IsWin => Winner == TeamSide.OwnSide;

    /// <summary>Lost because the rounds ran out, with fighters of the player's side still alive.</summary>
    public bool IsLostByRounds => !IsWin && Fighters.Any(static fighter => fighter is { Side: TeamSide.OwnSide, IsAlive: true });

    /// <summary>The total damage to the enemies in all waves.</summary>
    public float DamageDone => Fighters.Where(fighter => fighter.Side == TeamSide.OtherSide).Sum(fighter => fighter.Totals.Taken);
}

/// <summary>The state of a fighter at the end of a fight.</summary>
/// <param name="Wave">The enemy's wave; 0 for the player's side, which fights all waves.</param>
public sealed record FighterResult(TeamSide Side, int Wave, int Seat, FighterBuild Build, float Hp, bool IsAlive, FighterTotals Totals);
