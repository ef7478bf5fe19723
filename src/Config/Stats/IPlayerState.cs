namespace Toybox.Config;

/// <summary>
/// The player's data that hero stats and feature locks depend on. The game sets it in the context; a server passes the player whose hero it
/// calculates.
/// </summary>
public interface IPlayerState
{
    /// <summary>The current story stage; nothing until it is known.</summary>
    int? StageId { get; }

    HttpSyncInfo? Sync { get; }
    IReadOnlyList<HttpBeastInfo>? Beasts { get; }
    HttpGrowRoadInfo? GrowRoad { get; }

    // Records by uid; nothing where there is none.
    HttpRoleInfo? Role(string uid);
    HttpEquipInfo? Equip(string uid);
    HttpRuneInfo? Rune(string uid);
}
