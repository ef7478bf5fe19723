using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// What every call gives to the player. <see cref="PriceTests"/> does the same for costs. The rewards are read directly from the table
/// cells here, and not with the server's rules. There is no randomness: reward boxes always give their first possible entry.
/// </summary>
public sealed class RewardTests
{
    /// <summary>The stage that the player fights next, as <see cref="AccountGrants.MakeVeteran"/> sets it.</summary>
    private const int Stage = 75;

    private const int Hero = 10502, SilverSword = 13, RealmStage = 1003;

    /// <summary>A talent, and the item from which a hero learns it.</summary>
    private const int Talent = 7, TalentBook = 307;

    private const int Gold = E_ITEM_EASY.gold, Gems = E_ITEM_EASY.gem, ArenaCoin = ArenaRules.Coin, PlayerExp = E_ITEM_EASY.playerExp,
        GrowScore = E_ITEM_EASY.growScore, Medals = E_ITEM_EASY.medal, HeroExp = E_ITEM_EASY.heroExp, LevelStone = E_ITEM_EASY.lvStone,
        CommonBook = E_ITEM_EASY.book;

    /// <summary>The activity points of the week. They aren't an item, so they have a name of their own here.</summary>
    private const string WeeklyActivity = "week:activity";

    private static readonly DateTimeOffset Opening = new(2025, 3, 3, 9, 0, 0, TimeSpan.Zero);
    private static readonly TableSet Set = TablesWithoutChance();
    private static readonly CfgMgr Tables = new(Set);

    /// <summary>The experience from player level 10 to 12.</summary>
    private static readonly int ExpOfTwoLevels = Tables.playerLevelCfg[10].exp + Tables.playerLevelCfg[11].exp;

    /// <param name="Arrange">Changes an advanced account so that the call is granted, and returns the request.</param>
    /// <param name="Reward">
    /// Entries of type:id:count as in the tables, separated by "|". The types are 1 item, 2 hero, 3 gear, 6 rune, and 4 for a reward box, which
    /// stands for its contents.
    /// </param>
    private sealed record Gift(string Call, Func<Player, object> Arrange, string Reward);

