using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Brings an account into a state without playing it there: <c>server.Change(uid, account => account.StandAt(40))</c>.</summary>
public static class AccountGrants
{
    // One of each job and one more to strike.
    private static readonly int[] GoodTeam = [10502, 20502, 10401, 20402, 40501];

    /// <summary>This stage is the next to fight, and the player has the level that it asks for.</summary>
    public static void StandAt(this Player account, int stage)
    {
        var row = account.World.Tables.mapCfg[stage];
        if (row.id == 0) throw new InvalidOperationException($"There is no stage {stage}.");
        var story = account.Part<Story>();
        (story.stage, story.finished) = (stage, false);
        (account.Profile.level, account.Profile.experience) = (Math.Max(1, row.lv_limit), 0);
    }

    /// <summary>A new hero with the rank of his level, and at least the stars that it needs.</summary>
    public static HttpRoleInfo AddGrownHero(this Player account, int heroId, int level = 1, int star = 0) => Raise(account, account.AddHero(heroId, star), level);

    /// <summary>Five good heroes of this level stand in every line-up. Asked again, the same five change their level.</summary>
    public static void FieldTeam(this Player account, int level)
    {
        string[] team = [.. GoodTeam.Select(heroId => Raise(account, Owned(heroId) ?? account.AddHero(heroId), level).id)];
        foreach (var lineUp in account.Part<FormationState>().modes.Values) lineUp.heros = [.. team];

        HttpRoleInfo? Owned(int heroId) => account.Heroes.Find(account.Heroes.FirstOrDefault(hero => hero.heroId == heroId)?.id);
    }

    /// <summary>The account holds exactly so many of an item.</summary>
    public static void Hold(this Player account, int item, long count)
    {
        long more = count - account.Items.Held(item);
        if (more < 0) account.Pay(item, -more);
        else account.AddItem(item, more);
    }

    public static void AddItem(this Player account, int item, long count)
    {
        if (account.World.Tables.itemCfg[item].id == 0) throw new InvalidOperationException($"There is no item {item}.");
        account.Give(new rewardItem(1, item, count, 0));
    }

    private static HttpRoleInfo Raise(Player account, HttpRoleInfo hero, int level)
    {
        var tables = account.World.Tables;
        if (tables.heroLevelCfg[level].id == 0) throw new InvalidOperationException($"There is no hero level {level}.");
        hero.level = level;
        hero.star = Math.Max(hero.star, tables.getLvNeedStar(level));
        hero.advance = tables.getLvNeedAdv(level);
        return hero;
    }
}
