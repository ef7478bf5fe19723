namespace Toybox.Client;

/// <summary>Finds heroes by id: the player's own, and those that the current mode provides in addition.</summary>
public static class Roster
{
    public static HttpRoleInfo Find(string uid) =>
        NetworkMgr.inst.getRoleInfo(uid)
        ?? (BattleModes.Ins.Find(StartMgr.inst.stage) as IBattleRoster)?.Heroes.Find(hero => hero.id == uid)
        ?? throw new KeyNotFoundException($"There is no hero \"{uid}\".");
}
