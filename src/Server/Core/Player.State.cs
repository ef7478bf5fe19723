namespace Toybox.Server;

/// <summary>What the stat model and the feature locks ask of a player.</summary>
public sealed partial class Player : IPlayerState
{
    int? IPlayerState.StageId => Look<Story>().stage;
    HttpSyncInfo? IPlayerState.Sync => Look<Resonance>().info;
    IReadOnlyList<HttpBeastInfo>? IPlayerState.Beasts => Look<BeastPen>().beasts;
    HttpGrowRoadInfo? IPlayerState.GrowRoad => Look<GrowRoad>().info;
    HttpRoleInfo? IPlayerState.Role(string uid) => Heroes.Look(uid);
    HttpEquipInfo? IPlayerState.Equip(string uid) => Gear.Look(uid);
    HttpRuneInfo? IPlayerState.Rune(string uid) => Runes.Look(uid);
}
