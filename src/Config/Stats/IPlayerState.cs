namespace Toybox.Config;

/// <summary>
/// What hero builds and feature locks need to know of a player. In the game it is set in the context; a server passes the
/// one whose hero it builds.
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
