namespace Toybox.Client;

/// <summary>What a mode tells the result screen about its last fight or sweep.</summary>
public sealed record BattleOutcome(List<HttpResultItem> rewards)
{
    /// <summary>The instance (1 to 4) or the realm (0 to 4).</summary>
    public int Type { get; init; }

    /// <summary>Floor of the tower or level of the realm.</summary>
    public int Level { get; init; }

    /// <summary>The damage dealt to the world boss.</summary>
    public float Damage { get; init; }
    public bool IsKiller { get; init; }

    /// <summary>The rewards came without a fight, so there is no battlefield to leave.</summary>
    public bool IsSweep { get; init; }
}

/// <summary>A mode whose fights end with the common result screen implements this beside <see cref="BattleMode"/>.</summary>
public interface IBattleOutcome
{
    /// <summary>Called once, when the result screen opens.</summary>
    BattleOutcome TakeOutcome();

    /// <summary>Called when the player closes the result. The tower continues with its next floor, unless another screen is opened instead.</summary>
    void Leave(bool opensOtherScreen) => StartMgr.inst.EndBattle();
}
