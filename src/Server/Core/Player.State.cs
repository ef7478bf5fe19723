namespace Toybox.Server;

/// <summary>The player's state that the stat model and the feature locks need.</summary>
public sealed partial class Player : IPlayerState
{
    public bool IsOpen(E_SYSTEM_TYPE feature) => World.Tables.CheckSystemOpen((int)feature, Look<Story>().stage);

    /// <summary>Refuses the call while the feature is locked, and says when it opens.</summary>
    public void NeedOpen(E_SYSTEM_TYPE feature)
    {
        if (IsOpen(feature)) return;
        string when = World.Tables.systemCfg[(int)feature].openDesc;
        throw new Refusal(when.Length > 0 ? when : "还没有开放");
    }

    int? IPlayerState.StageId => Look<Story>().stage;
    HttpSyncInfo? IPlayerState.Sync => Look<Resonance>().info;
    IReadOnlyList<HttpBeastInfo>? IPlayerState.Beasts => Look<BeastPen>().beasts;
    HttpGrowRoadInfo? IPlayerState.GrowRoad => Look<GrowRoad>().info;
    HttpRoleInfo? IPlayerState.Role(string uid) => Heroes.Look(uid);
    HttpEquipInfo? IPlayerState.Equip(string uid) => Gear.Look(uid);
    HttpRuneInfo? IPlayerState.Rune(string uid) => Runes.Look(uid);
}
