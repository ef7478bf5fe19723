namespace Toybox.Config;

// Rules for everything that is fought: story stages, enemies, bosses, the tower, instances, phantom realms and the arena.
internal sealed partial class TableRules
{
    private void Stages()
    {
        var stages = cfg.mapCfg.cfgData;
        NoGaps("map", stages.Select(stage => stage.id), 1, Math.Max(25, stages.LastOrDefault()?.id ?? 0),
            "stages run from 1 without a gap, and the story speaks at stages up to 25");
        int chapter = 1, power = 0;
        foreach (var stage in stages)
        {
            if (stage.chapter != chapter && stage.chapter != chapter + 1)
                Report("map", stage.id, "chapter", stage.chapter, $"doesn't follow chapter {chapter}");
            chapter = stage.chapter;
            if (stage.needpower < power) Report("map", stage.id, "needpower", stage.needpower, $"is less than the {power} of the stage before");
            power = stage.needpower;
            if (stage.id <= 5 && stage.sort > 1)
                Report("map", stage.id, "sort", stage.sort, "opens a preview, but the tutorial needs the first five fights to begin at once");
            if (stage.id <= 5 && stage.lv_limit > 1) Report("map", stage.id, "lv_limit", stage.lv_limit, "keeps a beginner out of the tutorial");
            if (cfg.rewardBoxCfg[stage.reward_box].random_reward.Length == 0)
                Report("map", stage.id, "reward_box", stage.reward_box, "is a box without random entries, which the idle screens list");
            if (!cfg.rewardBoxCfg[stage.reward].reward.Split('|').Any(entry => entry.StartsWith("1:8:", StringComparison.Ordinal)))
                Report("map", stage.id, "reward", stage.reward, "is a box without player experience (1:8:n)");
        }
        int[] chapters = [.. stages.Select(stage => stage.chapter).Distinct()], cities = [.. cfg.Tables.Rows<EarthInfo>().Select(city => city.node)];
        foreach (int missing in chapters.Except(cities))
            Report("EarthInfo", missing, "node", missing, "is missing: every chapter has a city on the globe");
        foreach (int surplus in cities.Except(chapters))
            Report("EarthInfo", surplus, "node", surplus, "has no stages: the globe would name a chapter that doesn't exist");
    }

    /// <summary>
    /// Difficulty may go up and down within a chapter, but no stage may need twice or half the power of the others, measured by its
    /// recommended power.
    /// </summary>
    private void DifficultyJumps()
    {
        foreach (var chapter in cfg.mapCfg.cfgData.Where(stage => stage.needpower > 0 && HasLineUp(stage.enemy_info)).GroupBy(stage => stage.chapter))
        {
            var strengths = chapter.Select(stage => (stage, strength: Power(stage.enemy_info) / stage.needpower)).OrderBy(entry => entry.strength).ToList();
            double median = strengths[strengths.Count / 2].strength;
            foreach (var (stage, strength) in strengths.Where(entry => entry.strength > 2 * median || entry.strength < median / 2))
                Report("map", stage.id, "enemy_info", stage.enemy_info,
                    FormattableString.Invariant($"is {strength / median:0.0} times as strong as the other stages of chapter {stage.chapter}"));
        }

        double Power(string lineUp) => cfg.createEnemys(lineUp, out _).Sum(enemy => enemy?.roleCE ?? 0);
    }

    private void Enemies()
    {
        foreach (var lineUp in cfg.enemyCfg.cfgData)
        {
            string[] seats = lineUp.heroid.Split(':');
            if (seats.Length != 5) Report("enemy", lineUp.id, "heroid", lineUp.heroid, "must have five seats");
            else if (seats.All(seat => seat == "0")) Report("enemy", lineUp.id, "heroid", lineUp.heroid, "is empty");
            else if (lineUp.bossIndex > 0 && seats[lineUp.bossIndex - 1] == "0")
                Report("enemy", lineUp.id, "bossIndex", lineUp.bossIndex, "is an empty seat");
        }
        Needs(cfg.enemyDifficultCfg, "enemydifficulty", "it is the normal difficulty", ids: 1);
    }

    /// <summary>Resistance comes either with a monster or with its line-up. A monster that gets both is immune, which is never intended.</summary>
    private void Resistances()
    {
        foreach (var stage in cfg.mapCfg.cfgData) CheckImmunity("map", stage.id, "enemy_info", stage.enemy_info);
        foreach (var boss in cfg.bossCfg.cfgData) CheckImmunity("worldboss", boss.id, "enemy_info", boss.enemy_info);
        foreach (var floor in cfg.towerCfg.cfgData) CheckImmunity("tower", floor.id, "enemy_id", floor.enemy_id);
        foreach (var stage in cfg.Tables.Rows<StuffInfo>()) CheckImmunity("zone", stage.id, "enemy_info", stage.enemy_info);
        foreach (var stage in cfg.phantomCfg.cfgData) CheckImmunity("challenge", stage.id, "enemy", stage.enemy);
    }

    private void CheckImmunity(string table, int row, string column, string lineUp)
    {
        foreach (string wave in lineUp.Split('$'))
        {
            if (!HasLineUp(wave)) continue;
            foreach (var enemy in cfg.createEnemys(wave, out _).OfType<RoleInfo>())
                foreach (var stat in (PropType[])[PropType.Continue_hurt_reduce, PropType.Control_def])
                    if (enemy.getProp(stat) >= 1)
                        Report(table, row, column, wave, $"gives {enemy.cfg.name} {enemy.getProp(stat) * 100:0} % of {stat}: nobody may be immune");
        }
    }

