using Toybox.Config;

namespace Toybox.Tests;

/// <summary>
/// Small tables for the server's tests, so that balancing the game never breaks them. Rewards and prices are written as type:id:count, or only
/// as id:count for items. The types are those of <see cref="rewardItem.RewardType"/>, so "1:2:100" means 100 gems.
/// </summary>
public static class TestTables
{
    public static readonly TableSet All = Make();

    /// <summary>The same with some tables changed.</summary>
    public static TableSet With(Action<TableSet> change)
    {
        var set = Make();
        change(set);
        return set;
    }

    private static TableSet Make()
    {
        var set = TableSet.Load(_ => "[]");
        // Items: the currencies, and those materials and cards that the tests use.
        Rows<ItemCfg>(Ids(1, 12, 201, 202, 207, 210, 211, 212, 213, 216, 217, 222, 228, 229, 231, 801), id => new() { id = id, name = Name(id) });

        // Twelve heroes of different job, camp and quality, and what their growth costs.
        Rows<RoleProperties>(Enumerable.Range(10001, 12), id => new()
        {
            id = id, name = "英雄" + id, Type = (RoleType)(id % 4 + 1), Camp = (RoleCamp)(id / 4 % 4 + 1), Quality = (RoleQuality)(id % 3 + 2),
            star = id % 3 + 3, Skill = [40001], hp = 1000, atk = 100, def = 50, speed = 100, hp_add = 50, atk_add = 5, def_add = 2,
            hp_advance = 1.1f, atk_advance = 1.1f, def_advance = 1.1f, speed_advance = 1,
        });
        Rows<SkillInfo>([40001], id => new() { id = id, combatValueBase = 10 });
        Rows<PropInfoCfg>(Enumerable.Range(1, 27), id => new() { id = id, name = "属性" + id, combatRatio = 1 });
        // Each new star costs one copy of the same hero.
        Rows<HeroStarCfg>(Enumerable.Range(1, 15), id => new() { id = id, lv = id * 20, hp = 5, atk = 5, def = 5, costhero = "1*0*1" });
        Rows<HeroAdvanceCfg>(Enumerable.Range(0, 7), id => new() { id = id, lv = id * 40 + 1, coin = id * 1000, item1 = id * 100, item2 = id * 10 });
        Rows<HeroLevelCfg>(Enumerable.Range(1, 300), id => new() { id = id, coin = id * 10, item1 = id * 5, advance = id / 40, skillpower = 1 });

        // The player's level and portraits, where the third portrait needs level 50, and the stages of the story.
        Rows<PlayerLevelCfg>(Enumerable.Range(1, 100), id => new() { id = id, exp = id * 100, reward = 20 });
        Rows<PlayerHeadCfg>(Enumerable.Range(1, 3),
            id => new() { id = id, name = "头像" + id, unlockType = id == 3 ? 2 : 0, unlockValue = id == 3 ? 50 : 0 });
        Rows<MapCfg>(Enumerable.Range(101, 30), id => new()
        {
            id = id, num = $"1-{id - 100}", chapter = 1, reward = 1, reward_coin = 10, reward_heroexp = 5, reward_playerexp = 1, reward_box = 2,
        });

        // Reward boxes: 1 gold and experience, 2 random items, 3 a hero and box 2, 4 a random rune property, 5 a rune, 6 and 7 heroes.
        Rows<RewardBoxCfg>(Ids(1, 7), id => id switch
        {
            1 => new() { id = id, type = 1, reward = "1:1:100|1:8:250" },
            2 => new() { id = id, random_reward = "1:207:10|1:202:1|1:213:1", weight = "3|2|1", count = 2 },
            3 => new() { id = id, reward = "2:10003:1|4:2:1" },
            4 => new() { id = id, random_reward = "5:1:30|5:2:300", count = 1 },
            5 => new() { id = id, reward = "6:1:1" },
            6 => new() { id = id, reward = "2:10001:1|2:10002:1" },
            _ => new() { id = id, reward = "2:10003:1|2:10004:1|2:10005:1" },
        });

        // Gear (one piece for each position) and runes.
        Rows<EquipCfg>(Ids(1001, 1004),
            id => new() { id = id, name = "装备" + id, lv = 1, type = id - 1000, baseProp = $"{id - 1000}:10:1", advanceAdd = "1|1|1|1" });
        Rows<EquipLvCfg>([1], id => new()
        {
            id = id, eExp = 10, needCount = "0:1:2:3", needGold = "0:10:20:30", maxStar = "5:10:15:20",
            needCoin = "1:1:1:1", needExp = "10:10:10"
        });
        Rows<RuneInfoCfg>(Enumerable.Range(1, 6),
            id => new() { id = id, name = "符文" + id, basePropPool1 = 4, basePropPool2 = 4, baseAbilityPool1 = "1" });
        Rows<RuneSkillCfg>([1], id => new() { id = id, lv = 1, chance = 1, skillId = 40001 });

        // Single parameters, the divine beasts, the growth road, the resonance of heroes, and the ways to summon.
        Rows<GlobalParCfg>(Ids(1, 142, 201, 202, 203, 204, 205, 206, 207, 208, 209), id => new() { id = id, parameter = Parameter(id) });
        Rows<BeastCfg>(Enumerable.Range(1, 3), id => new() { id = id, beastId = 10001, taskID = "601:602", skillLv = "1:20" });
        Rows<BeastLvCfg>(Enumerable.Range(0, 10),
            id => new() { id = id, coin1 = "1:10", coin2 = "1:10", coin3 = "1:10", exp1 = "201:10", exp2 = "201:10", exp3 = "201:10" });
        Rows<GrowRewardCfg>(Enumerable.Range(1, 3),
            id => new() { id = id, growTask = "611:612:613", growScore = "30:30:40", lifetimeReward = "1:2:100" });
        Rows<SyncLvCfg>(Enumerable.Range(1, 300), id => new() { id = id });
        Rows<SyncUnlockCfg>(Enumerable.Range(1, 40), id => new() { id = id, cost1 = 100, cost2 = 10 });
        // The second pool gives a free summon each day.
        Rows<DrawCfg>(Enumerable.Range(1, 3), id => new() { id = id, name = "召唤" + id, item = 1, num = 1, freecd = id == 2 ? 86400 : 0 });

        // Tasks: 301 to 303 are one each for the day, for the week and for once. The groups are the screens on which the tasks appear.
        Rows<TaskInfo>([.. Ids(301, 303), .. Ids(401, 402), .. Ids(701, 702), .. Ids(901, 930), .. Ids(951, 957)], id => new()
        {
            id = id, text = "任务" + id, type = id < 400 ? id - 300 : 3, target_pre1 = 1,
            Reward = [TestReward.Item(E_ITEM_EASY.gold, count: 10)],
            groupId = id switch
            {
                < 400 => TaskGroup.Screen,
                < 500 => TaskGroup.Milestones,
                < 800 => TaskGroup.Online,
                <= 930 => TaskGroup.Calendar,
                _ => TaskGroup.Newcomer,
            },
        });

        // The game modes: tower (the highest floor first, as in the game), materials, phantoms, arena rewards and bosses. They share their enemies.
        Rows<TowerInfo>(Enumerable.Range(1, 20).Reverse(), id => new() { id = id, lv = id, reward = 1, enemy_id = "1|1|1|1" });
        Rows<StuffInfo>(Enumerable.Range(1, 12), id => new() { id = id, Type = (StuffType)((id - 1) / 3 + 1), lv = (id - 1) % 3 + 1, reward = 1 });
        Rows<PhantomInfo>(Enumerable.Range(1, 15), id => new()
        {
            id = id, type = (id - 1) / 3, lv = (id - 1) % 3 + 1, reward_6 = "1:1:6", reward_9 = "1:1:9", reward_12 = "1:1:12", time_reward = "1:1:100",
        });
        Rows<IntegralRewardInfo>([1, 2],
            id => new() { Id = id, rank = id == 1 ? "1|1" : "2|1000", reward1 = $"1:2:{20 / id}", reward2 = $"1:2:{200 / id}" });
        Rows<EnemyCfg>([1], id => new() { id = id, heroid = "10001:0:10002:0:10003" });
        Rows<EnemyPropCfg>([1, 50],
            id => new() { id = id, hp_1 = 500, hp_2 = 500, hp_3 = 500, hp_4 = 500, atk_1 = 10, atk_2 = 10, atk_3 = 10, atk_4 = 10 });
        Rows<EnemyDifficultCfg>([1], id => new() { id = id, hpPc = 1, atkPc = 1, defPc = 1, spdPc = 1 });
        Rows<EnemySkillsCfg>([1], id => new() { id = id, groupId = 1 });
        Rows<BossInfo>(Enumerable.Range(1, 4), id => new()
        {
            id = id, name = "首领" + id, boss_id = 10002, enemy_info = "1|1|50|1", lv = "50", hp = 10_000, full_damage = 1000, times = 5,
            starttime = "00:00", cd = id == 4 ? 3600 : 86400, revive_cd = 3600, reward = "1:1:100", killer_reward = "1:207:7",
        });

        // Shops. Both goods cost 50 gems, which is 80 percent of their full price.
        Rows<ShopInfo>(Ids(1, 20), id => new() { id = id, shopType = id, shopGroupId = "1", refreshTime = id == 20 ? 0 : 1 });
        Rows<ShopGroupInfo>([1, 2], id => new() { id = id, groupId = 1, goodsId = id, limitCount = id, limitType = ShopLimitType.DayLimit });
        Rows<GoodsInfo>([1, 2], id => new()
        {
            id = id, name = "商品" + id, item = TestReward.Item(E_ITEM_EASY.heroExp, count: 100),
            exchangeId = E_ITEM_EASY.gem, exchangeCount = 50, offValue = "80"
        });

        // Parts of the names that are suggested to new players.
        Rows<GuideNameInfo>(Enumerable.Range(1, 30), id => new() { id = id, name1 = "云中的" + id, name2 = "布偶" + id });
        return set;

        // Fills a table with one row for each id.
        void Rows<T>(IEnumerable<int> ids, Func<int, T> make) => set.Store(ids.Select(make).ToList());
    }

