using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// Checks what every call gives to the player, as <see cref="PriceTests"/> does for costs. The rewards are read directly from the table
/// cells here, and not with the server's rules. There is no randomness: reward boxes always give their first possible entry.
/// </summary>
public sealed class RewardTests
{
    private const int Hero = 10502, Gold = 1, Gems = 2, ArenaCoin = 6, PlayerExp = 8, GrowScore = 12, Medals = 13, HeroExp = 201, LevelStone = 202;
    private const int CommonBook = 213, Stage = 75, SilverSword = 13;

    private static readonly DateTimeOffset Opening = new(2025, 3, 3, 9, 0, 0, TimeSpan.Zero);
    private static readonly TableSet Set = WithoutChance();
    private static readonly CfgMgr Tables = new(Set);
    private static readonly int TwoLevels = Tables.playerLevelCfg[10].exp + Tables.playerLevelCfg[11].exp;

    /// <param name="Arrange">Changes an advanced account so that the call is granted, and returns the request.</param>
    /// <param name="Reward">Entries of type:id:count as in the tables, separated by "|". Type 4 is a box and stands for its contents.</param>
    private sealed record Gift(string Call, Func<Player, object> Arrange, string Reward);

    private static readonly Gift[] Gifts =
    [
        new("hangon.FinishStage", _ => new { stageId = Stage, success = true }, Box(Tables.mapCfg[Stage].reward)),
        new("hangon.QuickWithdrawReward", _ => new { }, Idle(minutes: 120)),
        new("hangon.WithdrawReward", account => Away(account, hours: 3), Idle(minutes: 180)),
        new("hangon.WithdrawReward", account => Away(account, hours: 30), Idle(60 * int.Parse(Cell(E_GLOBALPAR.主线挂机时长限制_小时)))),

        new("tower.Fight",
            account =>
            {
                account.Part<TowerState>().passed = 6;
                return new StageReport(7, true);
            },
            Box(Tables.towerCfg[7].reward)),
        new("materialZone.Fight",
            account =>
            {
                account.Part<ZoneState>().passed = [201, 202];
                return new StageReport(203, true);
            },
            Box(Tables.stuffInfos[StuffType.Hero].Find(row => row.id == 203)!.reward)),
        new("worldBoss.Fight", _ => new { bossId = 2, hpDamage = Tables.bossCfg[2].full_damage }, Tables.bossCfg[2].reward),
        new("worldBoss.Fight", _ => new { bossId = 3, hpDamage = Tables.bossCfg[3].hp }, Tables.bossCfg[3].reward + "|" + Tables.bossCfg[3].killer_reward),

        new("samsaraChallenge.FinishWave",
            account =>
            {
                account.Part<PhantomState>().fight = new() { stageId = 1003 };
                return new { stageId = 1003, wave = 12 };
            },
            Tables.phantomCfg[1003].time_reward),
        new("samsaraChallenge.ReceiveReward", account => Realm(account, wave: 6), Tables.phantomCfg[1003].reward_6),
        new("samsaraChallenge.ReceiveReward", account => Realm(account, wave: 9), Tables.phantomCfg[1003].reward_9),
        new("samsaraChallenge.ReceiveReward", account => Realm(account, wave: 12), Tables.phantomCfg[1003].reward_12),

        new("pointLeague.Fight", account => Duel(account, success: true), $"1:{ArenaCoin}:20"),
        new("pointLeague.Fight", account => Duel(account, success: false), $"1:{ArenaCoin}:5"),
        new("pointLeague.OpenRewardBox",
            account =>
            {
                account.Part<ArenaState>().fights = 50;
                return new { totalFightCount = 20 };
            },
            Box(Cell(E_GLOBALPAR.竞技场赛季宝箱, '|', 2))),

        new("task.ReceiveReward", account => Done(account, task: 10, E_TASK_TARGET.FightZone), Task(10)),
        // The activity points of a weekly task count for the week.
        new("task.ReceiveReward", account => Done(account, task: 26, E_TASK_TARGET.FightZone), Task(26).Replace($"1:{Medals}:", "week:activity:")),
        new("task.ReceiveReward", account => Done(account, task: 403, E_TASK_TARGET.StoryStage), Task(403)),
        // The seven-day event adds points of its own.
        new("task.ReceiveReward", account => Done(account, task: 2012, E_TASK_TARGET.StoryStage), Task(2012) + "|" + Cell(E_GLOBALPAR.七日活动活跃1)),
        new("task.ReceiveReward", account => Done(account, task: 2015, E_TASK_TARGET.StoryStage), Task(2015) + "|" + Cell(E_GLOBALPAR.七日活动活跃2)),
        new("task.OpenSevenDayRewardBox", _ => new { medalCount = new[] { 60 } }, Box(Cell(E_GLOBALPAR.七日福利宝箱, '|', 2))),
        new("task.OpenDailyRewardBox", account => Active(account, medals: 60), Box(Cell(E_GLOBALPAR.任务_日常活跃度宝箱, '|', 2))),
        new("task.OpenWeeklyRewardBox", account => Active(account, medals: 300), Box(Cell(E_GLOBALPAR.任务_周常活跃度宝箱, '|', 2))),

        new("commonCheckin.MonthlyCheckin",
            account =>
            {
                account.Part<CheckInState>().monthly.claimed = 15;
                return new { day = 16 };
            },
            Task(1016)),
        new("commonCheckin.FreshPlayerCheckin",
            account =>
            {
                account.Part<CheckInState>().newcomer.claimed = 4;
                return new { day = 5 };
            },
            Task(1045)),

        new("grow.ClaimGrowTask", account => Growth(account, rank: 2, task: 506), $"{Task(506)}|1:{GrowScore}:{Tables.growRewardCfg[2].growScore.Split(':')[2]}"),
        // The last task of the last rank also gives the reward of the rank.
        new("grow.ClaimGrowTask", account => Growth(account, rank: 12, task: 535),
            $"{Task(535)}|1:{GrowScore}:{Tables.growRewardCfg[12].growScore.Split(':')[1]}|{Tables.growRewardCfg[12].lifetimeReward}"),
        new("grow.ClaimGrowDaily", account => Growth(account, rank: 3), Tables.growRewardCfg[3].everydayReward),
        new("grow.UpgradeGrowRank", account => Growth(account, rank: 3), Tables.growRewardCfg[3].lifetimeReward),
        new("beast.ClaimBeast",
            account =>
            {
                account.Part<TowerState>().passed = 300;
                return new { bid = 2, tid = 622 };
            },
            Task(622)),

        new("explore.ReceivedRewards",
            account =>
            {
                account.Part<DispatchState>().tasks.Add(new() { id = "errand", reward = "1:1:4321", heros = [], received = true, finished = true });
                return new { taskIds = new[] { "errand" } };
            },
            "1:1:4321"),
        new("item.Rental", _ => new { type = 2 }, $"1:{Gold}:{Tables.mapCfg[Stage].reward_coin * int.Parse(Cell(E_GLOBALPAR.收租功能参数收益, '|', 1))}"),

        new("lottery.start", account => Summon(account, SummonPools.High, count: 10), Box(Tables.drawCfg[SummonPools.High].box, 10)),
        new("lottery.start", account => Summon(account, SummonPools.High, count: 1, withoutLuck: 29), Box(Tables.drawCfg[SummonPools.High].luckbox)),
        new("lottery.start", _ => new { sceneId = SummonPools.High, count = 1 }, Box(Cell(E_GLOBALPAR.首次高级召唤))),

        new("item.MergeFragment",
            account =>
            {
                account.SetItem(542, 100);
                return new Dictionary<string, int> { ["542"] = 100 };
            },
            Box(Tables.itemCfg[542].value1, 2)),
        new("item.OpenRandGift", _ => new Dictionary<string, int> { ["412"] = 3 }, Box(Tables.itemCfg[412].value1, 3)),
        new("item.OpenCustomGift", _ => new { itemId = 424, count = 2, rewards = new[] { new { itemType = 3, itemTypeId = 18, count = 2 } } }, "3:18:2"),
        new("shop.Buy", _ => new { shopId = 12, goodsId = 120106, count = 3 },
            Tables.goodsInfoCfg[120106].item is { } goods ? $"{goods.type}:{goods.id}:{3 * goods.count}" : ""),
        new("rewardPool.Draw", _ => new { id = 8888 }, Box(8888)),

        new("hero.RebornHero", account => new { account.AddGrownHero(Hero, level: 30).id }, Spent(level: 30, rank: 2)),
        new("hero.RollbackHeroTo6Star", account => new { account.AddHero(Hero, 8).id }, Eaten(star: 6) + "|" + Eaten(star: 7)),
        new("hero.RollbackHeroTo9Star", account => new { account.AddHero(Hero, 11).id }, Eaten(star: 9) + "|" + Eaten(star: 10)),
        new("hero.RollbackAwakeLevel",
            account =>
            {
                var hero = account.AddHero(Hero, 15);
                hero.setPointLv(1, 2);
                return new { uid = hero.id };
            },
            $"1:{E_ITEM_EASY.all5}:2"),
        new("hero.ForgetHeroTalent",
            account =>
            {
                var hero = account.AddHero(Hero, 15);
                hero.talent_id_1 = Tables.runeSkillCfg[7].nextId;
                return new { uid = hero.id, pos = 1 };
            },
            $"1:307:{Cell(E_GLOBALPAR.talentUpgradeRevert1, ':', 2)}|1:{CommonBook}:{Cell(E_GLOBALPAR.talentUpgradeRevert2, ':', 2)}"),
        new("hero.RepatriateHero", account => new { ids = new[] { account.AddHero(Hero, 5).id } },
            Box(Cell(E_GLOBALPAR.deleteReward, ':', (int)Tables.roleCfg[Hero].Quality - 1))),
        // The investment in a hero who is used as material is given back.
        new("hero.UpgradeStar",
            account => new { account.AddHero(Hero, 5).id, heros = Raised(account), items = new Dictionary<string, int> { ["801"] = 1 } }, Spent(level: 12, rank: 1)),
        new("hero.UpgradeAwakeLevel",
            account =>
            {
                var info = account.Part<Resonance>().info;
                (info.sync_lv, info.sync_super) = (CfgMgr.SyncFollowsUpTo, 1);
                return new { uid = account.AddHero(Hero, 15).id, pos = 1, heros = Raised(account), items = new { } };
            },
            Spent(level: 12, rank: 1)),
        // The same applies to a piece of gear.
        new("hero.EquipmentUpgradeAdvance", account => new { id = $"{SilverSword}", costEquipment = new[] { account.AddUpgradedGear(SilverSword) } }, "1:217:36"),

        // Each new player level gives diamonds.
        new("mail.ReceiveRewards",
            account =>
            {
                (account.Profile.level, account.Profile.experience) = (10, 0);
                account.SendMail("", "", new rewardItem(1, PlayerExp, TwoLevels, 0));
                return new { mailIds = new[] { account.ReadOnly<MailBox>().last } };
            },
            $"1:{PlayerExp}:{TwoLevels}|1:{Gems}:{Tables.playerLevelCfg[11].reward + Tables.playerLevelCfg[12].reward}"),
        // Chests that were earned but not opened are mailed when the week ends.
        new("mail.ReceiveAllRewards",
            account =>
            {
                account.Part<MailBox>().mails.Clear();
                var tasks = account.Part<TaskState>();
                foreach (var task in tasks.tasks.Values) task.rewarded = true;
                (tasks.daily.progress, tasks.openedToday, tasks.weekly.progress, tasks.openedThisWeek) = (40, [20], 300, [100, 200]);
                (account.Part<ArenaState>().fights, account.Part<ArenaState>().opened) = (10, [5]);
                account.Part<Days>().day -= 7;
                return new { };
            },
            string.Join('|', Box(Cell(E_GLOBALPAR.任务_日常活跃度宝箱, '|', 1)), Box(Cell(E_GLOBALPAR.任务_周常活跃度宝箱, '|', 2)),
                Box(Cell(E_GLOBALPAR.竞技场赛季宝箱, '|', 1)))),
    ];