    private static readonly Gift[] Gifts =
    [
        new("hangon.FinishStage", _ => new { stageId = Stage, success = true }, Box(Tables.mapCfg[Stage].reward)),
        new("hangon.QuickWithdrawReward", _ => new { }, IdleReward(minutes: 120)),
        new("hangon.WithdrawReward", account => BeIdle(account, hours: 3), IdleReward(minutes: 180)),
        new("hangon.WithdrawReward", account => BeIdle(account, hours: 30), IdleReward(60 * int.Parse(Cell(E_GLOBALPAR.主线挂机时长限制_小时)))),

        new("tower.Fight",
            account =>
            {
                account.Part<TowerState>().passed = 6;
                return new StageReport(7, success: true);
            },
            Box(Tables.towerCfg[7].reward)),
        new("materialZone.Fight",
            account =>
            {
                account.Part<ZoneState>().passed = [201, 202];
                return new StageReport(203, success: true);
            },
            Box(Tables.stuffInfos[StuffType.Hero].Find(row => row.id == 203)!.reward)),
        new("worldBoss.Fight", _ => new { bossId = 2, hpDamage = Tables.bossCfg[2].full_damage }, Tables.bossCfg[2].reward),
        // With this damage, the player kills the boss.
        new("worldBoss.Fight", _ => new { bossId = 3, hpDamage = Tables.bossCfg[3].hp },
            Tables.bossCfg[3].reward + "|" + Tables.bossCfg[3].killer_reward),

        new("samsaraChallenge.FinishWave",
            account =>
            {
                account.Part<PhantomState>().fight = new() { stageId = RealmStage };
                return new { stageId = RealmStage, wave = PhantomInfo.Waves };
            },
            Tables.phantomCfg[RealmStage].time_reward),
        new("samsaraChallenge.ReceiveReward", account => OpenRealmChest(account, wave: 6), Tables.phantomCfg[RealmStage].reward_6),
        new("samsaraChallenge.ReceiveReward", account => OpenRealmChest(account, wave: 9), Tables.phantomCfg[RealmStage].reward_9),
        new("samsaraChallenge.ReceiveReward", account => OpenRealmChest(account, wave: 12), Tables.phantomCfg[RealmStage].reward_12),

        new("pointLeague.Fight", account => FightInhabitant(account, success: true), $"1:{ArenaCoin}:20"),
        new("pointLeague.Fight", account => FightInhabitant(account, success: false), $"1:{ArenaCoin}:5"),
        new("pointLeague.OpenRewardBox",
            account =>
            {
                account.Part<ArenaState>().fights = 50;
                return new { totalFightCount = 20 };
            },
            Box(Cell(E_GLOBALPAR.竞技场赛季宝箱, '|', index: 2))),

        new("task.ReceiveReward", account => FinishTask(account, task: 10, E_TASK_TARGET.FightZone), TaskReward(10)),
        // The activity points of a weekly task count for the week.
        new("task.ReceiveReward", account => FinishTask(account, task: 26, E_TASK_TARGET.FightZone),
            TaskReward(26).Replace($"1:{Medals}:", WeeklyActivity + ":")),
        new("task.ReceiveReward", account => FinishTask(account, task: 403, E_TASK_TARGET.StoryStage), TaskReward(403)),
        // The seven-day event adds points of its own. The second task is one of its challenges, which have another number of points.
        new("task.ReceiveReward", account => FinishTask(account, task: 2012, E_TASK_TARGET.StoryStage),
            TaskReward(2012) + "|" + Cell(E_GLOBALPAR.七日活动活跃1)),
        new("task.ReceiveReward", account => FinishTask(account, task: 2015, E_TASK_TARGET.StoryStage),
            TaskReward(2015) + "|" + Cell(E_GLOBALPAR.七日活动活跃2)),
        new("task.OpenSevenDayRewardBox", _ => new { medalCount = new[] { 60 } }, Box(Cell(E_GLOBALPAR.七日福利宝箱, '|', index: 2))),
        new("task.OpenDailyRewardBox", account => OpenActivityChest(account, medals: 60), Box(Cell(E_GLOBALPAR.任务_日常活跃度宝箱, '|', index: 2))),
        new("task.OpenWeeklyRewardBox", account => OpenActivityChest(account, medals: 300), Box(Cell(E_GLOBALPAR.任务_周常活跃度宝箱, '|', index: 2))),

        new("commonCheckin.MonthlyCheckin",
            account =>
            {
                account.Part<CheckInState>().monthly.claimed = 15;
                return new { day = 16 };
            },
            TaskReward(1016)),
        new("commonCheckin.FreshPlayerCheckin",
            account =>
            {
                account.Part<CheckInState>().newcomer.claimed = 4;
                return new { day = 5 };
            },
            TaskReward(1045)),

        // The third task of the second rank.
        new("grow.ClaimGrowTask", account => FinishGrowthRank(account, rank: 2, unclaimedTask: 506),
            $"{TaskReward(506)}|1:{GrowScore}:{Tables.growRewardCfg[2].growScore.Split(':')[2]}"),
        // The last task of the last rank also gives the reward of the rank.
        new("grow.ClaimGrowTask", account => FinishGrowthRank(account, rank: 12, unclaimedTask: 535),
            $"{TaskReward(535)}|1:{GrowScore}:{Tables.growRewardCfg[12].growScore.Split(':')[1]}|{Tables.growRewardCfg[12].lifetimeReward}"),
        new("grow.ClaimGrowDaily", account => FinishGrowthRank(account, rank: 3), Tables.growRewardCfg[3].everydayReward),
        new("grow.UpgradeGrowRank", account => FinishGrowthRank(account, rank: 3), Tables.growRewardCfg[3].lifetimeReward),
        new("beast.ClaimBeast",
            account =>
            {
                account.Part<TowerState>().passed = 300;
                return new { bid = 2, tid = 622 };
            },
            TaskReward(622)),

        new("explore.ReceivedRewards",
            account =>
            {
                account.Part<DispatchState>().tasks.Add(new() { id = "errand", reward = "1:1:4321", heros = [], received = true, finished = true });
                return new { taskIds = new[] { "errand" } };
            },
            "1:1:4321"),
        new("item.Rental", _ => new { type = 2 },
            $"1:{Gold}:{Tables.mapCfg[Stage].reward_coin * int.Parse(Cell(E_GLOBALPAR.收租功能参数收益, '|', index: 1))}"),

        new("lottery.start", account => Summon(account, count: 10), Box(Tables.drawCfg[SummonPools.High].box, 10)),
        // After 29 summons without a lucky hero, the next one gives one.
        new("lottery.start", account => Summon(account, count: 1, withoutLuck: 29), Box(Tables.drawCfg[SummonPools.High].luckbox)),
        // The first summon of an account.
        new("lottery.start", _ => new { sceneId = SummonPools.High, count = 1 }, Box(Cell(E_GLOBALPAR.首次高级召唤))),

        // A hero costs 50 of these fragments.
        new("item.MergeFragment",
            account =>
            {
                account.SetItem(542, 100);
                return new Dictionary<string, int> { ["542"] = 100 };
            },
            Box(Tables.itemCfg[542].value1, 2)),
        new("item.OpenRandGift", _ => new Dictionary<string, int> { ["412"] = 3 }, Box(Tables.itemCfg[412].value1, 3)),
        // The player chooses two helmets.
        new("item.OpenCustomGift", _ => new { itemId = 424, count = 2, rewards = new[] { new { itemType = 3, itemTypeId = 18, count = 2 } } }, "3:18:2"),
        new("shop.Buy", _ => new { shopId = 12, goodsId = 120106, count = 3 }, Goods(120106, count: 3)),
        new("rewardPool.Draw", _ => new { id = 8888 }, Box(8888)),

        new("hero.RebornHero", account => new { account.AddGrownHero(Hero, level: 30).id }, CostOfLevels(level: 30, rank: 2)),
        new("hero.RollbackHeroTo6Star", account => new { account.AddHero(Hero, star: 8).id }, RefundOfStar(after: 6) + "|" + RefundOfStar(after: 7)),
        new("hero.RollbackHeroTo9Star", account => new { account.AddHero(Hero, star: 11).id }, RefundOfStar(after: 9) + "|" + RefundOfStar(after: 10)),
        new("hero.RollbackAwakeLevel",
            account =>
            {
                var hero = account.AddHero(Hero, star: 15);
                hero.setPointLv(1, 2);
                return new { uid = hero.id };
            },
            $"1:{E_ITEM_EASY.all5}:2"),
        new("hero.ForgetHeroTalent",
            account =>
            {
                var hero = account.AddHero(Hero, star: 15);
                hero.talent_id_1 = Tables.runeSkillCfg[Talent].nextId;
                return new { uid = hero.id, pos = 1 };
            },
            $"1:{TalentBook}:{Cell(E_GLOBALPAR.talentUpgradeRevert1, ':', index: 2)}|1:{CommonBook}:{Cell(E_GLOBALPAR.talentUpgradeRevert2, ':', index: 2)}"),
        new("hero.RepatriateHero", account => new { ids = new[] { account.AddHero(Hero, star: 5).id } },
            Box(Cell(E_GLOBALPAR.deleteReward, ':', index: (int)Tables.roleCfg[Hero].Quality - 1))),
        // What the levels of a hero have cost is given back when he is used as material.
        new("hero.UpgradeStar",
            account => new
            {
                account.AddHero(Hero, star: 5).id, heros = MaterialOfLevel12(account),
                items = new Dictionary<string, int> { [$"{E_ITEM_EASY.all5}"] = 1 },
            },
            CostOfLevels(level: 12, rank: 1)),
        new("hero.UpgradeAwakeLevel",
            account =>
            {
                var info = account.Part<Resonance>().info;
                (info.sync_lv, info.sync_super) = (CfgMgr.SyncFollowsUpTo, 1);
                return new { uid = account.AddHero(Hero, star: 15).id, pos = 1, heros = MaterialOfLevel12(account), items = new { } };
            },
            CostOfLevels(level: 12, rank: 1)),
        // The same applies to a piece of gear.
        new("hero.EquipmentUpgradeAdvance", account => new { id = $"{SilverSword}", costEquipment = new[] { account.AddUpgradedGear(SilverSword) } },
            $"1:{E_ITEM_EASY.equipExp1}:36"),

        // Each new player level gives diamonds.
        new("mail.ReceiveRewards",
            account =>
            {
                (account.Profile.level, account.Profile.experience) = (10, 0);
                account.SendMail("", "", Player.ItemReward(PlayerExp, ExpOfTwoLevels));
                return new { mailIds = new[] { account.ReadOnly<MailBox>().last } };
            },
            $"1:{PlayerExp}:{ExpOfTwoLevels}|1:{Gems}:{Tables.playerLevelCfg[11].reward + Tables.playerLevelCfg[12].reward}"),
        // Chests that were earned but not opened are mailed when the week ends.
        new("mail.ReceiveAllRewards",
            account =>
            {
                account.Part<MailBox>().mails.Clear();
                var tasks = account.Part<TaskState>();
                foreach (var task in tasks.tasks.Values) task.rewarded = true;
                // Opened chests are named by the medals or fights that they need. In each of the three places, one more chest was earned.
                (tasks.daily.progress, tasks.openedToday) = (40, [20]);
                (tasks.weekly.progress, tasks.openedThisWeek) = (300, [100, 200]);
                (account.Part<ArenaState>().fights, account.Part<ArenaState>().opened) = (10, [5]);
                // The account was last used a week ago.
                account.Part<Days>().day -= 7;
                return new { };
            },
            string.Join('|', Box(Cell(E_GLOBALPAR.任务_日常活跃度宝箱, '|', index: 1)), Box(Cell(E_GLOBALPAR.任务_周常活跃度宝箱, '|', index: 2)),
                Box(Cell(E_GLOBALPAR.竞技场赛季宝箱, '|', index: 1)))),
    ];