    /// <summary>All ids from the first to the last one, and then single ids.</summary>
    private static IEnumerable<int> Ids(int from, int to) => Enumerable.Range(from, to - from + 1);
    private static IEnumerable<int> Ids(int from, int to, params int[] more) => [.. Ids(from, to), .. more];

    private static string Name(int id) => id switch { 1 => "金币", 2 => "钻石", 201 => "英雄经验", _ => "道具" + id };

    /// <summary>The rows of "globalPar". Boxes are rows of the table "rewardbox".</summary>
    private static string Parameter(int id) => id switch
    {
        2 => "10000", // gold of a new account
        3 => "500", // gems of a new account
        9 => "12", // hours until the idle income is full
        10 or 12 => "20|40|60|80|100", // medals for each chest of the daily and the weekly tasks
        11 or 13 => "1|1|1|1|1", // boxes in these chests
        17 => "20000", // highest number of expedition points
        107 => "2:100", // price of a new name
        108 => "1", // first portrait
        122 => "60|180|480", // rent (free gold): the minutes of income in each of its three sizes
        123 => "0|2:30|2:80", // price of each size
        124 => "1:2:3", // how often each size can be claimed in a day
        142 => "5", // friend points in each gift
        201 => "6", // box with the first heroes
        202 => "7", // box with the heroes of an account without the tutorial
        203 => "6", // box of the first advanced summon
        204 => "1|1|1|1|1|1", // boxes of the expedition's tasks
        205 => "5|10|20|30|40|50", // arena fights of a season for each chest
        206 => "1|1|1|1|1|1", // boxes in these chests
        207 => "0|50|80", // gems for each quick idle income of a day
        _ => "0",
    };
}