    /// <summary>All calls with rewards that are checked here or in their own test.</summary>
    public static IEnumerable<string> Calls =>
        [.. Gifts.Select(gift => gift.Call), "expedition.DoNodeEvent", "friend.ReceiveFriendCoin", "friend.SendReceiveAllFriendCoin"];

    [Fact]
    public void Every_call_gives_what_the_tables_say()
    {
        List<string> wrong = [];
        foreach (var gift in Gifts)
        {
            using var server = NewWorld();
            object request = new();
            server.Change(account => request = gift.Arrange(account));
            // If a day has ended in the meantime, its mails are sent first.
            server.AdvanceOffline(TimeSpan.Zero);
            var before = Held(server.Player);
            string given;
            try
            {
                server.Call(gift.Call, request);
                given = Sum(Held(server.Player).Select(thing => (thing.Key, thing.Value - before.GetValueOrDefault(thing.Key))));
            }
            catch (Refusal refusal)
            {
                given = refusal.Message;
            }
            string reward = Sum(Opened(gift.Reward));
            if (given != reward) wrong.Add($"{gift.Call} {Json.Write(request)}: gives \"{given}\" instead of \"{reward}\"");
        }
        Assert.True(wrong.Count == 0, string.Join("\n", wrong));
    }

    [Theory]
    [InlineData(300, 300, 1.0)]
    [InlineData(300, 12, 25.0)]
    [InlineData(300, 10, 29.5, 0.5)]
    // Beyond its twelve hours a full chest gathers nothing.
    [InlineData(25 + 720 + 5, 1, 25.0, 1000.5, 5.0)]
    public void The_idle_chest_brings_as_much_however_often_it_is_claimed(int minutes, int times, params double[] waits)
    {
        using var server = NewWorld();
        server.Change(account => Away(account, hours: 0));
        var before = Held(server.Player);
        foreach (double wait in Enumerable.Repeat(waits, times).SelectMany(wait => wait))
        {
            server.AdvanceOffline(TimeSpan.FromMinutes(wait));
            if (server.Call<HttpAfkReward>("hangon.CheckMyRewardList").rewards.Length > 0) server.Call("hangon.WithdrawReward");
        }
        Assert.Equal(Sum(Opened(Idle(minutes))), Sum(Held(server.Player).Select(thing => (thing.Key, thing.Value - before.GetValueOrDefault(thing.Key)))));
    }

