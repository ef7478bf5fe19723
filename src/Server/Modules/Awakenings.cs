namespace Toybox.Server;

/// <summary>The awakening tree of a hero.</summary>
public sealed class Awakenings : Module
{
    private const int Points = 12;

    [Call("hero.UpgradeAwakeLevel")]
    private void Upgrade(Player player, Step request)
    {
        var hero = player.Hero(request.uid);
        Refusal.If(request.pos is < 1 or > Points, "没有这个穴位");
        Refusal.If(hero.star < Parameter(E_GLOBALPAR.英雄觉醒条件星级) || hero.quality < Parameter(E_GLOBALPAR.英雄觉醒条件英雄品质)
            || player.Look<Resonance>().info.sync_lv < Parameter(E_GLOBALPAR.英雄觉醒条件共鸣等级), "觉醒条件不足");
        var row = Tables.awakePropCfg.getGroup(hero.camp)?.Find(point => point.pointID == request.pos) ?? throw new Refusal("没有这个穴位");
        ref int level = ref Level(hero, request.pos);
        Refusal.If(level >= row.level.Split('|').Length, "该穴位已满级");
        Refusal.If(row.frontID > 0 && Level(hero, row.frontID) < UsefulStuff.toCfgInt(row.frontLevel, level, '|'), "前置穴位等级不足");
        Refusal.If(hero.star < UsefulStuff.toCfgInt(row.starLimit, level, '|'), "英雄星级不足");
        Refusal.If(player.Look<Resonance>().info.sync_lv < UsefulStuff.toCfgInt(row.syncLimit, level, '|'), "共鸣等级不足");
        PayItem(player, Entry(row.costItem, level));
        Materials.Pay(player, hero, MaterialCost.Parse(Entry(row.costHero, level)), request.heros, request.items);
        level++;
    }

    [Call("hero.SetAwakeSkill")]
    private void SetSkill(Player player, Choice request)
    {
        var hero = player.Hero(request.uid);
        Refusal.If(request.skill is < 0 or > 1 || request.pos is < 1 or > 2, "没有这个觉醒技能");
        if (request.pos == 1) hero.awake_skill_1 = request.skill;
        else hero.awake_skill_2 = request.skill;
    }

    [Call("hero.RollbackAwakeLevel")]
    private void Rollback(Player player, Who request)
    {
        var hero = player.Hero(request.uid);
        List<rewardItem> back = [];
        foreach (var row in Tables.awakePropCfg.getGroup(hero.camp) ?? [])
        {
            ref int level = ref Level(hero, row.pointID);
            for (; level > 0; level--)
            {
                back.AddRange(Heroes(hero, Entry(row.costHero, level - 1)));
                if (Entry(row.costItem, level - 1).Split('*') is [var item, var count]) back.Add(new(1, PubUtils.ToInt(item), PubUtils.ToInt(count), 0));
            }
        }
        Refusal.If(back.Count == 0, "这个英雄还没有觉醒");
        hero.awake_skill_1 = hero.awake_skill_2 = 0;
        player.Give(back);
    }

    /// <summary>Heroes that were spent come back as the cards that stand for them, copies of the hero as heroes.</summary>
    private IEnumerable<rewardItem> Heroes(HttpRoleInfo hero, string cost)
    {
        foreach (int[] entry in cost.Split('|', StringSplitOptions.RemoveEmptyEntries).Select(text => text.Split('*').Select(PubUtils.ToInt).ToArray()))
            if (entry[0] == 1) yield return new(2, hero.heroId, entry[2], entry[1]);
            else if (Tables.itemCfg.cfgData.Find(card => card.id is >= E_ITEM_EASY.all5 and < E_ITEM_EASY.all5 + 11 && card.star == entry[1]
                && card.camp == (entry[0] == 2 ? hero.camp : 0)) is { } card) yield return new(1, card.id, entry[2], 0);
    }

    private static string Entry(string cell, int at) => cell.Split('|') is var entries && at < entries.Length && entries[at] != "0" ? entries[at] : "";

    private static void PayItem(Player player, string cost)
    {
        if (cost.Split('*') is [var item, var count]) player.Pay(PubUtils.ToInt(item), PubUtils.ToInt(count));
    }

    private int Parameter(E_GLOBALPAR row) => PubUtils.ToInt(Tables.globalParCfg[(int)row].parameter);

    private static ref int Level(HttpRoleInfo hero, int point)
    {
        switch (point)
        {
            case 1: return ref hero.awake_lv_1;
            case 2: return ref hero.awake_lv_2;
            case 3: return ref hero.awake_lv_3;
            case 4: return ref hero.awake_lv_4;
            case 5: return ref hero.awake_lv_5;
            case 6: return ref hero.awake_lv_6;
            case 7: return ref hero.awake_lv_7;
            case 8: return ref hero.awake_lv_8;
            case 9: return ref hero.awake_lv_9;
            case 10: return ref hero.awake_lv_10;
            case 11: return ref hero.awake_lv_11;
            default: return ref hero.awake_lv_12;
        }
    }

    private sealed record Who(string uid);
    private sealed record Step(string uid, int pos, string[]? heros, Dictionary<string, int>? items);
    private sealed record Choice(string uid, int pos, int skill);
}
