namespace Toybox.Server;

public sealed partial class Player
{
    private const int TeamSize = 5;

    /// <summary>
    /// False until the first change after the account was read. The stored combat power may come from older rules or tables, so everything
    /// is recalculated once.
    /// </summary>
    private bool isUpToDate;

    /// <summary>Recalculates the combat power of all heroes affected by the changes, and the player's total.</summary>
    private void RecalculatePower(IEnumerable<Record> changed)
    {
        HashSet<string> heroes = [];
        bool all = !isUpToDate, roster = false;
        foreach (var record in changed)
            switch (record.Value)
            {
                case HttpRoleInfo when record.Removed:
                    roster = true;
                    break;
                case HttpRoleInfo hero:
                    roster = true;
                    heroes.Add(hero.id);
                    break;
                case HttpEquipInfo { heroId.Length: > 0 } piece:
                    heroes.Add(piece.heroId);
                    break;
                case HttpRuneInfo { heroId.Length: > 0 } rune:
                    heroes.Add(rune.heroId);
                    break;
                case Resonance or BeastState or GrowRoad:
                    all = true;
                    break;
            }
        // A hero that joins or leaves the five strongest can change the shared level of all heroes in resonance.
        if (roster && ResonanceModule.UpdateLeaders(this)) all = true;
        if (!all && heroes.Count == 0 && !roster) return;
        foreach (string uid in all ? Heroes.Select(hero => hero.id).ToList() : [.. heroes])
        {
            if (Heroes.ReadOnly(uid) is not { } hero) continue;
            int power = (int)new RoleInfo(hero, this, World.Tables).roleCE;
            if (power != hero.CE) Heroes.Find(uid)!.CE = power;
        }
        isUpToDate = true;
        int total = Heroes.Select(hero => hero.CE).OrderDescending().Take(TeamSize).Sum();
        if (total == ReadOnly<Profile>().CE) return;
        Profile.CE = total;
        Notices.AddState(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_CE_CHANGE);
    }
}