    [Fact]
    public void Errands_and_the_maze_offer_what_the_tables_say()
    {
        using var server = NewWorld();
        for (int i = 0; i < 3; i++)
            Assert.All(server.Call<SearchRefreshInfo>("explore.RefreshTask").tasks,
                task => Assert.Equal(Sum(Opened(Box(Cell(E_GLOBALPAR.探索任务宝箱, '|', task.quality - 1)))), task.reward));

        server.Call("expedition.ChooseMap");
        Holds(ExploreMapType.Monster, floor => Box(Cell(E_GLOBALPAR.迷城战利品, '|', floor)));
        Holds(ExploreMapType.Elite, floor => Box(Cell(E_GLOBALPAR.迷城战利品, '|', floor), 2));
        Holds(ExploreMapType.Boss, floor => Box(Cell(E_GLOBALPAR.迷城战利品, '|', floor)));
        Holds(ExploreMapType.Treasure, _ => Box(Cell(E_GLOBALPAR.迷城宝箱, '|', 0)));
        Holds(ExploreMapType.Treasure1, _ => Box(Cell(E_GLOBALPAR.迷城宝箱, '|', 1)));

        void Holds(ExploreMapType kind, Func<int, string> reward)
        {
            ExploreMapInfo node = null!;
            server.Change(account => node = ExpeditionSetup.StandBefore(account, kind));
            int floor = server.Player.ReadOnly<ExpeditionState>().run!.map.FindIndex(nodes => nodes.Contains(node));
            node.nodeEvent = server.Call<List<string>>("expedition.NodeEvent", new { nodeId = new[] { node.id } })[0];
            var lines = node.ReadEvent() is ExploreMonsterInfo fight ? fight.fightRewards : ((ExploreTreasureInfo)node.ReadEvent()!).rewards;
            Assert.Equal(Sum(Opened(reward(floor))), Sum(lines.Select(line => ($"{line.itemType}:{line.itemTypeId}", line.count))));
        }
    }

