using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// What every call takes from the player. The prices are read here from the cells of the tables, and not by the rules that
/// screens and server share, so that a mistake in those is seen.
/// </summary>
public sealed class PriceTests
{
    private const int Hero = 10502, Gold = 1, Gems = 2, HeroExp = 201, LevelStone = 202, CommonBook = 213, MysteryShop = 11;
    private const int Sword = 5, SilverSword = 13, BestSword = 21;

    /// <param name="Arrange">Changes an advanced account so that the call is granted, and returns the request.</param>
    /// <param name="Price">Entries of item:count, separated by "|". Heroes and runes that are used up are written as "heroes:1".</param>
    private sealed record Sale(string Call, Func<Player, object> Arrange, Func<CfgMgr, string> Price);

    private static readonly Sale[] Sales =
    [
        new("hero.LevelUp", account => new { account.AddGrownHero(Hero, level: 11).id, level = 3 },
            tables => string.Join('|',
                Enumerable.Range(11, 3).Select(level => $"{Gold}:{tables.heroLevelCfg[level].coin}|{HeroExp}:{tables.heroLevelCfg[level].item1}"))),
        new("hero.UpgradeAdvance",
            account =>
            {
                var hero = account.AddGrownHero(Hero, level: 40);
                hero.advance = 2;
                return new { hero.id };
            },
            tables => tables.heroAdvanceCfg[3] is var rank ? $"{Gold}:{rank.coin}|{HeroExp}:{rank.item1}|{LevelStone}:{rank.item2}" : ""),
        new("hero.UpgradeStar", account => new { account.AddHero(Hero, 13).id, heros = Copies(account, 2, star: 5), items = new Dictionary<string, int> { ["802"] = 1, ["803"] = 1 } }, _ => "802:1|803:1|heroes:2"),
        new("hero.UpgradeStar", account => new { account.AddHero(Hero, 5).id, heros = Copies(account, 1, star: 5), items = new Dictionary<string, int> { ["801"] = 1 } }, _ => "801:1|heroes:1"),
        new("hero.UpgradeAwakeLevel",
            account => new { uid = Awakened(account).id, pos = 1, heros = Copies(account, 1, star: 5), items = new { } }, _ => "heroes:1"),
        new("hero.StudyHeroTalent", account => new { uid = account.AddHero(Hero, 15).id, pos = 1, tid = 7 }, _ => "307:1"),
        new("hero.UpgradeHeroTalent", account => Talented(account),
            tables => $"307:{Cell(tables, E_GLOBALPAR.talentUpgradeCost1, ':', 1)}|{CommonBook}:{Cell(tables, E_GLOBALPAR.talentUpgradeCost2, ':', 1)}"),
        new("hero.ForgetHeroTalent", account => Talented(account), tables => Cell(tables, E_GLOBALPAR.forgetTalentCost)),
        new("hero.RebornHero", account => new { account.AddGrownHero(Hero, level: 30).id }, tables => Cell(tables, E_GLOBALPAR.rebornCost)),
        new("hero.RollbackHeroTo6Star", account => new { account.AddHero(Hero, 8).id }, tables => Cell(tables, E_GLOBALPAR.rollbackCost)),
        new("hero.RollbackHeroTo9Star", account => new { account.AddHero(Hero, 12).id }, tables => Cell(tables, E_GLOBALPAR.reviveCost)),
        new("hero.RepatriateHero", account => new { ids = new[] { account.AddHero(Hero, 5).id, account.AddHero(Hero, 5).id } }, _ => "heroes:2"),

        new("hero.EquipmentAddExp", _ => new { id = $"{Sword}", costItem = new Dictionary<string, int> { ["217"] = 2 } },
            tables => $"217:2|{Gold}:{2 * tables.itemCfg[217].value1 * Grade(tables).expChange}"),
        new("hero.EquipmentUpgradeAdvance", account => new { account.Gear.First(piece => piece.equipmentId == BestSword).id }, tables => $"222:1|{Gold}:{Grade(tables, BestSword).needGold.Split(':')[1]}"),
        // The gold that the copy's stars have cost comes back: 8 for each of 1800 points.
        new("hero.EquipmentUpgradeAdvance", account => new { id = $"{SilverSword}", costEquipment = new[] { account.AddUpgradedGear(SilverSword) } },
            _ => $"{Gold}:{50_000 - 14_400}"),
        new("hero.RebuildEquipment", account => new { account.Gear.First(piece => piece.equipmentId == BestSword).id }, tables => $"228:{Grade(tables, BestSword).needCoin.Split(':')[0]}"),
        new("hero.RebuildEquipmentPlus", account => new { account.Gear.First(piece => piece.equipmentId == BestSword).id, heroId = Hero }, _ => "231:1"),

        new("rune.MergeRune", account => new { runeId = account.AddRune(3).id, costRuneId = Enumerable.Range(0, 5).Select(_ => account.AddRune(3).id).ToArray() },
            tables => "runes:5|" + tables.runeInfoCfg[3].mergeCost),
        new("rune.EvolveRune", account => new { runeId = Tempered(account, 0) }, tables => Temper(tables, 0)),
        new("rune.EvolveRune", account => new { runeId = Tempered(account, 1) }, tables => Temper(tables, 1)),
        new("rune.RebuildRune", account => new { runeId = account.AddRune(GearRules.BestRune).id }, tables => tables.runeInfoCfg[GearRules.BestRune].remakeCost),

        new("beast.UpgradeBeast",
            account =>
            {
                account.Part<BeastState>().beasts.Find(beast => beast.beast_id == 2)!.level = 3;
                return new { bid = 2 };
            },
            tables => tables.beastLvCfg[3].coin2 + "|" + tables.beastLvCfg[3].exp2),

        new("worldBoss.BuyChallengeCount", _ => new { count = 10 }, tables => $"{Gems}:{10 * int.Parse(Cell(tables, E_GLOBALPAR.世界BOSS门票钱_钻石))}"),
        new("pointLeague.Fight",
            account =>
            {
                account.Part<ArenaState>().free = 0;
                return new { enemyUid = account.World.People.First(person => person.Value.invented).Key, success = true };
            },
            _ => "216:1"),
        new("expedition.Revive",
            account =>
            {
                account.Part<ExpeditionState>().health[account.Heroes.First().id] = 0;
                return new { };
            },
            _ => "225:1"),

        new("shop.Buy", _ => new { shopId = 12, goodsId = 120106, count = 3 }, tables => Ware(tables, 120106, 3)),
        new("shop.Buy", _ => new { shopId = 1, goodsId = 10001, count = 1 }, tables => Ware(tables, 10001, 1)),
        new("shop.RefreshShopById",
            account =>
            {
                account.Part<ShopState>().stalls[MysteryShop] = new() { paidRefreshes = 2, freeSince = account.World.Clock.Now };
                return new { id = new[] { MysteryShop } };
            },
            tables => tables.Shops[MysteryShop] is var shop && shop.costAdd.Split(':') is [var first, var more]
                ? $"{shop.costId}:{int.Parse(first) + 2 * int.Parse(more)}"
                : ""),

        new("sync.UnlockSyncCell", account => Slots(account, open: 5, costType: 1), tables => $"{Gems}:{tables.syncUnlockCfg[6].cost1}"),
        new("sync.UnlockSyncCell", account => Slots(account, open: 9, costType: 2), tables => $"207:{tables.syncUnlockCfg[10].cost2}"),
        // The five slots that come with super resonance don't raise the price.
        new("sync.UnlockSyncCell",
            account =>
            {
                account.Part<Resonance>().info.sync_super = 1;
                return Slots(account, open: 5 + 5, costType: 1);
            },
            tables => $"{Gems}:{tables.syncUnlockCfg[6].cost1}"),
        new("sync.UpgradeSyncLv",
            account =>
            {
                var info = account.Part<Resonance>().info;
                (info.sync_lv, info.sync_super) = (CfgMgr.SyncFollowsUpTo, 1);
                return new { };
            },
            tables => tables.syncLvCfg[CfgMgr.SyncFollowsUpTo] is var row ? $"{HeroExp}:{row.exp}|{Gold}:{row.coin}|{LevelStone}:{row.stone}" : ""),

        new("item.Rental", _ => new { type = 1 }, _ => ""),
        new("item.Rental", _ => new { type = 2 }, tables => Cell(tables, E_GLOBALPAR.收租功能参数价格, '|', 1)),
        new("item.Rental", _ => new { type = 3 }, tables => Cell(tables, E_GLOBALPAR.收租功能参数价格, '|', 2)),
        new("hangon.QuickWithdrawReward",
            account =>
            {
                account.Part<Story>().quickClaims = 2;
                return new { };
            },
            tables => $"{Gems}:{Cell(tables, E_GLOBALPAR.快速挂机价格, '|', 2)}"),
        new("item.MergeFragment",
            account =>
            {
                var fragment = Fragment(account.World.Tables);
                account.SetItem(fragment.id, 1000);
                return new Dictionary<string, int> { [$"{fragment.id}"] = 2 * fragment.value2 };
            },
            tables => $"{Fragment(tables).id}:{2 * Fragment(tables).value2}"),
        new("item.OpenRandGift", account => new Dictionary<string, int> { [$"{Box(account.World.Tables)}"] = 4 }, tables => $"{Box(tables)}:4"),

        new("lottery.start", account => Summon(account, count: 1, lastFree: account.World.Clock.Now), _ => "204:1"),
        new("lottery.start", account => Summon(account, count: 10, lastFree: 0), _ => "204:10"),
        new("lottery.start", account => Summon(account, count: 1, lastFree: 0), _ => ""),

        new("explore.RefreshTask", account => Refresh(account, free: 1, tickets: 5), _ => ""),
        new("explore.RefreshTask", account => Refresh(account, free: 0, tickets: 5), _ => "229:1"),
        new("explore.RefreshTask", account => Refresh(account, free: 0, tickets: 0), _ => $"{Gems}:30"),
        new("explore.DoTask", account => Errand(account, isBegun: false), _ => "3:400"),
        new("explore.QuickFinish", account => Errand(account, isBegun: true), _ => $"{Gems}:20"),

        // Five places were bought twenty times before.
        new("user.IncrMaxHeroCount", _ => new { }, _ => $"{Gems}:250"),
        new("user.UpdateDisplayName",
            account =>
            {
                account.Profile.named = true;
                return new { newName = "小木马" };
            },
            tables => Cell(tables, E_GLOBALPAR.改名消耗)),
    ];