    /// <summary>All calls with rewards that are checked here or in their own test.</summary>
    public static IEnumerable<string> Calls =>
        [.. Gifts.Select(gift => gift.Call), "expedition.DoNodeEvent", "friend.ReceiveFriendCoin", "friend.SendReceiveAllFriendCoin"];

    [Fact]
    public void Every_call_gives_what_the_tables_say()
    {
        List<string> mistakes = [];
        foreach (var gift in Gifts)
        {
            using var server = NewWorld();
            object request = new();
            server.Change(account => request = gift.Arrange(account));
            // If a day has ended in the meantime, its mails are sent first.
            server.AdvanceOffline(TimeSpan.Zero);
            var before = CountPossessions(server.Player);
            string given;
            try
            {
                server.Call(gift.Call, request);
                given = GainSince(before, server.Player);
            }
            catch (Refusal refusal)
            {
                given = refusal.Message;
            }
            string reward = Normalise(OpenBoxes(gift.Reward));
            if (given != reward) mistakes.Add($"{gift.Call} {Json.Write(request)}: gives \"{given}\" instead of \"{reward}\"");
        }
        Assert.True(mistakes.Count == 0, string.Join("\n", mistakes));
    }

    /// <param name="rewardedMinutes">The idle minutes whose reward the player gets in total.</param>
    /// <param name="repetitions">How often the waits are repeated.</param>
    /// <param name="waits">Minutes from one claim to the next.</param>
    [Theory]
    [InlineData(300, 300, 1.0)]
    [InlineData(300, 12, 25.0)]
    [InlineData(300, 10, 29.5, 0.5)]
    // A wait counts for twelve hours at most.
    [InlineData(25 + 720 + 5, 1, 25.0, 1000.5, 5.0)]
    public void Idle_rewards_are_the_same_in_total_however_often_they_are_claimed(int rewardedMinutes, int repetitions, params double[] waits)
    {
        using var server = NewWorld();
        server.Change(account => BeIdle(account, hours: 0));
        var before = CountPossessions(server.Player);
        for (int i = 0; i < repetitions; i++)
            foreach (double wait in waits)
            {
                server.AdvanceOffline(TimeSpan.FromMinutes(wait));
                if (server.Call<HttpAfkReward>("hangon.CheckMyRewardList").rewards.Length > 0) server.Call("hangon.WithdrawReward");
            }
        Assert.Equal(Normalise(OpenBoxes(IdleReward(rewardedMinutes))), GainSince(before, server.Player));
    }

