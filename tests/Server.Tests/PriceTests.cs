/*
 * Compares what calls really take from an account with prices worked out from the raw cells of the
 * game's tables. A Sale holds the name of a call, a delegate that prepares the account and returns
 * the request, and one that writes the expected price as text. The test gives each Sale a new
 * player, runs Arrange, counts the possessions, makes the call and counts again. Normalise then
 * brings the loss and the price into one form, so that they can be compared as strings. Arrange
 * must be finished before the first count, or its own changes would look like part of the price.
 */
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// What every call takes from the player. The prices are read here from the cells of the tables, and not with the rules that
/// screens and server share, so that a mistake in those is noticed.
/// </summary>
public sealed class PriceTests
{
    /// <summary>
    /// These ids refer to the game's own tables, which the test loads. The same hero serves as the
    /// one to be improved and as the material for it.
    /// </summary>
    private const int Hero = 10502, MysteryShop = 11, GeneralStore = 12;

    /// <summary>Weapons of grade 2, 4 and 6.</summary>
    private const int Sword = 5, SilverSword = 13, BestSword = 21;

    /// <summary>A talent, and the item from which a hero learns it.</summary>
    private const int Talent = 7, TalentBook = 307;

    /// <summary>
    /// These ids are the left side of the price entries, and must equal the keys of the account's
    /// items for a loss to be matched with its price.
    /// </summary>
    private const int Gold = E_ITEM_EASY.gold, Gems = E_ITEM_EASY.gem, ExplorePoints = E_ITEM_EASY.explorePoint, HeroExp = E_ITEM_EASY.heroExp,
        LevelStone = E_ITEM_EASY.lvStone, SyncStone = E_ITEM_EASY.syncStone, CommonBook = E_ITEM_EASY.book, GearExp = E_ITEM_EASY.equipExp1,
        SummonTicket = 204;

    /// <summary>Cards that replace any hero with 5, 6 or 9 stars as material.</summary>
    private const int FiveStarCard = E_ITEM_EASY.all5, SixStarCard = E_ITEM_EASY.all6, NineStarCard = E_ITEM_EASY.all9;

    /// <param name="Arrange">Changes an advanced account so that the call is granted, and returns the request.</param>
    /// <param name="Price">Entries of item:count, separated by "|". Heroes and runes that are used up are written as "heroes:1".</param>
    private sealed record Sale(string Call, Func<Player, object> Arrange, Func<CfgMgr, string> Price);

