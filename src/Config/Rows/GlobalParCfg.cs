namespace Toybox.Config;

/// <summary>The rows of the table "globalPar". Each comment says what the names in the next line mean, in their order.</summary>
public enum E_GLOBALPAR
{
    // The item that hero ranks cost. Then what a new player has: gold, diamonds, and exploration, friendship, hero, arena and club points.
    None = 0, 英雄进阶材料道具id = 1, 初始金币 = 2, 初始钻石 = 3, 初始探索点 = 4, 初始友情值 = 5, 初始英雄积分 = 6, 初始竞技积分 = 7, 初始帮会积分 = 8,
    // The hours for which idle income gathers. The medals for the daily chests and their contents, and the same for the weekly ones.
    主线挂机时长限制_小时 = 9, 任务_日常活跃度 = 10, 任务_日常活跃度宝箱 = 11, 任务_周常活跃度 = 12, 任务_周常活跃度宝箱 = 13,
    // The rounds of a fight, by mode. The power for a win without a fight, in percent. The stage after which the game warns of free seats. The
    // cap of exploration points.
    玩法战斗回合数上限 = 14, 竞技场_战力百分比_判定直接胜利 = 15, 布阵人数提示关卡 = 16, 探索点道具上限 = 17,
    // The last two: the price of a new name, and the first avatar.
    deleteReward = 101, runeLevel = 102, runeStar = 103, rebornCost = 104, rollbackCost = 105, reviveCost = 106, 改名消耗 = 107, 默认头像 = 108,
    // The second: the price of a ticket for a world boss, in diamonds.
    syncCD = 109, 世界BOSS门票钱_钻石 = 110, talent1UnlockStar = 111, talent2UnlockStar = 112, talentUpgradeCost1 = 113, talentUpgradeCost2 = 114,
    talentUpgradeRevert1 = 115, talentUpgradeRevert2 = 116, forgetTalentCost = 117, resetTalentCost = 118, formUnlockLevel = 119,
    // The points for a task and for a challenge of the seven days. Collecting rent: the gold in minutes of idle income, the prices, the times a day.
    七日活动活跃1 = 120, 七日活动活跃2 = 121, 收租功能参数收益 = 122, 收租功能参数价格 = 123, 收租功能参数次数 = 124,
    // What awakening needs: stars, resonance level, and quality.
    英雄觉醒条件星级 = 133, 英雄觉醒条件共鸣等级 = 134, 英雄觉醒条件英雄品质 = 135,
    // Whether fights can be skipped, by mode. The coins in a gift to a friend.
    玩法战斗允许跳过 = 141, 每次领取的友情币 = 142,
    // Only the server reads these. The first heroes, those for players who skip the tutorial, and the first high summon. The boxes of errands.
    // The fights for the arena's chests, and their contents. The prices of quick idle claims.
    最初的英雄 = 201, 跳过教程的英雄 = 202, 首次高级召唤 = 203, 探索任务宝箱 = 204, 竞技场赛季场次 = 205, 竞技场赛季宝箱 = 206, 快速挂机价格 = 207,
    // The points for the boxes of the seven days, and their contents. The expedition: blessings, guards, loot, chests, merchant, guards' strength.
    七日福利档位 = 208, 七日福利宝箱 = 209, 迷城祝福 = 210, 迷城守卫 = 211, 迷城战利品 = 212, 迷城宝箱 = 213, 迷城商人 = 214, 迷城守卫强度 = 215,
}

/// <summary>Table "globalPar": single numbers and short lists that tune the game.</summary>
public sealed class GlobalParCfg : ConfigData
{
    public string parameter = "";

    /// <summary>Which parameter this row is.</summary>
    public E_GLOBALPAR parVal => (E_GLOBALPAR)id;

    /// <summary>
    /// The parsed value of the cell: numbers, reward boxes or a price, depending on the row (<see cref="E_GLOBALPAR"/>). Null for rows that
    /// are only read as text.
    /// </summary>
    // By number, because neighbouring rows are often written in the same way.
    public object? Parameter => id switch
    {
        1 => UsefulStuff.toItemCfg(PubUtils.ToInt(parameter)),
        >= 2 and <= 9 or 15 or 102 or 103 or >= 108 and <= 112 => PubUtils.ToInt(parameter),
        10 or 12 or 14 or 205 or 207 or 208 or 210 or 211 or 214 => ToIntArr(parameter, '|'),
        11 or 13 or (>= 201 and <= 204) or 206 or 209 or 212 or 213 => Boxes('|'),
        101 => Boxes(':'),
        >= 104 and <= 107 or 117 or 118 => ToRewardItem(parameter, (int)rewardItem.RewardType.道具1),
        >= 113 and <= 116 or 119 => ToIntArr(parameter, ':'),
        120 or 121 => new rewardItem(parameter),
        _ => null,
    };

    private RewardBoxCfg[] Boxes(char separator) => [.. ToIntArr(parameter, separator).Select(UsefulStuff.toRewardBoxCfg)];

    public static int[] ToIntArr(string str, char separator) => [.. str.Split(separator).Select(PubUtils.ToInt)];

    /// <summary>Reads a price, written as id:count.</summary>
    public static rewardItem ToRewardItem(string str, int type)
    {
        int[] parts = ToIntArr(str, ':');
        return new(type, parts[0], parts[1], _value: 0);
    }
}
