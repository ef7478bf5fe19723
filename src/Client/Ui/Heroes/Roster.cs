namespace Toybox.Client;

/// <summary>Where heroes are looked up by uid: the player's own, or those of a mode that has borrowed ones besides.</summary>
public sealed class Roster
{
    /// <summary>Set by such a mode while it is on, and taken back when it ends.</summary>
    public Func<string, HttpRoleInfo?>? Borrowed { get; set; }

    public static Roster Current => GameContext.Current.Get<Roster>();

    public static HttpRoleInfo Find(string uid) =>
        Current.Borrowed?.Invoke(uid) ?? NetworkMgr.inst.getRoleInfo(uid) ?? throw new KeyNotFoundException($"There is no hero \"{uid}\".");
}
