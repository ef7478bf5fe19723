namespace Toybox.Config;

// Rules for growing stronger: stats, levels, stars, awakening, resonance, divine beasts and the growth road.
internal sealed partial class TableRules
{
    private void Stats()
    {
        // The stats of heroes, those that only exist in a fight, and those that the account gives to all heroes.
        Needs(cfg.propInfoCfg, "propertiesInfo", "heroes and fights use this stat",
            [.. Enumerable.Range(1, 27), .. Enumerable.Range(30, 8), .. Enumerable.Range(10001, 8)]);
        foreach (var stat in cfg.propInfoCfg.cfgData)
        {
            bool isPercent = stat.id is >= 6 and <= 27 or >= 10005 and <= 10008;
            if (isPercent && stat.isPercent != 1)
                Report("propertiesInfo", stat.id, "isPercent", stat.isPercent, "must be 1: formulas count with a fraction");
            bool isMainStat = stat.id <= (int)E_PropID.BaseSpd;
            if (isMainStat && stat.combatRatio <= 0)
                Report("propertiesInfo", stat.id, "combatRatio", stat.combatRatio, "is nothing, so the stat adds no combat power");
        }
    }

    private void HeroLevels()
    {
        var ranks = cfg.heroAdvanceCfg.cfgData;
        if (!ranks.Select(rank => rank.id).SequenceEqual(Enumerable.Range(1, 6)))
            Report("hero_advance", "-", "id", string.Join(' ', ranks.Select(rank => rank.id)), "are not the six ranks");
        foreach (var (lower, higher) in ranks.Zip(ranks.Skip(1)))
            if (higher.lv <= lower.lv) Report("hero_advance", higher.id, "lv", higher.lv, "is not above that of the rank before");

        // Heroes in resonance can reach its highest level, so the table must go that far.
        NoGaps("hero_lv", cfg.heroLevelCfg.cfgDic.Keys, 1, Math.Max(CfgMgr.SyncFollowsUpTo, cfg.syncLvCfg.cfgData.LastOrDefault()?.id ?? 0),
            "a hero of this level would do no damage");
        foreach (var level in cfg.heroLevelCfg.cfgData)
            if (level.advance != cfg.getLvNeedAdv(level.id))
                Report("hero_lv", level.id, "advance", level.advance, $"is not the {cfg.getLvNeedAdv(level.id)} that \"hero_advance\" asks for");

        NoGaps("playerlevelup", cfg.playerLevelCfg.cfgDic.Keys, 1, cfg.playerLevelCfg.cfgData.LastOrDefault()?.id ?? 1, "levels have no gaps");
        if (cfg.playerLevelCfg[1].exp > 100)
            Report("playerlevelup", 1, "exp", cfg.playerLevelCfg[1].exp, "is too much: the tutorial waits for level 2 after the first idle rewards");
    }

    private void HeroStars()
    {
        var stars = cfg.heroStarCfg.cfgData;
        if (!stars.Select(star => star.id).SequenceEqual(Enumerable.Range(1, 15)))
        {
            Report("hero_star", "-", "id", string.Join(' ', stars.Select(star => star.id)), "are not the stars 1 to 15");
            return;
        }
        foreach (var (lower, higher) in stars.Zip(stars.Skip(1)))
            if (higher.lv < lower.lv) Report("hero_star", higher.id, "lv", higher.lv, "is a lower level cap than with a star less");
        foreach (var star in stars)
        {
            if (UsefulStuff.isNotNullCfgValue(star.costhero) != star.id < 15)
                Report("hero_star", star.id, "costhero", star.costhero, star.id < 15 ? "is missing" : "must be 0: 15 stars are the top");
            int[][] costs = UsefulStuff.isNotNullCfgValue(star.costhero) ? UsefulStuff.toCfgIntArray(star.costhero, '|', '*') : [];
            foreach (int[] cost in costs) CheckCost("hero_star", star.id, "costhero", star.costhero, cost);
            int items = costs.Count(static cost => (CostKind)cost[0] == CostKind.Item), heroes = costs.Length - items;
            if (heroes > 3 || items > 1)
                Report("hero_star", star.id, "costhero", star.costhero, "has more than the three heroes and one item that the screen shows");
        }
    }

    /// <param name="cost">Kind, id and count, as in <see cref="MaterialCost"/>.</param>
    private void CheckCost(string table, int row, string column, string cell, int[] cost)
    {
        if (FindCostMistake(cost) is { } reason) Report(table, row, column, cell, reason);
    }

    private string? FindCostMistake(int[] cost)
    {
        const string Unreadable = "is no cost kind*id*count";
        if (cost is not [var kind, var id, > 0]) return Unreadable;
        return (CostKind)kind switch
        {
            CostKind.SameHero when id is >= 1 and <= 15 => null,
            CostKind.SameCamp when id is 5 or 6 => null,
            CostKind.AnyHero when id is 5 or 6 or 9 => null,
            CostKind.SameCamp or CostKind.AnyHero => "asks for heroes that no card can show (of one camp: 5 or 6 stars; of any: 5, 6 or 9)",
            CostKind.Item => index.FindMistake("item", $"{id}"),
            _ => Unreadable,
        };
    }