    /// <summary>All calls with a price that are checked here or in their own test.</summary>
    public static IEnumerable<string> Calls => Sales.Select(sale => sale.Call).Append("expedition.DoNodeEvent").Append("item.OpenCustomGift");

    [Fact]
    public void Every_call_takes_what_the_tables_say()
    {
        using var server = new ServerFixture(tables: TableSet.Load(GameTables.Text));
        List<string> wrong = [];
        foreach (var (sale, number) in Sales.Select((sale, number) => (sale, number)))
        {
            using var player = server.Login($"customer {number}");
            object request = new();
            SortedDictionary<string, long> before = [];
            server.Change(player.Uid, account =>
            {
                account.MakeVeteran();
                request = sale.Arrange(account);
            });
            server.Change(player.Uid, account => before = Held(account));
            string refusal = player.Refusal(sale.Call, request);
            if (refusal.Length > 0)
            {
                wrong.Add($"{sale.Call} {Json.Write(request)}: {refusal}");
                continue;
            }
            server.Change(player.Uid, account =>
            {
                var after = Held(account);
                string taken = Sum(string.Join('|', before.Select(thing => $"{thing.Key}:{thing.Value - after.GetValueOrDefault(thing.Key)}")));
                string price = Sum(sale.Price(server.World.Tables));
                if (taken != price) wrong.Add($"{sale.Call} {Json.Write(request)}: takes \"{taken}\" instead of \"{price}\"");
            });
        }
        Assert.True(wrong.Count == 0, string.Join("\n", wrong));
    }