    [Fact]
    public void Errands_offer_the_rewards_of_their_quality()
    {
        using var server = NewWorld();
        for (int i = 0; i < 3; i++)
            foreach (var errand in server.Call<SearchRefreshInfo>("explore.RefreshTask").tasks)
            {
                string box = Cell(E_GLOBALPAR.探索任务宝箱, '|', index: errand.quality - 1);
                Assert.Equal(Normalise(OpenBoxes(Box(box))), errand.reward);
            }
    }

    [Fact]
    public void Fights_and_chests_of_the_expedition_offer_what_the_tables_say()
    {
        using var server = NewWorld();
        server.Call("expedition.ChooseMap");
        AssertReward(ExploreMapType.Monster, floor => Box(Cell(E_GLOBALPAR.迷城战利品, '|', index: floor)));
        AssertReward(ExploreMapType.Elite, floor => Box(Cell(E_GLOBALPAR.迷城战利品, '|', index: floor), 2));
        AssertReward(ExploreMapType.Boss, floor => Box(Cell(E_GLOBALPAR.迷城战利品, '|', index: floor)));
        AssertReward(ExploreMapType.Treasure, _ => Box(Cell(E_GLOBALPAR.迷城宝箱, '|', index: 0)));
        AssertReward(ExploreMapType.Treasure1, _ => Box(Cell(E_GLOBALPAR.迷城宝箱, '|', index: 1)));

        void AssertReward(ExploreMapType kind, Func<int, string> expectedOnFloor)
        {
            ExploreMapInfo node = null!;
            server.Change(account => node = ExpeditionSetup.StandBefore(account, kind));
            int floor = server.Player.ReadOnly<ExpeditionState>().run!.map.FindIndex(nodes => nodes.Contains(node));
            node.nodeEvent = server.Call<List<string>>("expedition.NodeEvent", new { nodeId = new[] { node.id } })[0];
            var nodeEvent = node.ReadEvent();
            var offered = nodeEvent is ExploreMonsterInfo fight ? fight.fightRewards : ((ExploreTreasureInfo)nodeEvent!).rewards;
            Assert.Equal(Normalise(OpenBoxes(expectedOnFloor(floor))), Normalise(offered.Select(line => ($"{line.itemType}:{line.itemTypeId}", line.count))));
        }
    }

