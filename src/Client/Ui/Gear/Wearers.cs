namespace Toybox.Client;

/// <summary>Finds the heroes who wear equipment and runes.</summary>
internal static class Wearers
{
    /// <summary>The hero with the id that is stored in a piece. Null if no hero wears the piece.</summary>
    public static RoleInfo? Find(string? heroId) =>
        !string.IsNullOrEmpty(heroId) && NetworkMgr.inst.getRoleInfo(heroId) is { } hero ? new(hero) : null;
}