    private static SortedDictionary<string, long> Held(Player account)
    {
        var held = new SortedDictionary<string, long>(account.Items.ToDictionary(item => $"{item.Key}", item => item.Value), StringComparer.Ordinal)
        {
            ["heroes"] = account.Heroes.Count, ["runes"] = account.Runes.Count,
        };
        return held;
    }

    /// <summary>Normalises a price: sorted, with equal things added up, and without those that cost nothing.</summary>
    private static string Sum(string price) =>
        string.Join('|', price.Split('|', StringSplitOptions.RemoveEmptyEntries).Select(entry => entry.Split(':'))
        .GroupBy(entry => entry[0], entry => long.Parse(entry[1])).Where(thing => thing.Sum() > 0)
        .OrderBy(thing => thing.Key, StringComparer.Ordinal).Select(thing => $"{thing.Key}:{thing.Sum()}"));

    private static string Cell(CfgMgr tables, E_GLOBALPAR row) => tables.globalParCfg[(int)row].parameter;
    private static string Cell(CfgMgr tables, E_GLOBALPAR row, char separator, int place) => Cell(tables, row).Split(separator)[place];

    private static string[] Copies(Player account, int count, int star) =>
        [.. Enumerable.Range(0, count).Select(_ => account.AddHero(Hero, star).id)];