    [Fact]
    public void A_new_player_starts_with_what_the_tables_say()
    {
        using var server = new Sandbox(Set, seed: 1, Opening, inhabitants: 0);
        server.Call("mail.ReceiveAllRewards");
        // The amounts of the items 1 to 7 are in the rows 2 to 8.
        string items = string.Join('|', Enumerable.Range(1, 7).Select(item => $"1:{item}:{Cell((E_GLOBALPAR)(1 + item))}"));
        string heroes = Box(Cell(E_GLOBALPAR.最初的英雄)) + "|" + Box(Cell(E_GLOBALPAR.跳过教程的英雄));
        int expForTenLevels = Tables.heroLevelCfg.cfgData.Where(row => row.id <= 10).Sum(row => row.item1);
        const string GearAndRunes = "3:1:1|3:2:1|3:3:1|3:4:1|6:1:2", WelcomeMail = "1:1:5000|1:2:100";
        Assert.Equal(Normalise(OpenBoxes($"{items}|{heroes}|1:{HeroExp}:{expForTenLevels}|{GearAndRunes}|{WelcomeMail}")),
            GainSince([], server.Player));
    }

    /// <summary>The game's tables, but of the random entries of a reward box, only the first can be drawn.</summary>
    private static TableSet TablesWithoutChance()
    {
        var set = TableSet.Load(GameTables.Text);
        foreach (var box in set.Rows<RewardBoxCfg>())
            box.weight = string.Join('|', box.random_reward.Split('|').Select((_, index) => index == 0 ? 1 : 0));
        return set;
    }