    [Fact]
    public void A_new_player_starts_with_what_the_tables_say()
    {
        using var server = new Sandbox(Set, seed: 1, Opening, inhabitants: 0);
        server.Call("mail.ReceiveAllRewards");
        string items = string.Join('|', Enumerable.Range(Gold, 7).Select(item => $"1:{item}:{Cell((E_GLOBALPAR)(1 + item))}"));
        string heroes = Box(Cell(E_GLOBALPAR.最初的英雄)) + "|" + Box(Cell(E_GLOBALPAR.跳过教程的英雄));
        int experience = Tables.heroLevelCfg.cfgData.Where(row => row.id <= 10).Sum(row => row.item1);
        const string Gear = "3:1:1|3:2:1|3:3:1|3:4:1|6:1:2", Welcome = "1:1:5000|1:2:100";
        Assert.Equal(Sum(Opened($"{items}|{heroes}|1:{HeroExp}:{experience}|{Gear}|{Welcome}")),
            Sum(Held(server.Player).Select(thing => (thing.Key, thing.Value))));
    }

    private static TableSet WithoutChance()
    {
        var set = TableSet.Load(GameTables.Text);
        foreach (var box in set.Rows<RewardBoxCfg>()) box.weight = string.Join('|', box.random_reward.Split('|').Select((_, place) => place == 0 ? 1 : 0));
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

    /// <summary>By type and id as in the tables.</summary>
    private static Dictionary<string, long> Held(Player account)
    {
        var held = account.Items.ToDictionary(item => $"1:{item.Key}", item => item.Value);
        foreach (var kind in account.Heroes.CountBy(hero => hero.heroId)) held[$"2:{kind.Key}"] = kind.Value;
        foreach (var kind in account.Gear.GroupBy(piece => piece.equipmentId)) held[$"3:{kind.Key}"] = kind.Sum(piece => piece.count);
        foreach (var kind in account.Runes.CountBy(rune => rune.runeId)) held[$"6:{kind.Key}"] = kind.Value;
        var profile = account.ReadOnly<Profile>();
        held[$"1:{PlayerExp}"] = Enumerable.Range(1, profile.level - 1).Sum(level => (long)Tables.playerLevelCfg[level].exp) + profile.experience;
        held[$"1:{Medals}"] = account.ReadOnly<TaskState>().daily.progress;
        held["week:activity"] = account.ReadOnly<TaskState>().weekly.progress;
        return held;
    }

    /// <summary>The entries of a cell, with boxes opened.</summary>
    private static IEnumerable<(string Thing, long Count)> Opened(string cell)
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
            foreach (var (thing, one) in Opened(box.reward)) yield return (thing, count * one);
            foreach (var (thing, one) in Opened(box.random_reward.Split('|')[0])) yield return (thing, count * box.count * one);
        }
    }

    /// <summary>Normalises rewards: sorted, with equal things added up, and without those that were taken away.</summary>
    private static string Sum(IEnumerable<(string Thing, long Count)> things) =>
        string.Join('|', things.GroupBy(thing => thing.Thing, thing => thing.Count).Where(thing => thing.Sum() > 0)
        .OrderBy(thing => thing.Key, StringComparer.Ordinal).Select(thing => $"{thing.Key}:{thing.Sum()}"));

    private static string Box(object id, int times = 1) => $"4:{id}:{times}";
    private static string Cell(E_GLOBALPAR row) => Tables.globalParCfg[(int)row].parameter;
    private static string Cell(E_GLOBALPAR row, char separator, int place) => Cell(row).Split(separator)[place];
    private static string Task(int id) => string.Join('|', Tables.taskCfg[id].Reward!.Select(reward => $"{reward.type}:{reward.id}:{reward.count}"));

    private static string Idle(int minutes) => Tables.mapCfg[Stage] is var row
        ? $"1:{Gold}:{minutes * row.reward_coin}|1:{PlayerExp}:{minutes * row.reward_playerexp}|1:{HeroExp}:{minutes * row.reward_heroexp}|"
            + $"1:{LevelStone}:{minutes * row.reward_travel}|{Box(row.reward_box, minutes / 30)}"
        : "";

    /// <summary>The total cost of a hero's levels and ranks.</summary>
    private static string Spent(int level, int rank) => string.Join('|',
        Tables.heroLevelCfg.cfgData.Where(row => row.id < level).Select(row => $"1:{Gold}:{row.coin}|1:{HeroExp}:{row.item1}").Concat(
        Tables.heroAdvanceCfg.cfgData.Where(row => row.id <= rank).Select(row => $"1:{Gold}:{row.coin}|1:{HeroExp}:{row.item1}|1:{LevelStone}:{row.item2}")));

    /// <summary>
    /// What is given back for a step to the next star: copies of the hero, and cards for all other heroes. The hero belongs to the camp 神仙.
    /// </summary>
    private static string Eaten(int star) => string.Join('|', Tables.heroStarCfg[star].costhero.Split('|').Select(cost => cost.Split('*') switch
    {
        ["1", _, var count] => $"2:{Hero}:{count}",
        ["2", var stars, var count] => $"1:{(stars == "5" ? E_ITEM_EASY.shen5 : E_ITEM_EASY.shen6)}:{count}",
        [_, var stars, var count] => $"1:{(stars == "5" ? E_ITEM_EASY.all5 : stars == "6" ? E_ITEM_EASY.all6 : E_ITEM_EASY.all9)}:{count}",
        _ => "",
    }));

    private static object Away(Player account, int hours)
    {
        account.Part<Story>().idleSince = account.World.Clock.Now - hours * 3_600_000L;
        return new { };
    }

    private static object Realm(Player account, int wave)
    {
        account.Part<PhantomState>().stages[1003] = new() { stageId = 1003, maxWave = 12 };
        return new { stageId = 1003, waves = new[] { wave } };
    }

    private static object Duel(Player account, bool success) =>
        new { enemyUid = account.World.People.First(person => person.Value.invented).Key, success };

    private static object Done(Player account, int task, E_TASK_TARGET deed)
    {
        account.CountForTasks(deed, 100);
        return new { taskId = new[] { task } };
    }

    private static object Active(Player account, int medals)
    {
        var tasks = account.Part<TaskState>();
        tasks.daily.progress = tasks.weekly.progress = medals;
        return new { medalCount = new[] { medals } };
    }

    /// <summary>On this rank, all tasks are claimed but the given one, which is done.</summary>
    private static object Growth(Player account, int rank, int task = 0)
    {
        account.Part<TowerState>().passed = 300;
        var info = account.Part<GrowRoad>().info;
        info.rank_id = rank;
        info.Tasks = [.. Tables.growRewardCfg[rank].growTask.Split(':').Select(int.Parse)
            .Select(id => new HttpTaskInfo { id = id, unlocked = true, rewarded = id != task })];
        return new { tid = task };
    }

    private static object Summon(Player account, int pool, int count, int withoutLuck = 0)
    {
        account.Part<SummonState>().pools[pool] = new() { begun = true, withoutLuck = withoutLuck };
        return new { sceneId = pool, count };
    }

    private static string[] Raised(Player account) => [account.AddGrownHero(Hero, level: 12, star: 5).id];
}
