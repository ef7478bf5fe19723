namespace Toybox.Server;

// The combat power of the player and of his heroes ("CE").
public sealed partial class Player
{
    /// <summary>The player's combat power is that of his strongest heroes together.</summary>
    private const int TeamSize = 5;

    /// <summary>
    /// False until the first change after the account was read. The stored combat power may come from older rules or tables, so everything
    /// is recalculated once.
    /// </summary>
    private bool isUpToDate;

    /// <summary>Recalculates the combat power of all heroes affected by the changes, and the player's total.</summary>
    private void RecalculatePower(IEnumerable<Record> changed)
    {
        HashSet<string> affectedHeroes = [];
        bool affectsAll = !isUpToDate, haveHeroesChanged = false;
        foreach (var record in changed)
            switch (record.Value)
            {
                case HttpRoleInfo when record.Removed:
                    haveHeroesChanged = true;
                    break;
                case HttpRoleInfo hero:
                    haveHeroesChanged = true;
                    affectedHeroes.Add(hero.id);
                    break;
                // A piece or rune that was taken off has no hero any more. Its last wearer has changed too, so he is found above.
                case HttpEquipInfo { heroId.Length: > 0 } piece:
                    affectedHeroes.Add(piece.heroId);
                    break;
                case HttpRuneInfo { heroId.Length: > 0 } rune:
                    affectedHeroes.Add(rune.heroId);
                    break;
                case Resonance or BeastState or GrowRoad:
                    affectsAll = true;
                    break;
            }
        // A hero that joins or leaves the five strongest can change the shared level of all heroes in resonance.
        if (haveHeroesChanged && ResonanceModule.UpdateLeaders(this)) affectsAll = true;
        if (!affectsAll && affectedHeroes.Count == 0 && !haveHeroesChanged) return;

        if (affectsAll) affectedHeroes = [.. Heroes.Select(hero => hero.id)];
        foreach (string uid in affectedHeroes)
        {
            if (Heroes.ReadOnly(uid) is not { } hero) continue;
            int power = (int)new RoleInfo(hero, this, World.Tables).roleCE;
            // Only a changed hero is fetched for writing, because each one that is fetched is also compared with the disk.
            if (power != hero.CE) Heroes.Find(uid)!.CE = power;
        }
        isUpToDate = true;
        int total = Heroes.Select(hero => hero.CE).OrderDescending().Take(TeamSize).Sum();
        if (total == ReadOnly<Profile>().CE) return;
        Profile.CE = total;
        Notices.AddState(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_CE_CHANGE);
    }
}