    private static EquipLvCfg Grade(CfgMgr tables, int piece = Sword) => tables.equipLvCfg[tables.equipCfg[piece].lv];

    private static string Temper(CfgMgr tables, int tempered) =>
        tables.runeInfoCfg[GearRules.BestRune] is var best
            ? best.upgradeCost.Split('|')[tempered] + "|" + best.upgradeStone.Split('|')[tempered]
            : "";

    private static ItemCfg Fragment(CfgMgr tables) => tables.itemCfg.cfgData.First(item => item.itemType == E_ItemType.随机英雄碎片7);
    private static int Box(CfgMgr tables) => tables.itemCfg.cfgData.First(item => item.itemType == E_ItemType.奖励礼包4).id;

    private static string Ware(CfgMgr tables, int id, int count) =>
        tables.goodsInfoCfg[id] is var goods ? $"{goods.exchangeId}:{count * goods.exchangeCount * int.Parse(goods.offValue) / 100}" : "";

    private static HttpRoleInfo Awakened(Player account)
    {
        var info = account.Part<Resonance>().info;
        (info.sync_lv, info.sync_super) = (CfgMgr.SyncFollowsUpTo, 1);
        return account.AddHero(Hero, 15);
    }

    private static object Talented(Player account)
    {
        var hero = account.AddHero(Hero, 15);
        hero.talent_id_1 = 7;
        return new { uid = hero.id, pos = 1 };
    }

    private static string Tempered(Player account, int times)
    {
        var rune = account.AddRune(GearRules.BestRune);
        // Tempering would skip a great ability without any cost, so an ordinary one is set.
        (rune.evolve, rune.baseAbility1) = (times, 1101);
        return rune.id;
    }

    private static object Slots(Player account, int open, int costType)
    {
        foreach (var (cell, place) in account.Part<Resonance>().cells.Select((cell, place) => (cell, place))) cell.lock_state = place < open ? 1 : 0;
        return new { costType };
    }

    private static object Summon(Player account, int count, long lastFree)
    {
        account.Part<SummonState>().pools[SummonPools.High] = new() { begun = true, lastFree = lastFree };
        return new { sceneId = SummonPools.High, count };
    }

    private static object Refresh(Player account, int free, int tickets)
    {
        account.Part<DispatchState>().refreshes = free;
        account.SetItem(DispatchRules.RefreshTicket, tickets);
        return new { };
    }

    /// <summary>A two-hour errand that costs 400 explore points. Finishing it immediately costs one diamond per six minutes.</summary>
    private static object Errand(Player account, bool isBegun)
    {
        var errand = new SearchTaskInfo
        {
            id = account.NewUid(), taskId = 2, quality = 2, star = 1, cost = 400, time = 2, reward = "1:1:100", heros = [],
            received = isBegun, finishTime = account.World.Clock.Now + 2 * 3_600_000,
        };
        account.Part<DispatchState>().tasks.Add(errand);
        return isBegun ? new { taskId = errand.id } : new { taskId = errand.id, heros = new[] { account.AddHero(Hero, 5).id } };
    }
}
