global using Toybox.Config;
global using Toybox.Engine;

namespace Toybox.Config.Tests;

/// <summary>Lookups over a few rows, given as JSON by table; all other tables are empty.</summary>
internal static class Fixture
{
    public static CfgMgr Tables(params (string table, string rows)[] given) => new(Set(given));

    public static TableSet Set(params (string table, string rows)[] given)
    {
        var texts = given.ToDictionary(entry => entry.table, entry => entry.rows);
        return TableSet.Load(key => texts.GetValueOrDefault(key, "[]"));
    }

    /// <summary>A game that has these tables.</summary>
    public static HeadlessHost Game(params (string table, string rows)[] given)
    {
        var host = new HeadlessHost();
        host.Context.Set(Set(given));
        return host;
    }
}

/// <summary>An account of which only those parts exist that a test sets.</summary>
internal sealed class Player : IPlayerState
{
    public int? StageId { get; set; }
    public HttpSyncInfo? Sync { get; set; }
    public IReadOnlyList<HttpBeastInfo>? Beasts { get; set; }
    public HttpGrowRoadInfo? GrowRoad { get; set; }
    public Dictionary<string, HttpRoleInfo> Roles { get; } = [];

    public HttpRoleInfo? Role(string uid) => Roles.GetValueOrDefault(uid);
    public HttpEquipInfo? Equip(string uid) => null;
    public HttpRuneInfo? Rune(string uid) => null;
}
