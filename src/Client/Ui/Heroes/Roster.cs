namespace Toybox.Client;

/// <summary>Where heroes are looked up by uid: the player's own, or those that the present mode has borrowed besides.</summary>
public static class Roster
{
    public static HttpRoleInfo Find(string uid) =>
        NetworkMgr.inst.getRoleInfo(uid)
        ?? (BattleModes.Ins.Find(StartMgr.inst.stage) as IBattleRoster)?.Heroes.Find(hero => hero.id == uid)
        ?? throw new KeyNotFoundException($"There is no hero \"{uid}\".");
}
