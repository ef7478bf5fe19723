namespace Toybox.Client;

/// <summary>What a mode tells the result screen about its last fight or sweep.</summary>
public sealed record BattleOutcome(List<HttpResultItem> rewards)
{
    /// <summary>The instance (1 to 4) or the realm (0 to 4).</summary>
    public int Type { get; init; }

    /// <summary>Floor of the tower or level of the realm.</summary>
    public int Level { get; init; }

    /// <summary>Against the world's boss.</summary>
    public float Damage { get; init; }
    public bool IsKiller { get; init; }

    /// <summary>No battlefield was entered, so none is left.</summary>
    public bool IsSweep { get; init; }
}

/// <summary>A mode whose fights end with the common result screen implements this beside <see cref="BattleMode"/>.</summary>
public interface IBattleOutcome
{
    /// <summary>Asked once, when the result opens.</summary>
    BattleOutcome TakeOutcome();

    /// <summary>The player goes on from the result. The tower stays for its next floor, unless he is led elsewhere.</summary>
    void Leave(bool isLedElsewhere) => StartMgr.inst.EndBattle();
}