    private static Sandbox NewWorld()
    {
        var server = new Sandbox(Set, seed: 1, Opening, inhabitants: 3);
        server.Change(account =>
        {
            account.MakeVeteran();
            // At this level, no call here gives enough experience for the next one.
            account.Profile.level = 100;
            // Set to 0, so that the cap can't cut off any reward.
            account.SetItem(E_ITEM_EASY.explorePoint, 0);
        });
        return server;
    }

    /// <summary>How much of everything the account has, by type:id as in the tables.</summary>
    private static Dictionary<string, long> CountPossessions(Player account)
    {
        var counts = account.Items.ToDictionary(item => $"1:{item.Key}", item => item.Value);
        foreach (var kind in account.Heroes.CountBy(hero => hero.heroId)) counts[$"2:{kind.Key}"] = kind.Value;
        foreach (var kind in account.Gear.GroupBy(piece => piece.equipmentId)) counts[$"3:{kind.Key}"] = kind.Sum(piece => piece.count);
        foreach (var kind in account.Runes.CountBy(rune => rune.runeId)) counts[$"6:{kind.Key}"] = kind.Value;
        var profile = account.ReadOnly<Profile>();
        long expOfReachedLevels = Enumerable.Range(1, profile.level - 1).Sum(level => (long)Tables.playerLevelCfg[level].exp);
        counts[$"1:{PlayerExp}"] = expOfReachedLevels + profile.experience;
        counts[$"1:{Medals}"] = account.ReadOnly<TaskState>().daily.progress;
        counts[WeeklyActivity] = account.ReadOnly<TaskState>().weekly.progress;
        return counts;
    }

    private static string GainSince(Dictionary<string, long> before, Player account) =>
        Normalise(CountPossessions(account).Select(thing => (thing.Key, thing.Value - before.GetValueOrDefault(thing.Key))));

    /// <summary>The entries of a cell, with the contents of boxes in place of the boxes.</summary>
    private static IEnumerable<(string Thing, long Count)> OpenBoxes(string cell)
    {
        foreach (string[] entry in cell.Split('|', StringSplitOptions.RemoveEmptyEntries).Select(entry => entry.Split(':')))
        {
            long count = long.Parse(entry[2]);
            if (entry[0] != "4")
            {
                yield return ($"{entry[0]}:{entry[1]}", count);
                continue;
            }
            var box = Tables.rewardBoxCfg[int.Parse(entry[1])];
            foreach (var (thing, perBox) in OpenBoxes(box.reward)) yield return (thing, count * perBox);
            foreach (var (thing, perDraw) in OpenBoxes(box.random_reward.Split('|')[0])) yield return (thing, count * box.count * perDraw);
        }
    }

    /// <summary>Writes equal rewards in the same way: sorted, with equal things added up, and without those that were taken away.</summary>
    private static string Normalise(IEnumerable<(string Thing, long Count)> things) =>
        string.Join('|', things.GroupBy(thing => thing.Thing, thing => thing.Count).Where(thing => thing.Sum() > 0)
        .OrderBy(thing => thing.Key, StringComparer.Ordinal).Select(thing => $"{thing.Key}:{thing.Sum()}"));

    private static string Box(object id, int times = 1) => $"4:{id}:{times}";
    private static string Cell(E_GLOBALPAR row) => Tables.globalParCfg[(int)row].parameter;

    /// <summary>One value of a cell with several.</summary>
    private static string Cell(E_GLOBALPAR row, char separator, int index) => Cell(row).Split(separator)[index];

    private static string TaskReward(int id) => string.Join('|', Tables.taskCfg[id].Reward!.Select(reward => $"{reward.type}:{reward.id}:{reward.count}"));

    private static string Goods(int id, int count)
    {
        var item = Tables.goodsInfoCfg[id].item!;
        return $"{item.type}:{item.id}:{count * item.count}";
    }