    /// <summary>
    /// Calls may occur several times, with accounts in different states, such as a summon that is
    /// free and one that isn't. The delegates run only inside the test, where the account and the
    /// tables exist.
    /// </summary>
    private static readonly Sale[] Sales =
    [
        new("hero.LevelUp", account => new { account.AddGrownHero(Hero, level: 11).id, level = 3 },
            tables => string.Join('|', new[] { 11, 12, 13 }.Select(level => tables.heroLevelCfg[level])
                .Select(row => $"{Gold}:{row.coin}|{HeroExp}:{row.item1}"))),
        new("hero.UpgradeAdvance",
            account =>
            {
                var hero = account.AddGrownHero(Hero, level: 40);
                // MakeVeteran doesn't set this for a newly added hero, so the rank is given here.
                // The price below depends on it.
                hero.advance = 2;
                return new { hero.id };
            },
            tables =>
            {
                // The price is in the row of the rank to be reached, 2 + 1. hero.LevelUp above
                // differs: it adds up the rows of the levels that are left behind, 11, 12 and 13
                // for three steps from level 11.
                var nextRank = tables.heroAdvanceCfg[3];
                return $"{Gold}:{nextRank.coin}|{HeroExp}:{nextRank.item1}|{LevelStone}:{nextRank.item2}";
            }),
        new("hero.UpgradeStar",
            account => new { account.AddHero(Hero, star: 13).id, heros = Copies(account, 2), items = Items((SixStarCard, 1), (NineStarCard, 1)) },
            _ => $"{SixStarCard}:1|{NineStarCard}:1|heroes:2"),
        new("hero.UpgradeStar",
            account => new { account.AddHero(Hero, star: 5).id, heros = Copies(account, 1), items = Items((FiveStarCard, 1)) },
            _ => $"{FiveStarCard}:1|heroes:1"),
        new("hero.UpgradeAwakeLevel", account => new { uid = HeroReadyToAwaken(account), pos = 1, heros = Copies(account, 1), items = new { } },
            _ => "heroes:1"),
        new("hero.StudyHeroTalent", account => new { uid = account.AddHero(Hero, star: 15).id, pos = 1, tid = Talent }, _ => $"{TalentBook}:1"),
        new("hero.UpgradeHeroTalent", HeroWithTalent, tables =>
        {
            // Both cells are split at the colon, and only the second value, the count, is used.
            // The items come from the constants: the talent's own book for the first cost, the
            // common book for the second.
            string ownBooks = Cell(tables, E_GLOBALPAR.talentUpgradeCost1, ':', index: 1);
            string commonBooks = Cell(tables, E_GLOBALPAR.talentUpgradeCost2, ':', index: 1);
            return $"{TalentBook}:{ownBooks}|{CommonBook}:{commonBooks}";
        }),
        new("hero.ForgetHeroTalent", HeroWithTalent, tables => Cell(tables, E_GLOBALPAR.forgetTalentCost)),
        new("hero.RebornHero", account => new { account.AddGrownHero(Hero, level: 30).id }, tables => Cell(tables, E_GLOBALPAR.rebornCost)),
        new("hero.RollbackHeroTo6Star", account => new { account.AddHero(Hero, star: 8).id }, tables => Cell(tables, E_GLOBALPAR.rollbackCost)),
        new("hero.RollbackHeroTo9Star", account => new { account.AddHero(Hero, star: 12).id }, tables => Cell(tables, E_GLOBALPAR.reviveCost)),
        new("hero.RepatriateHero", account => new { ids = Copies(account, 2) }, _ => "heroes:2"),

        new("hero.EquipmentAddExp", _ => new { id = $"{Sword}", costItem = Items((GearExp, 2)) },
            tables => $"{GearExp}:2|{Gold}:{2 * tables.itemCfg[GearExp].value1 * GradeOf(tables, Sword).expChange}"),
        new("hero.EquipmentUpgradeAdvance", account => new { id = UidOfBestSword(account) },
            tables => $"{E_ITEM_EASY.equipRank1}:1|{Gold}:{GradeOf(tables, BestSword).needGold.Split(':')[1]}"),
        // The gold that the copy's stars have cost comes back: 8 for each of 1800 points.
        new("hero.EquipmentUpgradeAdvance", account => new { id = $"{SilverSword}", costEquipment = new[] { account.AddUpgradedGear(SilverSword) } },
            _ => $"{Gold}:{50_000 - 8 * 1800}"),
        new("hero.RebuildEquipment", account => new { id = UidOfBestSword(account) },
            tables => $"{E_ITEM_EASY.equipRemakeRnd}:{GradeOf(tables, BestSword).needCoin.Split(':')[0]}"),
        new("hero.RebuildEquipmentPlus", account => new { id = UidOfBestSword(account), heroId = Hero }, _ => $"{E_ITEM_EASY.equipRemakeChoose}:1"),

        new("rune.MergeRune",
            account =>
            {
                // One rune to be improved and RunesForMerge others to be used up. The price below
                // says 5 as a plain number, so a change of that constant shows up as a mistake.
                string[] runes = [.. Enumerable.Range(0, 1 + GearRules.RunesForMerge).Select(_ => account.AddRune(3).id)];
                return new { runeId = runes[0], costRuneId = runes[1..] };
            },
            tables => "runes:5|" + tables.runeInfoCfg[3].mergeCost),
        new("rune.EvolveRune", account => new { runeId = TemperedRune(account, times: 0) }, tables => TemperPrice(tables, timesBefore: 0)),
        new("rune.EvolveRune", account => new { runeId = TemperedRune(account, times: 1) }, tables => TemperPrice(tables, timesBefore: 1)),
        new("rune.RebuildRune", account => new { runeId = account.AddRune(GearRules.BestRune).id },
            tables => tables.runeInfoCfg[GearRules.BestRune].remakeCost),

        new("beast.UpgradeBeast",
            account =>
            {
                // The beast must exist already, since Find would otherwise give null and the
                // assignment would throw. The price is read from row 3, the level that the beast
                // has before the call.
                account.Part<BeastState>().beasts.Find(beast => beast.beast_id == 2)!.level = 3;
                return new { bid = 2 };
            },
            tables => tables.beastLvCfg[3].coin2 + "|" + tables.beastLvCfg[3].exp2),

        new("worldBoss.BuyChallengeCount", _ => new { count = 10 },
            tables => $"{Gems}:{10 * int.Parse(Cell(tables, E_GLOBALPAR.世界BOSS门票钱_钻石))}"),
        new("pointLeague.Fight",
            account =>
            {
                // With no free fights left, the fight has to be paid for with a ticket. The enemy
                // is one of the invented people, who are there without any login.
                account.Part<ArenaState>().free = 0;
                return new { enemyUid = account.World.People.First(person => person.Value.invented).Key, success = true };
            },
            _ => $"{ArenaRules.Ticket}:1"),
        new("expedition.Revive",
            account =>
            {
                // Health 0 means that the hero has fallen, so there is somebody to revive.
                account.Part<ExpeditionState>().health[account.Heroes.First().id] = 0;
                return new { };
            },
            _ => $"{ExpeditionRules.ReviveItem}:1"),

        new("shop.Buy", _ => new { shopId = GeneralStore, goodsId = 120106, count = 3 }, tables => PriceOfGoods(tables, 120106, count: 3)),
        new("shop.Buy", _ => new { shopId = 1, goodsId = 10001, count = 1 }, tables => PriceOfGoods(tables, 10001, count: 1)),
        new("shop.RefreshShopById",
            account =>
            {
                // Starting the free period now keeps a free refresh from being due. The two paid
                // refreshes must agree with the factor 2 in the price below.
                account.Part<ShopState>().stalls[MysteryShop] = new() { paidRefreshes = 2, freeSince = account.World.Clock.Now };
                return new { id = new[] { MysteryShop } };
            },
            tables =>
            {
                var shop = tables.Shops[MysteryShop];
                // The cell holds the first price and the increase per paid refresh. If it were
                // "20:10", the third refresh would cost 20 + 2 * 10 = 40.
                int[] firstPriceAndIncrease = [.. shop.costAdd.Split(':').Select(int.Parse)];
                return $"{shop.costId}:{firstPriceAndIncrease[0] + 2 * firstPriceAndIncrease[1]}";
            }),

        // Type 1 pays with diamonds, type 2 with stones.
        new("sync.UnlockSyncCell", account => BuyResonanceSlot(account, openSlots: 5, costType: 1), tables => $"{Gems}:{tables.syncUnlockCfg[6].cost1}"),
        new("sync.UnlockSyncCell", account => BuyResonanceSlot(account, openSlots: 9, costType: 2),
            tables => $"{SyncStone}:{tables.syncUnlockCfg[10].cost2}"),
        // The five slots that come with super resonance don't raise the price.
        new("sync.UnlockSyncCell",
            account =>
            {
                account.Part<Resonance>().info.sync_super = 1;
                // Ten slots are open, but five of them don't count, so the price is that of the
                // sixth slot, just as in the case with five open slots and no super resonance.
                return BuyResonanceSlot(account, openSlots: 5 + 5, costType: 1);
            },
            tables => $"{Gems}:{tables.syncUnlockCfg[6].cost1}"),
        new("sync.UpgradeSyncLv",
            account =>
            {
                ReachSuperResonance(account);
                return new { };
            },
            tables =>
            {
                // Despite the variable's name, this is the row of the level that the resonance has
                // now, which ReachSuperResonance has set. It holds the price of the step to the
                // next one.
                var nextLevel = tables.syncLvCfg[CfgMgr.SyncFollowsUpTo];
                return $"{HeroExp}:{nextLevel.exp}|{Gold}:{nextLevel.coin}|{LevelStone}:{nextLevel.stone}";
            }),

        new("item.Rental", _ => new { type = 1 }, _ => ""),
        new("item.Rental", _ => new { type = 2 }, tables => Cell(tables, E_GLOBALPAR.收租功能参数价格, '|', index: 1)),
        new("item.Rental", _ => new { type = 3 }, tables => Cell(tables, E_GLOBALPAR.收租功能参数价格, '|', index: 2)),
        new("hangon.QuickWithdrawReward",
            account =>
            {
                // Two claims are used up, so the third price applies, which has index 2 in the
                // cell.
                account.Part<Story>().quickClaims = 2;
                return new { };
            },
            tables => $"{Gems}:{Cell(tables, E_GLOBALPAR.快速挂机价格, '|', index: 2)}"),
        new("item.MergeFragment",
            account =>
            {
                var fragment = RandomFragment(account.World.Tables);
                // The stock must cover the request, which is for twice value2. The heroes gained
                // by the merge don't disturb the comparison, because Normalise drops gains.
                account.SetItem(fragment.id, 1000);
                return Items((fragment.id, 2 * fragment.value2));
            },
            tables => $"{RandomFragment(tables).id}:{2 * RandomFragment(tables).value2}"),
        new("item.OpenRandGift", account => Items((RewardBox(account.World.Tables), 4)), tables => $"{RewardBox(tables)}:4"),

        new("lottery.start", account => Summon(account, count: 1, lastFree: account.World.Clock.Now), _ => $"{SummonTicket}:1"),
        new("lottery.start", account => Summon(account, count: 10, lastFree: 0), _ => $"{SummonTicket}:10"),
        new("lottery.start", account => Summon(account, count: 1, lastFree: 0), _ => ""),

        new("explore.RefreshTask", account => RefreshErrands(account, freeRefreshes: 1, tickets: 5), _ => ""),
        new("explore.RefreshTask", account => RefreshErrands(account, freeRefreshes: 0, tickets: 5), _ => $"{DispatchRules.RefreshTicket}:1"),
        new("explore.RefreshTask", account => RefreshErrands(account, freeRefreshes: 0, tickets: 0), _ => $"{Gems}:30"),
        new("explore.DoTask", account => new { taskId = AddErrand(account, isBegun: false), heros = Copies(account, 1) }, _ => $"{ExplorePoints}:400"),
        new("explore.QuickFinish", account => new { taskId = AddErrand(account, isBegun: true) }, _ => $"{Gems}:20"),

        // The first five places for heroes cost 50, and each further purchase 10 more. The account has bought twenty times before.
        new("user.IncrMaxHeroCount", _ => new { }, _ => $"{Gems}:{50 + 20 * 10}"),
        new("user.UpdateDisplayName",
            account =>
            {
                // Only the first name is free.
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
        // One server with the game's real tables serves all sales. What keeps them apart is that
        // each has its own player.
        using var server = new ServerFixture(tables: TableSet.Load(GameTables.Text));
        // Mistakes are collected instead of asserted one by one, so that a single run shows every
        // wrong price.
        List<string> mistakes = [];
        for (int i = 0; i < Sales.Length; i++)
        {
            var sale = Sales[i];
            // The index keeps the names different even where two sales use the same call.
            using var player = server.Login($"customer {i}");
            // Both variables need a value here, because the compiler can't tell that the lambdas
            // below will assign them before they are read.
            object request = new();
            SortedDictionary<string, long> before = [];
            server.Change(player.Uid, account =>
            {
                // Comes before Arrange, which then overrides single values of the advanced
                // account, such as used-up free fights.
                account.MakeVeteran();
                request = sale.Arrange(account);
            });
            server.Change(player.Uid, account => before = CountPossessions(account));
            // Refusal makes the call, and returns an empty text if the server has granted it.
            string refusal = player.Refusal(sale.Call, request);
            if (refusal.Length > 0)
            {
                // A refused call has no price to compare, so the refusal itself is reported. It
                // can mean that Arrange no longer meets the conditions of the call.
                mistakes.Add($"{sale.Call} {Json.Write(request)}: {refusal}");
                continue;
            }
            server.Change(player.Uid, account =>
            {
                var after = CountPossessions(account);
                // The loss is before minus after, and an item that has vanished counts as 0
                // afterwards. Gold paid and returned in one call is seen only as the difference:
                // for the silver sword, 50,000 - 8 * 1800 = 35,600. Things that the account had
                // none of before are not looked at.
                string taken = Normalise(string.Join('|', before.Select(thing => $"{thing.Key}:{thing.Value - after.GetValueOrDefault(thing.Key)}")));
                string price = Normalise(sale.Price(server.World.Tables));
                if (taken != price) mistakes.Add($"{sale.Call} {Json.Write(request)}: takes \"{taken}\" instead of \"{price}\"");
            });
        }
        Assert.True(mistakes.Count == 0, string.Join("\n", mistakes));
    }

    /// <summary>How many of each item the account has, by id, and how many heroes and runes.</summary>
    private static SortedDictionary<string, long> CountPossessions(Player account) =>
        new(account.Items.ToDictionary(item => $"{item.Key}", item => item.Value), StringComparer.Ordinal)
        {
            ["heroes"] = account.Heroes.Count, ["runes"] = account.Runes.Count,
        };

    /// <summary>Writes equal prices in the same way: sorted, with equal things added up, and without those that cost nothing.</summary>
    private static string Normalise(string price)
    {
        // The order is that of text and not of numbers, so "12" stands before "5". That does no
        // harm, as both sides are sorted alike.
        var totals = new SortedDictionary<string, long>(StringComparer.Ordinal);
        // Empty entries are skipped, so the price "" of a free call stays "" and equals a loss of
        // nothing.
        foreach (string entry in price.Split('|', StringSplitOptions.RemoveEmptyEntries))
        {
            string[] thingAndCount = entry.Split(':');
            // Adding up is needed where a price names an item repeatedly, as hero.LevelUp does for
            // its three levels: "1:10|1:20" becomes "1:30".
            totals[thingAndCount[0]] = totals.GetValueOrDefault(thingAndCount[0]) + long.Parse(thingAndCount[1]);
        }
        // Unchanged items have the total 0 and gained ones a negative total. Both are left out, so
        // rewards of a call are not checked here.
        return string.Join('|', totals.Where(total => total.Value > 0).Select(total => $"{total.Key}:{total.Value}"));
    }

    /// <summary>
    /// The enum's number is the id of the row. The text is returned as it stands, and where it
    /// already has the form item:count, it serves as a price directly.
    /// </summary>
    private static string Cell(CfgMgr tables, E_GLOBALPAR row) => tables.globalParCfg[(int)row].parameter;

    /// <summary>One value of a cell with several.</summary>
    private static string Cell(CfgMgr tables, E_GLOBALPAR row, char separator, int index) => Cell(tables, row).Split(separator)[index];

    /// <summary>Items and their counts, as requests have them.</summary>
    private static Dictionary<string, int> Items(params (int Id, int Count)[] items) => items.ToDictionary(item => $"{item.Id}", item => item.Count);

    /// <summary>Adds heroes with five stars, and returns their uids.</summary>
    private static string[] Copies(Player account, int count) => [.. Enumerable.Range(0, count).Select(_ => account.AddHero(Hero, star: 5).id)];

    /// <summary>
    /// The sales don't add this sword, so the account must already have it, or First throws. The
    /// requests name it by the uid of the piece, while those for the two weaker swords give the
    /// table's id as text.
    /// </summary>
    private static string UidOfBestSword(Player account) => account.Gear.First(piece => piece.equipmentId == BestSword).id;

    /// <summary>
    /// Takes two steps: the piece's row names its grade, and the grade's row has the costs.
    /// </summary>
    private static EquipLvCfg GradeOf(CfgMgr tables, int piece) => tables.equipLvCfg[tables.equipCfg[piece].lv];

    private static string TemperPrice(CfgMgr tables, int timesBefore)
    {
        // Each of the two cells lists one price per tempering, separated by "|". A rune that was
        // never tempered pays the first entry of both, and one that was tempered once pays the
        // second.
        var rune = tables.runeInfoCfg[GearRules.BestRune];
        return rune.upgradeCost.Split('|')[timesBefore] + "|" + rune.upgradeStone.Split('|')[timesBefore];
    }

    /// <summary>The fragments from which a random hero is made.</summary>
    private static ItemCfg RandomFragment(CfgMgr tables) => tables.itemCfg.cfgData.First(item => item.itemType == E_ItemType.随机英雄碎片7);

    /// <summary>
    /// The request and the price both ask here, so they name the same box.
    /// </summary>
    private static int RewardBox(CfgMgr tables) => tables.itemCfg.cfgData.First(item => item.itemType == E_ItemType.奖励礼包4).id;

    private static string PriceOfGoods(CfgMgr tables, int id, int count)
    {
        var goods = tables.goodsInfoCfg[id];
        // offValue is the percentage that is paid. The division comes last, so only the total is
        // rounded down: three pieces at 5 each with "90" cost 1350 / 100 = 13, whereas rounding
        // each piece would give 12.
        return $"{goods.exchangeId}:{count * goods.exchangeCount * int.Parse(goods.offValue) / 100}";
    }

    /// <summary>Gives the resonance its highest free level. From then on ("super"), the player buys further levels. Awakening needs a high one.</summary>
    private static void ReachSuperResonance(Player account)
    {
        var info = account.Part<Resonance>().info;
        (info.sync_lv, info.sync_super) = (CfgMgr.SyncFollowsUpTo, 1);
    }

    private static string HeroReadyToAwaken(Player account)
    {
        // A hero with 15 stars alone is not enough, so the resonance is raised as well.
        ReachSuperResonance(account);
        return account.AddHero(Hero, star: 15).id;
    }

    /// <summary>Adds a hero with a talent. Returns a request for that talent.</summary>
    private static object HeroWithTalent(Player account)
    {
        var hero = account.AddHero(Hero, star: 15);
        // The talent is put into the first place, which is the one that pos = 1 in the request
        // names.
        hero.talent_id_1 = Talent;
        return new { uid = hero.id, pos = 1 };
    }

    /// <summary>
    /// The number of temperings must be the same as timesBefore in the sale's price, which picks
    /// the entry of the cost cells.
    /// </summary>
    private static string TemperedRune(Player account, int times)
    {
        const int OrdinaryAbility = 1101;
        var rune = account.AddRune(GearRules.BestRune);
        // Tempering would skip a great ability without any cost.
        (rune.evolve, rune.baseAbility1) = (times, OrdinaryAbility);
        return rune.id;
    }

    private static object BuyResonanceSlot(Player account, int openSlots, int costType)
    {
        var slots = account.Part<Resonance>().cells;
        // Sets all slots, whatever the account had: the first openSlots are open and the rest
        // locked. The next one to buy is number openSlots + 1, so 9 open slots lead to the price
        // in row 10.
        for (int i = 0; i < slots.Count; i++) slots[i].lock_state = i < openSlots ? 1 : 0;
        return new { costType };
    }

    /// <param name="lastFree">When the last free summon was, in milliseconds since 1970.</param>
    private static object Summon(Player account, int count, long lastFree)
    {
        // The first summon of an account would be a special one.
        account.Part<SummonState>().pools[SummonPools.High] = new() { begun = true, lastFree = lastFree };
        // With lastFree = 0, a free summon is long due, and a single summon costs nothing. Ten at
        // once still cost ten tickets. With lastFree set to now, the single one costs a ticket
        // too.
        return new { sceneId = SummonPools.High, count };
    }

    private static object RefreshErrands(Player account, int freeRefreshes, int tickets)
    {
        // Both stocks are set, because the sales check which is used first: a free refresh, then a
        // ticket, and diamonds only when both are at 0.
        account.Part<DispatchState>().refreshes = freeRefreshes;
        account.SetItem(DispatchRules.RefreshTicket, tickets);
        return new { };
    }

    /// <summary>
    /// Adds a two-hour errand that costs 400 explore points, and returns its id. Finishing it immediately costs one diamond per six minutes.
    /// </summary>
    private static string AddErrand(Player account, bool isBegun)
    {
        // An errand that has begun ends two hours from now, so finishing it at once costs 120 / 6
        // = 20 diamonds, as the sale expects. For one that hasn't begun, the sale checks the 400
        // points taken at its start.
        var errand = new SearchTaskInfo
        {
            id = account.NewUid(), taskId = 2, quality = 2, star = 1, cost = 400, time = 2, reward = "1:1:100", heros = [],
            received = isBegun, finishTime = account.World.Clock.Now + 2 * DispatchRules.HourMs,
        };
        account.Part<DispatchState>().tasks.Add(errand);
        return errand.id;
    }
}