    private void Awakening()
    {
        foreach (var camp in Enum.GetValues<RoleCamp>())
        {
            var points = cfg.awakePropCfg.getGroup((int)camp) ?? [];
            if (!points.Select(point => point.pointID).Order().SequenceEqual(Enumerable.Range(1, 12)))
            {
                Report("awakeprop", "-", "groupId", (int)camp, "must have the points 1 to 12, each once");
                continue;
            }
            int levels = points.Sum(point => Count(point.level, '|'));
            if (levels != 45) Report("awakeprop", "-", "level", levels, $"levels in the tree of {camp}; the screen counts to 45");
            if (points.Count(point => point is { isSkill: 1, pointID: 2 }) != 1
                || points.Count(point => point is { isSkill: 1, pointID: > 2 }) != 1 || points.Exists(point => point is { isSkill: 1, pointID: 1 }))
                Report("awakeprop", "-", "isSkill", "", $"in the tree of {camp}: point 2 and one of the points 3 to 12 give a skill, the others don't");
            foreach (var point in points)
            {
                if (HasLoop(point.pointID, at => points.First(other => other.pointID == at).frontID))
                    Report("awakeprop", point.id, "frontID", point.frontID, "can never be reached");
                int count = Count(point.level, '|');
                foreach (var (column, cell, mayBeEmpty) in new[]
                {
                    ("frontLevel", point.frontLevel, false), ("starLimit", point.starLimit, false), ("syncLimit", point.syncLimit, false),
                    ("costHero", point.costHero, true), ("costItem", point.costItem, true),
                })
                {
                    bool isSkipped = mayBeEmpty && !UsefulStuff.isNotNullCfgValue(cell);
                    if (!isSkipped && cell.Split('|').Length != count)
                        Report("awakeprop", point.id, column, cell, $"needs one entry for each of the {count} levels");
                }
                foreach (string cost in point.costHero.Split('|').Where(UsefulStuff.isNotNullCfgValue))
                    CheckCost("awakeprop", point.id, "costHero", cost, [.. cost.Split('*').Select(PubUtils.ToInt)]);
                int stats = Count(point.propID, ':');
                // The growth is split here, because Count takes a cell with "0" for empty, and a stat may have no growth.
                if (point.isSkill == 0 && (stats == 0 || Count(point.propBase, ':') != stats || point.propGrow.Split(':').Length != stats))
                    Report("awakeprop", point.id, "propID", point.propID, "needs one base and one growth for each stat");
            }
        }
    }

    private void Resonance()
    {
        const int First = CfgMgr.SyncFollowsUpTo;
        int last = cfg.syncLvCfg.cfgData.LastOrDefault()?.id ?? First;
        NoGaps("syncLv", cfg.syncLvCfg.cfgDic.Keys, First, last, $"levels run from {First} without a gap");
        NoGaps("syncUnlock", cfg.syncUnlockCfg.cfgDic.Keys, 1, 41, "there are 40 slots, and a price for one more");
        if (cfg.syncUnlockCfg[41] is { cost1: < UnpayablePrice } or { cost2: < UnpayablePrice })
            Report("syncUnlock", 41, "cost1", cfg.syncUnlockCfg[41].cost1, "can be paid, but there is no such slot");
    }

    private void Beasts()
    {
        NoGaps("beast", cfg.beastCfg.cfgDic.Keys, 1, 3, "there are three beasts");
        foreach (var beast in cfg.beastCfg.cfgData)
        {
            int[] levels = [.. beast.skillLv.Split(':').Select(PubUtils.ToInt)];
            if (levels[0] != 1 || !levels.SequenceEqual(levels.Order()))
                Report("beast", beast.id, "skillLv", beast.skillLv, "must begin with 1 and rise");
            // The upgrades of the beast's first skill have the ids that follow it. Each skill has a buff with the same id.
            // A beast without a row has no skills, which its column's check reports.
            foreach (int skill in cfg.roleCfg[beast.beastId].Skill.Take(1).SelectMany(first => Enumerable.Range(first, levels.Length)))
                foreach (string table in (string[])["RoleSkillInfo", "GameBuffInfo"])
                    if (index.FindMistake(table, $"{skill}") is not null)
                        Report("beast", beast.id, "skillLv", beast.skillLv, $"leads to the skill {skill}, which is not a row of {table}");
            if (Count(beast.taskID, ':') == 0) Report("beast", beast.id, "taskID", beast.taskID, "is empty: a locked beast needs a task");
            foreach (int task in beast.taskID.Split(':').Select(PubUtils.ToInt))
                if (cfg.taskCfg[task].Reward is null or []) Report("task", task, "reward", "", $"is empty, but beast {beast.id} shows it");
        }
        var last = cfg.beastLvCfg.cfgData.LastOrDefault();
        NoGaps("beast_lv", cfg.beastLvCfg.cfgDic.Keys, 1, last?.id ?? 1, "levels have no gaps");
        if (last is not null)
            for (int beast = 1; beast <= 3; beast++)
                if (last.getCoinCount(beast) < UnpayablePrice)
                    Report("beast_lv", last.id, "coin" + beast, last.getCoinCount(beast), "can be paid; the top level must not");
    }

    private void GrowthRoad()
    {
        NoGaps("growReward", cfg.growRewardCfg.cfgDic.Keys, 1, Math.Max(1, cfg.growRewardCfg.cfgData.LastOrDefault()?.id ?? 0), "ranks have no gaps");
        foreach (var rank in cfg.growRewardCfg.cfgData)
        {
            if (rank.growScore.Split(':').Sum(PubUtils.ToInt) != 100) Report("growReward", rank.id, "growScore", rank.growScore, "is not 100 together");
            int[] tasks = [.. rank.growTask.Split(':').Select(PubUtils.ToInt)];
            if (tasks.Length != 3 || tasks.Any(task => cfg.taskCfg[task].groupId != TaskGroup.GrowRoad))
                Report("growReward", rank.id, "growTask", rank.growTask, "are not three tasks of group 4");
        }
    }
}
