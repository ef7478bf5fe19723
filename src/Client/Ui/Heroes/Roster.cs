namespace Toybox.Client;

/// <summary>Finds heroes by id: the player's own, and those that the current mode provides in addition.</summary>
public static class Roster
{
    public static HttpRoleInfo Find(string uid) =>
        NetworkMgr.inst.getRoleInfo(uid) ?? FindInMode(uid) ?? throw new KeyNotFoundException($"There is no hero \"{uid}\".");

    private static HttpRoleInfo? FindInMode(string uid)
    {
        var mode = BattleModes.Ins.Find(StartMgr.inst.stage);
        return (mode as IBattleRoster)?.Heroes.Find(hero => hero.id == uid);
    }
}
