/*
 * Turns the words of one command into printed figures of combat power, working on the game's own
 * tables and classes. Run loads the tables, gathers the options and picks one case by the leading
 * words. Heroes, enemies and beasts all become a RoleInfo and share PrintFighter, while a piece of
 * gear goes straight to PrintStats. The hero case first builds a server-style record with Example,
 * which other code can call too. The two comparisons, "stages" and "advice", leave the calculation
 * to StageLadder and RecommendedPowerPage.
 */
using Toybox.Config;
using Toybox.Content;

namespace Toybox.Studio;

/// <summary>
/// ./dev power: the combat power (战力) of a hero, an enemy, a beast or a piece of gear, and what it consists of. Also compares the fights of the
/// game with the power that they need.
/// </summary>
internal static class Power
{
    private const string Usage = """
        ./dev power hero 10401 [--level 60] [--star 6] [--rank 3] [--gear 3] [--gear-star 5] [--awake 2]
        ./dev power enemy 10401 [--level 60] [--difficulty 1] [--skills 0]
        ./dev power beast 1 [--level 10]
        ./dev power equip 5 [--star 3] [--rank 1]
        ./dev power stages            every stage and the teams with which model players get there: how strong its enemies are, in the
                                      percent of "force" in map.txt, and how strong each team could have beaten them at once
        ./dev power advice            towers, instances and realms against teams of 0.7 to 1.4 times the advised power,
                                      and against those of model players who have just that power
        """;

    /// <summary>
    /// Returns the exit code: 0 after printing a result, 1 if one of the caught exceptions stopped
    /// it, and 2 if the words fit no case and the usage was shown.
    /// </summary>
    public static int Run(string[] words)
    {
        var cfg = new CfgMgr(TableSet.Load(TableFiles.Read().Json));
        var options = new Dictionary<string, int>();
        // Stops one word early, because an option needs a word after it. A lone "--level" at the
        // end is therefore not stored, and its default applies.
        for (int i = 0; i < words.Length - 1; i++)
        {
            if (!words[i].StartsWith("--", StringComparison.Ordinal)) continue;
            // The key loses its two dashes, so "--gear-star 5" is stored as "gear-star" = 5. A
            // value that isn't a whole number counts as 0, which is not the same as leaving the
            // option out.
            options.Add(words[i][2..], int.TryParse(words[i + 1], out int value) ? value : 0);
        }
        // The default only replaces an option that is absent; an explicit 0 stays 0. Names that no
        // case asks for have no effect.
        int Option(string name, int byDefault) => options.GetValueOrDefault(name, byDefault);
        try
        {
            // "stages" and "advice" must be the only word. The other kinds need a whole number
            // directly after them, and options may follow it; "hero abc" fails its condition and
            // ends at the usage text.
            switch (words)
            {
                case ["stages"]:
                    PrintStages(cfg);
                    return 0;
                case ["advice"]:
                    new RecommendedPowerPage(cfg).Print();
                    return 0;
                case ["hero", var id, ..] when int.TryParse(id, out int hero):
                    int level = Option("level", byDefault: 1);
                    // Without options, the star comes from the hero's own table row and the rank
                    // follows from the level, so both defaults change with the input.
                    PrintHero(cfg, Example(cfg, hero, level,
                        star: Option("star", byDefault: cfg.roleCfg[hero].star),
                        rank: Option("rank", byDefault: cfg.getLvNeedAdv(level)),
                        gear: Option("gear", byDefault: 0),
                        gearStar: Option("gear-star", byDefault: 0),
                        awake: Option("awake", byDefault: 0)));
                    return 0;
                case ["enemy", var id, ..] when int.TryParse(id, out int enemyId):
                    var enemy = new RoleInfo(enemyId, skillID: Option("skills", byDefault: 0), levelID: Option("level", byDefault: 1),
                        difficultID: Option("difficulty", byDefault: 1), cfg);
                    Console.WriteLine($"{enemy.cfg.name}  {enemy.m_level}级 {enemy.m_star}星 {enemy.m_rank}阶");
                    PrintFighter(cfg, enemy);
                    return 0;
                case ["beast", var id, ..] when int.TryParse(id, out int beastId):
                    var beast = new RoleInfo(new HttpBeastInfo { beast_id = beastId, level = Option("level", byDefault: 1) }, cfg);
                    Console.WriteLine($"{beast.cfg.name}  {beast.m_level}级");
                    PrintFighter(cfg, beast);
                    return 0;
                case ["equip", var id, ..] when int.TryParse(id, out int equipmentId):
                    var equipment = new HttpEquipInfo
                    {
                        equipmentId = equipmentId, star = Option("star", byDefault: 0), advance = Option("rank", byDefault: 0),
                    };
                    var piece = new EquipInfo(equipment, player: null, cfg);
                    Console.WriteLine($"{piece.cfg.name}  {piece.m_star}星 {piece.m_rank}阶");
                    PrintStats(cfg, piece);
                    Console.WriteLine($"战力 {piece.calCE()}");
                    return 0;
            }
        }
        catch (Exception e) when (e is InvalidOperationException or FormatException or IndexOutOfRangeException)
        {
            Console.WriteLine(e.Message);
            return 1;
        }
        Console.WriteLine(Usage);
        return 2;
    }

