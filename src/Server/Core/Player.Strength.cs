namespace Toybox.Server;

public sealed partial class Player
{
    private const int TeamSize = 5;

    /// <summary>False until the first change after the account was read: the rules or tables may be others than those it was stored by.</summary>
    private bool isUpToDate;

    /// <summary>Combat power of everybody whom the changes concern, and of the player.</summary>
    private void Strengthen(IEnumerable<Record> changed)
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
                case Resonance or BeastPen or GrowRoad:
                    all = true;
                    break;
            }
        // Who leaves the five strongest or joins them may change the level of all who are in resonance.
        if (roster && ResonanceModule.UpdateLeaders(this)) all = true;
        if (!all && heroes.Count == 0 && !roster) return;
        foreach (string uid in all ? Heroes.Select(hero => hero.id).ToList() : [.. heroes])
        {
            if (Heroes.Look(uid) is not { } hero) continue;
            int power = (int)new RoleInfo(hero, this, World.Tables).roleCE;
            if (power != hero.CE) Heroes.Find(uid)!.CE = power;
        }
        isUpToDate = true;
        int total = Heroes.Select(hero => hero.CE).OrderDescending().Take(TeamSize).Sum();
        if (total == Look<Profile>().CE) return;
        Profile.CE = total;
        Notices.About(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_CE_CHANGE);
    }
}