    /// <summary>False for a missing line-up; the check of its column has already reported that.</summary>
    private bool HasLineUp(string wave) => cfg.enemyCfg[UsefulStuff.toCfgInt(wave, 0, '|')].heroid.Length > 0;

    private void WorldBosses()
    {
        Needs(cfg.bossCfg, "worldboss", "the game asks for bosses 1 to 4 at its start", 1, 2, 3, 4);
        foreach (var boss in cfg.bossCfg.cfgData)
        {
            if (boss.id > 4) Report("worldboss", boss.id, "id", boss.id, "is never shown: there are bosses 1 to 4");
            int lineUp = UsefulStuff.toCfgInt(boss.enemy_info, 0, '|');
            if (!cfg.enemyCfg[lineUp].heroid.Split(':').Contains($"{boss.boss_id}"))
                Report("worldboss", boss.id, "boss_id", boss.boss_id, $"doesn't stand in the line-up {lineUp}");
        }
    }

    private void Towers()
    {
        var floors = cfg.towerCfg.cfgData.OrderBy(floor => floor.id).ToList();
        for (int i = 0; i < floors.Count; i++)
        {
            if (floors[i].lv != i + 1) Report("tower", floors[i].id, "lv", floors[i].lv, $"is not floor {i + 1}, which comes next");
            if (!cfg.rewardBoxCfg[floors[i].reward].reward.StartsWith("1:", StringComparison.Ordinal))
                Report("tower", floors[i].id, "reward", floors[i].reward, "is a box whose first fixed entry is no item, so the floor has no picture");
        }
        if (floors.Count == 0) Report("tower", "-", "id", "", "has no floors");
    }

    private void Instances()
    {
        foreach (var kind in Enum.GetValues<StuffType>())
        {
            int lv = 0;
            foreach (var stage in cfg.stuffInfos.GetValueOrDefault(kind, []))
            {
                if (stage.lv != ++lv) Report("zone", stage.id, "lv", stage.lv, $"is not level {lv}, which comes next");
                if (cfg.rewardBoxCfg[stage.reward].reward.Length == 0)
                    Report("zone", stage.id, "reward", stage.reward, "is a box without fixed entries, which the card lists");
            }
            if (lv == 0) Report("zone", "-", "type", (int)kind, "has no stages");
        }
    }

    private void PhantomRealms()
    {
        foreach (var realm in Enum.GetValues<PhantomStageType>())
        {
            int lv = 0;
            foreach (var stage in cfg.phantomCfg.cfgData.Where(stage => stage.type == (int)realm))
            {
                if (stage.lv != ++lv) Report("challenge", stage.id, "lv", stage.lv, $"is not level {lv}, which comes next");
                if (Count(stage.enemy, '$') != 12) Report("challenge", stage.id, "enemy", Count(stage.enemy, '$'), "waves; the screens are made for 12");
                if (stage.buffList.Count < 4)
                    Report("challenge", stage.id, "bufflist", stage.buffList.Count, "buffs; at least 4 are needed for three choices");
                if (stage.buffList.Count != stage.buffPro.Count || stage.buffPro.Exists(weight => weight <= 0))
                    Report("challenge", stage.id, "buffpro", string.Join('|', stage.buffPro), "must have one weight above 0 for each buff");
                foreach (int buff in stage.buffList)
                    if (NeedsCaster(buff))
                        Report("challenge", stage.id, "bufflist", buff, "taunts or shares damage, which needs somebody who gave the buff");
            }
            if (lv == 0) Report("challenge", "-", "type", (int)realm, "has no stages");
        }
    }

    /// <summary>Taunts and shared damage refer to the fighter who cast the buff. A blessing is cast by nobody.</summary>
    private bool NeedsCaster(int buff) => cfg.Tables.Rows<BuffInfo>().Find(row => row.Id == buff) is { } row
        && row.FunctionType.Any(function => function is BuffResultType.Mock or BuffResultType.ShareHurt);

    /// <summary>The places must follow each other without a gap, and places 1 to 3 have a row each.</summary>
    private void Arena()
    {
        var bands = cfg.Tables.Rows<IntegralRewardInfo>();
        int next = 1;
        foreach (var (i, band) in bands.Index())
        {
            if (band.Rank[0] != next || band.Rank[^1] < band.Rank[0])
                Report("IntegralReward", band.Id, "rank", string.Join('|', band.Rank), $"doesn't go on with place {next}");
            next = band.Rank[^1] + 1;
            if (i < 3 && band.Rank[^1] != i + 1)
                Report("IntegralReward", band.Id, "rank", string.Join('|', band.Rank), $"is not place {i + 1} alone, which has its own pedestal");
            if (i < 3 && (band.dailyRewards.Length > 3 || band.seasonRewards.Length > 3))
                Report("IntegralReward", band.Id, "reward1", "", "has more than the 3 rewards that a pedestal shows");
        }
        if (next < 10_000)
            Report("IntegralReward", "-", "rank", next - 1, "is the last place with a reward; the last band must end far beyond all players");
    }
}