    /// <summary>Items for each minute, and a box for each half hour.</summary>
    private static string IdleReward(int minutes)
    {
        var row = Tables.mapCfg[Stage];
        return $"1:{Gold}:{minutes * row.reward_coin}|1:{PlayerExp}:{minutes * row.reward_playerexp}|1:{HeroExp}:{minutes * row.reward_heroexp}|"
            + $"1:{LevelStone}:{minutes * row.reward_travel}|{Box(row.reward_box, minutes / 30)}";
    }

    /// <summary>The total cost of a hero's levels and ranks.</summary>
    private static string CostOfLevels(int level, int rank) => string.Join('|',
        Tables.heroLevelCfg.cfgData.Where(row => row.id < level).Select(row => $"1:{Gold}:{row.coin}|1:{HeroExp}:{row.item1}").Concat(
        Tables.heroAdvanceCfg.cfgData.Where(row => row.id <= rank).Select(row => $"1:{Gold}:{row.coin}|1:{HeroExp}:{row.item1}|1:{LevelStone}:{row.item2}")));

    /// <summary>
    /// What is given back for the step from this star to the next: copies of the hero, and cards for all other heroes. The hero belongs to the
    /// camp 神仙. The costs are written as kind*star*count, and the kinds are 1 the same hero, 2 one of his camp, 3 any hero.
    /// </summary>
    private static string RefundOfStar(int after) => string.Join('|', Tables.heroStarCfg[after].costhero.Split('|').Select(cost => cost.Split('*') switch
    {
        ["1", _, var count] => $"2:{Hero}:{count}",
        ["2", "5", var count] => $"1:{E_ITEM_EASY.shen5}:{count}",
        ["2", "6", var count] => $"1:{E_ITEM_EASY.shen6}:{count}",
        ["3", "5", var count] => $"1:{E_ITEM_EASY.all5}:{count}",
        ["3", "6", var count] => $"1:{E_ITEM_EASY.all6}:{count}",
        ["3", "9", var count] => $"1:{E_ITEM_EASY.all9}:{count}",
        _ => throw new InvalidOperationException($"Unknown cost {cost}."),
    }));

    private static object BeIdle(Player account, int hours)
    {
        account.Part<Story>().idleSince = account.World.Clock.Now - hours * TimeSpan.MillisecondsPerHour;
        return new { };
    }

    private static object OpenRealmChest(Player account, int wave)
    {
        account.Part<PhantomState>().stages[RealmStage] = new() { stageId = RealmStage, maxWave = PhantomInfo.Waves };
        return new { stageId = RealmStage, waves = new[] { wave } };
    }

    private static object FightInhabitant(Player account, bool success) =>
        new { enemyUid = account.World.People.First(person => person.Value.invented).Key, success };

    private static object FinishTask(Player account, int task, E_TASK_TARGET target)
    {
        account.CountForTasks(target, 100);
        return new { taskId = new[] { task } };
    }

    private static object OpenActivityChest(Player account, int medals)
    {
        var tasks = account.Part<TaskState>();
        tasks.daily.progress = tasks.weekly.progress = medals;
        return new { medalCount = new[] { medals } };
    }

    /// <summary>Finishes all tasks of a rank on the growth road, and claims them, except one.</summary>
    private static object FinishGrowthRank(Player account, int rank, int unclaimedTask = 0)
    {
        account.Part<TowerState>().passed = 300;
        var info = account.Part<GrowRoad>().info;
        info.rank_id = rank;
        info.Tasks = [.. Tables.growRewardCfg[rank].growTask.Split(':').Select(int.Parse)
            .Select(id => new HttpTaskInfo { id = id, unlocked = true, rewarded = id != unclaimedTask })];
        return new { tid = unclaimedTask };
    }

    private static object Summon(Player account, int count, int withoutLuck = 0)
    {
        account.Part<SummonState>().pools[SummonPools.High] = new() { begun = true, withoutLuck = withoutLuck };
        return new { sceneId = SummonPools.High, count };
    }

    private static string[] MaterialOfLevel12(Player account) => [account.AddGrownHero(Hero, level: 12, star: 5).id];
}
