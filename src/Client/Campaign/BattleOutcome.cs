namespace Toybox.Client;

/// <summary>
/// What a mode tells the result screen about its last fight or sweep. A sweep (扫荡) gives the rewards of a won fight without fighting.
/// </summary>
public sealed record BattleOutcome(List<HttpResultItem> rewards)
{
    /// <summary>Which material instance (<see cref="StuffType"/>) or which phantom realm (0 to 4) it was.</summary>
    public int Type { get; init; }

    /// <summary>The floor of the tower, or the level of the phantom realm.</summary>
    public int Level { get; init; }

    /// <summary>The damage dealt to the world boss.</summary>
    public float Damage { get; init; }

    /// <summary>Whether the player has defeated the world boss.</summary>
    public bool IsKiller { get; init; }

    /// <summary>Whether it was a sweep. There is then no battlefield to leave.</summary>
    public bool IsSweep { get; init; }
}

/// <summary>A mode implements this, in addition to <see cref="BattleMode"/>, when its fights end with the common result screen.</summary>
public interface IBattleOutcome
{
    /// <summary>Called once, when the result screen opens.</summary>
    BattleOutcome TakeOutcome();

    /// <summary>Called when the player closes the result. The tower continues with its next floor, unless another screen is opened instead.</summary>
    void Leave(bool opensOtherScreen) => StartMgr.inst.EndBattle();
}
