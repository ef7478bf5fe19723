namespace Toybox.Config;

/// <summary>Who may awaken, and what the next level of a point asks for.</summary>
public static class AwakeRules
{
    public static bool MayAwaken(this CfgMgr tables, HttpRoleInfo hero, int syncLevel)
    {
        int Least(E_GLOBALPAR row) => PubUtils.ToInt(tables.globalParCfg[(int)row].parameter);
        return hero.star >= Least(E_GLOBALPAR.英雄觉醒条件星级)
            && (int)tables.roleCfg[hero.heroId].Quality >= Least(E_GLOBALPAR.英雄觉醒条件英雄品质)
            && syncLevel >= Least(E_GLOBALPAR.英雄觉醒条件共鸣等级);
    }

    extension(AwakePropCfg point)
    {
        public int MaxLevel => point.level.Split('|').Length;

        /// <summary>Which of the hero's two awakening skills a skill point gives.</summary>
        public int SkillSlot => point.pointID > 2 ? 2 : 1;

        /// <summary>Why the hero can't raise this point; null when he can.</summary>
        public string? Obstacle(HttpRoleInfo hero, int syncLevel)
        {
            int level = hero.getPointLv(point.pointID);
            if (point.frontID > 0 && hero.getPointLv(point.frontID) < UsefulStuff.toCfgInt(point.frontLevel, level, '|')) return "前置穴位等级不足";
            if (hero.star < UsefulStuff.toCfgInt(point.starLimit, level, '|')) return "英雄星级不足";
            if (syncLevel < UsefulStuff.toCfgInt(point.syncLimit, level, '|')) return "英雄共鸣等级不足";
            return level >= point.MaxLevel ? "该穴位已满级" : null;
        }

        /// <summary>What the step from this level to the next costs: heroes, an item, or both.</summary>
        public List<MaterialCost> Costs(int level)
        {
            var costs = MaterialCost.Parse(UsefulStuff.toCfgStr(point.costHero, level, '|'));
            if (UsefulStuff.toCfgStr(point.costItem, level, '|').Split('*') is [var item, var count])
                costs.Add(new(CostKind.Item, PubUtils.ToInt(item), PubUtils.ToInt(count)));
            return costs;
        }
    }
}