    /// <summary>A hero as a player could have him: with gear of one grade and the same level in all awakening points.</summary>
    /// <param name="gear">The grade of his four pieces of gear; 0 for none.</param>
    /// <param name="awake">The level of his awakening points.</param>
    public static HttpRoleInfo Example(CfgMgr cfg, int hero, int level, int star, int rank = 0, int gear = 0, int gearStar = 0, int awake = 0)
    {
        // The record has one gear id per position and awakening points numbered from 1 to 12.
        const int GearPositions = 4, AwakeningPoints = 12;
        var record = new HttpRoleInfo { id = "hero", heroId = hero, level = level, star = star, advance = rank };
        if (gear > 0)
        {
            // The pieces themselves, and their ids by position.
            record.equipments = [.. cfg.equipCfg.cfgData.Where(equip => equip.lv == gear).DistinctBy(equip => equip.type).OrderBy(equip => equip.type)
                .Select(equip => new HttpEquipInfo { id = $"equip{equip.type}", heroId = "hero", equipmentId = equip.id, star = gearStar })];
            // Fills the positions without a piece with empty ids: three pieces give three ids and
            // one "". The tables must not have more than four types in a grade, because Repeat
            // throws on a negative count.
            record.equipment = [.. record.equipments.Select(equip => equip.id), .. Enumerable.Repeat("", GearPositions - record.equipments.Count)];
        }
        for (int point = 1; point <= AwakeningPoints; point++) record.setPointLv(point, awake);
        return record;
    }

    /// <summary>Also prints how much power each part of the hero adds, such as his gear.</summary>
    private static void PrintHero(CfgMgr cfg, HttpRoleInfo record)
    {
        double powerBefore = 0;
        var parts = new List<(string Name, double Power)>();
        // The callback gets the running total after each part, so a part's own share is the
        // difference from the total before: totals of 100, 150 and 150 give 100, 50 and 0. It must
        // use its own "role" parameter, as the outer variable is only assigned once the
        // constructor has returned.
        var role = new RoleInfo(record, player: null, cfg, afterPart: (role, part) =>
        {
            parts.Add((part, role.roleCE - powerBefore));
            powerBefore = role.roleCE;
        });
        Console.WriteLine($"{role.cfg.name}  {role.cfg.Camp} {role.cfg.Type} {role.cfg.Quality}  {role.m_level}级 {role.m_star}星 {role.m_rank}阶");
        PrintFighter(cfg, role);
        // Parts that add nothing are left out. The format always shows a sign, so 50 is printed as
        // "+50".
        foreach (var (name, power) in parts.Where(part => part.Power != 0)) Console.WriteLine($"  {name,-10}{power,10:+0;-0}");
    }

    private static void PrintFighter(CfgMgr cfg, RoleInfo role)
    {
        Console.WriteLine($"生命 {role.totalHp}  攻击 {role.totalAtk}  防御 {role.totalDef}  速度 {role.totalSpd}");
        PrintStats(cfg, role);
        foreach (int id in role.baseSkillIDs.Concat(role.extraSkillIDs))
            Console.WriteLine($"  {id,-10}{cfg.skillCfg[id].combatValueBase,8}  {cfg.skillCfg[id].name}  {cfg.skillCfg[id].des}");
        Console.WriteLine($"战力 {role.roleCE}");
    }

    /// <summary>Prints each stat with its value and the power that it adds.</summary>
    private static void PrintStats(CfgMgr cfg, PropGroup stats)
    {
        foreach (var stat in stats.m_propGroupDic.Values.Where(stat => stat.propNum != 0))
        {
            var row = cfg.propInfoCfg[stat.propID];
            // The percent sign is only appended and the number isn't scaled: 12.5 becomes "12.5%".
            // Other stats get a space there, which keeps the next column aligned.
            Console.WriteLine($"  {stat.propID,-6}{stat.propNum,10:0.##}{(row.isPercent > 0 ? "%" : " ")} {stats.Worth(stat),8:0}  {row.name}");
        }
    }

    private static void PrintStages(CfgMgr cfg)
    {
        Console.WriteLine("stage    day  enemies' level  team's level  team's power  asked power  force  " +
            "beaten, from the weakest team to the strongest");
        // Each column width equals the length of its heading with the spaces before it, such as 16
        // for "enemies' level", so change both together.
        foreach (var (stage, day, enemyLevel, teamLevel, teamPower, force, beaten) in new StageLadder(cfg.Tables).Climb())
            Console.WriteLine(FormattableString.Invariant(
                $"{stage.num,-6}{day,6:0.0}{enemyLevel,16}{teamLevel,14:0}{teamPower,14:0}{stage.needpower,13}{force,7}  {string.Join(' ', beaten)}"));
    }
}
