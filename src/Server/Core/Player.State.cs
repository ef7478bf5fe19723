namespace Toybox.Server;

// Which features the player has unlocked, and what the calculation of his heroes' stats must know about him (IPlayerState).
public sealed partial class Player : IPlayerState
{
    /// <summary>Whether the player has unlocked a feature. Features open at certain stages of the story.</summary>
    public bool IsOpen(E_SYSTEM_TYPE feature) => World.Tables.CheckSystemOpen((int)feature, ReadOnly<Story>().stage);

    /// <summary>Refuses the call while the feature is locked, and says when it opens.</summary>
    public void RequireOpen(E_SYSTEM_TYPE feature)
    {
        if (IsOpen(feature)) return;
        string when = World.Tables.systemCfg[(int)feature].openDesc;
        throw new Refusal(when.Length > 0 ? when : "还没有开放");
    }

    int? IPlayerState.StageId => ReadOnly<Story>().stage;
    HttpSyncInfo? IPlayerState.Sync => ReadOnly<Resonance>().info;
    IReadOnlyList<HttpBeastInfo>? IPlayerState.Beasts => ReadOnly<BeastState>().beasts;
    HttpGrowRoadInfo? IPlayerState.GrowRoad => ReadOnly<GrowRoad>().info;
    HttpRoleInfo? IPlayerState.Role(string uid) => Heroes.ReadOnly(uid);
    HttpEquipInfo? IPlayerState.Equip(string uid) => Gear.ReadOnly(uid);
    HttpRuneInfo? IPlayerState.Rune(string uid) => Runes.ReadOnly(uid);
}
