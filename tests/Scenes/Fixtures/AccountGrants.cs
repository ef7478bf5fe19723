using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Changes an account to a given state without playing: <c>server.Change(uid, account => account.SetStage(40))</c>.</summary>
public static class AccountGrants
{
    // A stage at which all features are unlocked.
    private const int VeteranStage = 75;

    // Hero ids: one hero of each job, and one more attacker.
    private static readonly int[] GoodTeam = [10502, 20502, 10401, 20402, 40501];

    /// <summary>Makes this the next stage to fight, and gives the player the level that it needs.</summary>
    public static void SetStage(this Player account, int stage)
    {
        var row = account.World.Tables.mapCfg[stage];
        if (row.id == 0) throw new InvalidOperationException($"There is no stage {stage}.");
        var story = account.Part<Story>();
        (story.stage, story.finished) = (stage, false);
        (account.Profile.level, account.Profile.experience) = (Math.Max(1, row.lv_limit), 0);
    }

    /// <summary>Adds a hero with the rank that belongs to his level, and at least the stars that the level needs.</summary>
    public static HttpRoleInfo AddGrownHero(this Player account, int heroId, int level = 1, int star = 0) =>
        SetLevel(account, account.AddHero(heroId, star), level);

    /// <summary>Adds a piece of gear that nobody wears and that was upgraded to five stars. Returns its uid.</summary>
    public static string AddUpgradedGear(this Player account, int equipmentId)
    {
        string uid = account.NewUid();
        int position = account.World.Tables.equipCfg[equipmentId].type;
        account.Gear.Add(uid, new() { id = uid, equipmentId = equipmentId, position = position, count = 1, star = 5 });
        return uid;
    }

    /// <summary>Puts five good heroes of this level into every line-up. If called again, it changes the level of the same heroes.</summary>
    public static void SetTeam(this Player account, int level)
    {
        string[] team = [.. GoodTeam.Select(heroId => SetLevel(account, FindHero(heroId) ?? account.AddHero(heroId), level).id)];
        foreach (var lineUp in account.Part<FormationState>().modes.Values) lineUp.heros = [.. team];

        // The heroes of an account can only be changed if they are fetched by Find.
        HttpRoleInfo? FindHero(int heroId) => account.Heroes.Find(account.Heroes.FirstOrDefault(hero => hero.heroId == heroId)?.id);
    }

    /// <summary>Makes the account look as if it were several months old: every feature is unlocked, and there is something to do in each.</summary>
    public static void MakeVeteran(this Player account)
    {
        var tables = account.World.Tables;
        account.SetStage(VeteranStage);
        account.SetTeam(level: 160);
        // Space for all heroes that follow.
        account.Part<HeroLimitState>().bought = 20;
        foreach (var hero in tables.roleCfg.cfgData.Where(hero => hero.IsHero)) account.AddHero(hero.id);
        // Copies of a hero, which pay for the next star of another copy, and a hero for each number of stars with special rules.
        foreach (int star in (int[])[5, 5, 5, 6, 6, 9, 10, 13]) account.AddHero(GoodTeam[0], star);
        account.AddGrownHero(GoodTeam[1], level: 240, star: 15);
        account.AddGrownHero(GoodTeam[2], level: 10);
        foreach (var piece in tables.equipCfg.cfgData) account.AddGear(piece.id, count: 3);
        foreach (var rune in tables.runeInfoCfg.cfgData)
            for (int copies = 0; copies < 6; copies++) account.AddRune(rune.id);
        // More experience would change the player's level.
        foreach (var item in tables.itemCfg.cfgData.Where(item => item.id != E_ITEM_EASY.playerExp)) account.AddItem(item.id, CountOf(item.id));

        static long CountOf(int item) => item switch
        {
            E_ITEM_EASY.gold or E_ITEM_EASY.heroExp => 50_000_000,
            // Currencies.
            < 203 => 20_000,
            // Materials for heroes and gear.
            < 232 => 200,
            _ => 30,
        };
    }

    /// <summary>Sets the number of an item in the account.</summary>
    public static void SetItem(this Player account, int item, long count)
    {
        long more = count - account.Items.Held(item);
        if (more < 0) account.Pay(item, -more);
        else account.AddItem(item, more);
    }

    public static void AddItem(this Player account, int item, long count)
    {
        if (account.World.Tables.itemCfg[item].id == 0) throw new InvalidOperationException($"There is no item {item}.");
        account.Give(Player.ItemReward(item, count));
    }

    private static HttpRoleInfo SetLevel(Player account, HttpRoleInfo hero, int level)
    {
        var tables = account.World.Tables;
        if (tables.heroLevelCfg[level].id == 0) throw new InvalidOperationException($"There is no hero level {level}.");
        hero.level = level;
        hero.star = Math.Max(hero.star, tables.getLvNeedStar(level));
        hero.advance = tables.getLvNeedAdv(level);
        return hero;
    }
}
