using static Toybox.Config.E_GLOBALPAR;

namespace Toybox.Config;

// Rules for the table "globalPar", the single numbers and short lists that tune the game.
internal sealed partial class TableRules
{
    /// <summary>
    /// How the cells of "globalPar" are written, in the language of <see cref="CellAttribute"/>. Those that aren't here may hold any text.
    /// </summary>
    private static readonly (string Pattern, E_GLOBALPAR[] Rows)[] GlobalCells =
    [
        ("int",
        [
            英雄进阶材料道具id, 初始金币, 初始钻石, 初始探索点, 初始友情值, 初始英雄积分, 初始竞技积分, 初始帮会积分, 主线挂机时长限制_小时,
            竞技场_战力百分比_判定直接胜利, 布阵人数提示关卡, 探索点道具上限, runeLevel, runeStar, syncCD, 世界BOSS门票钱_钻石,
            talent1UnlockStar, talent2UnlockStar, 英雄觉醒条件星级, 英雄觉醒条件共鸣等级, 英雄觉醒条件英雄品质, 每次领取的友情币,
        ]),
        ("int|…", [任务_日常活跃度, 任务_周常活跃度, 玩法战斗回合数上限, 玩法战斗允许跳过, 竞技场赛季场次, 快速挂机价格, 七日福利档位]),
        ("int:int:int:int", [talentUpgradeCost1, talentUpgradeCost2]),
        ("int:int:int:int:int:int", [formUnlockLevel]),
        ("num|num|num", [收租功能参数收益]),
        ("text|<item>:int|<item>:int", [收租功能参数价格]),
        ("<item>:int", [rebornCost, rollbackCost, reviveCost, 改名消耗, forgetTalentCost, resetTalentCost]),
        ("<playerhead>", [默认头像]),
        ("<rewardbox>|…", [最初的英雄, 跳过教程的英雄, 首次高级召唤, 探索任务宝箱, 竞技场赛季宝箱, 七日福利宝箱, 迷城战利品, 迷城宝箱]),
        ("<rewardbox>|<rewardbox>|<rewardbox>|<rewardbox>|<rewardbox>", [任务_日常活跃度宝箱, 任务_周常活跃度宝箱]),
        ("<rewardbox>:<rewardbox>:<rewardbox>:<rewardbox>:<rewardbox>:<rewardbox>:<rewardbox>", [deleteReward]),
        ("<GameBuffInfo>|…", [迷城祝福]),
        ("<enemy>|…", [迷城守卫]),
        ("<shopGroup.groupId>", [迷城商人]),
        ("int:int:<enemydifficulty>|…", [迷城守卫强度]),
    ];

    private void Globals()
    {
        Needs(cfg.globalParCfg, "globalPar", "code reads it", Enum.GetValues<E_GLOBALPAR>().Except([None]).Select(row => (int)row));
        foreach (var (pattern, rows) in GlobalCells)
            foreach (var row in rows.Where(row => cfg.globalParCfg.cfgDic.ContainsKey((int)row)))
                if (new CellPattern(pattern).FindMistake(Cell(row), index) is { } reason) BadCell(row, reason);

        int modes = (int)Enum.GetValues<E_BATTLE_STAGE>().Max();
        Entries(玩法战斗回合数上限, modes, limit => limit > 1, "limits of rounds, one for each number of E_BATTLE_STAGE");
        Entries(玩法战斗允许跳过, modes, flag => flag is 0 or 1,
            "flags, one for each number of E_BATTLE_STAGE: 1 if its fights can be skipped. The story uses the arena's flag; the first isn't read");
        Entries(任务_日常活跃度, 5, step => step > 0, "steps, one for each box");
        Entries(任务_周常活跃度, 5, step => step > 0, "steps, one for each box");
        Entries(探索任务宝箱, 6, _ => true, "boxes, one for each grade of errands");
        Entries(竞技场赛季场次, 6, fights => fights > 0, "numbers of fights, one for each chest");
        Entries(竞技场赛季宝箱, 6, _ => true, "boxes, one for each chest");
        Entries(七日福利档位, 4, _ => true, "points, one for each box of the seven days");
        Entries(七日福利宝箱, 4, _ => true, "boxes of the seven days");

        if (Cell(迷城守卫).Split('|').Length != Cell(迷城战利品).Split('|').Length) BadCell(迷城战利品, "needs one box for each floor of the maze");
        string firstLayoutLevel = Cell(formUnlockLevel).Split(':')[0];
        if (firstLayoutLevel is not ("0" or "1")) BadCell(formUnlockLevel, "must open the first layout from the start");
        foreach (var row in new[] { talentUpgradeCost1, talentUpgradeCost2 })
            if (UsefulStuff.toCfgInt(Cell(row), 0, ':') < UnpayablePrice || UsefulStuff.toCfgInt(Cell(row), 3, ':') < UnpayablePrice)
                BadCell(row, "must be unpayable for levels 0 and 3, or red dots light up for nothing");

        string Cell(E_GLOBALPAR row) => cfg.globalParCfg[(int)row].parameter;

        void BadCell(E_GLOBALPAR row, string reason) => Report("globalPar", (int)row, "parameter", Cell(row), reason);

        // The cell must have this number of entries, and each of them must fit.
        void Entries(E_GLOBALPAR row, int count, Func<int, bool> fits, string what)
        {
            string[] entries = Cell(row).Split('|');
            if (entries.Length != count || !entries.All(entry => int.TryParse(entry, out int value) && fits(value)))
                BadCell(row, $"needs {count} {what}");
        }
    }
}
