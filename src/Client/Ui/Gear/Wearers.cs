namespace Toybox.Client;

internal static class Wearers
{
    /// <summary>The stats of the hero who wears a piece; nothing for a free one.</summary>
    public static RoleInfo? Find(string? uid) =>
        !string.IsNullOrEmpty(uid) && NetworkMgr.inst.getRoleInfo(uid) is { } hero ? new(hero) : null;
}
