namespace Toybox.Client;

internal static class Wearers
{
    /// <summary>The hero who wears a piece; null for an unused one.</summary>
    public static RoleInfo? Find(string? uid) =>
        !string.IsNullOrEmpty(uid) && NetworkMgr.inst.getRoleInfo(uid) is { } hero ? new(hero) : null;
}
