using Toybox.Config;
using Toybox.Content;

namespace Toybox.Studio;

/// <summary>./dev power: what a hero, an enemy or a piece of gear is worth, and why.</summary>
internal static class Power
{
    private const string Help = """
        ./dev power hero 10401 [--level 60] [--star 6] [--rank 3] [--gear 3] [--gear-star 5] [--awake 2]
        ./dev power enemy 10401 [--level 60] [--difficulty 1] [--skills 0]
        ./dev power beast 1 [--level 10]
        ./dev power equip 5 [--star 3] [--rank 1]
        ./dev power stages            every stage and the teams with which model players get there: how strong its enemies are, in the
                                      percent of "force" in map.txt, and how strong each team could have beaten them at once
        ./dev power advice            towers, instances and realms against teams of 0.7 to 1.4 times the advised power,
                                      and against those of model players who have just that power
        """;

    public static int Run(string[] words)
    {
        var cfg = new CfgMgr(TableSet.Load(TableFiles.Read().Json));
        var options = words.Index().Where(word => word.Item.StartsWith("--", StringComparison.Ordinal) && word.Index + 1 < words.Length)
            .ToDictionary(word => word.Item[2..], word => int.TryParse(words[word.Index + 1], out int value) ? value : 0);
        int Option(string name, int otherwise) => options.GetValueOrDefault(name, otherwise);
        try
        {
            switch (words)
            {
                case ["stages"]:
                    Stages(cfg);
                    return 0;
                case ["advice"]:
                    new RecommendedPowerPage(cfg).Print();
                    return 0;
                case ["hero", var id, ..] when int.TryParse(id, out int hero):
                    int level = Option("level", 1);
                    var record = Example(cfg, hero, level, Option("star", cfg.roleCfg[hero].star), Option("rank", cfg.getLvNeedAdv(level)),
                        Option("gear", 0), Option("gear-star", 0), Option("awake", 0));
                    Hero(cfg, record);
                    return 0;
                case ["enemy", var id, ..] when int.TryParse(id, out int enemy):
                    var row = new RoleInfo(enemy, Option("skills", 0), Option("level", 1), Option("difficulty", 1), cfg);
                    Console.WriteLine($"{row.cfg.name}  {row.m_level}级 {row.m_star}星 {row.m_rank}阶");
                    Fighter(cfg, row);
                    return 0;
                case ["beast", var id, ..] when int.TryParse(id, out int beast):
                    var build = new RoleInfo(new HttpBeastInfo { beast_id = beast, level = Option("level", 1) }, cfg);
                    Console.WriteLine($"{build.cfg.name}  {build.m_level}级");
                    Fighter(cfg, build);
                    return 0;
                case ["equip", var id, ..] when int.TryParse(id, out int equip):
                    var piece = new EquipInfo(new() { equipmentId = equip, star = Option("star", 0), advance = Option("rank", 0) }, null, cfg);
                    Console.WriteLine($"{piece.cfg.name}  {piece.m_star}星 {piece.m_rank}阶");
                    Stats(cfg, piece);
                    Console.WriteLine($"战力 {piece.calCE()}");
                    return 0;
            }
        }
        catch (Exception e) when (e is InvalidOperationException or FormatException or IndexOutOfRangeException)
        {
            Console.WriteLine(e.Message);
            return 1;
        }
        Console.WriteLine(Help);
        return 2;
    }

    /// <summary>A hero as a player could have it: with gear of one grade and the same level in all awakening points.</summary>
    public static HttpRoleInfo Example(CfgMgr cfg, int hero, int level, int star, int rank = 0, int gear = 0, int gearStar = 0, int awake = 0)
    {
        var record = new HttpRoleInfo { id = "hero", heroId = hero, level = level, star = star, advance = rank };
        if (gear > 0)
        {
            record.equipments = [.. cfg.equipCfg.cfgData.Where(equip => equip.lv == gear).DistinctBy(equip => equip.type).OrderBy(equip => equip.type)
                .Select(equip => new HttpEquipInfo { id = $"equip{equip.type}", heroId = "hero", equipmentId = equip.id, star = gearStar })];
            record.equipment = [.. record.equipments.Select(equip => equip.id), .. Enumerable.Repeat("", 4 - record.equipments.Count)];
        }
        for (int point = 1; point <= 12; point++) record.setPointLv(point, awake);
        return record;
    }

    private static void Hero(CfgMgr cfg, HttpRoleInfo record)
    {
        double before = 0;
        var parts = new List<(string name, double adds)>();
        var role = new RoleInfo(record, null, cfg, (role, part) =>
        {
            parts.Add((part, role.roleCE - before));
            before = role.roleCE;
        });
        Console.WriteLine($"{role.cfg.name}  {role.cfg.Camp} {role.cfg.Type} {role.cfg.Quality}  {role.m_level}级 {role.m_star}星 {role.m_rank}阶");
        Fighter(cfg, role);
        foreach (var (name, adds) in parts.Where(part => part.adds != 0)) Console.WriteLine($"  {name,-10}{adds,10:+0;-0}");
    }

    private static void Fighter(CfgMgr cfg, RoleInfo role)
    {
        Console.WriteLine($"生命 {role.totalHp}  攻击 {role.totalAtk}  防御 {role.totalDef}  速度 {role.totalSpd}");
        Stats(cfg, role);
        foreach (int id in role.baseSkillIDs.Concat(role.extraSkillIDs))
            Console.WriteLine($"  {id,-10}{cfg.skillCfg[id].combatValueBase,8}  {cfg.skillCfg[id].name}  {cfg.skillCfg[id].des}");
        Console.WriteLine($"战力 {role.roleCE}");
    }

    private static void Stats(CfgMgr cfg, PropGroup bag)
    {
        foreach (var stat in bag.m_propGroupDic.Values.Where(stat => stat.propNum != 0))
        {
            var row = cfg.propInfoCfg[stat.propID];
            Console.WriteLine($"  {stat.propID,-6}{stat.propNum,10:0.##}{(row.isPercent > 0 ? "%" : " ")} {bag.Worth(stat),8:0}  {row.name}");
        }
    }

    private static void Stages(CfgMgr cfg)
    {
        Console.WriteLine("stage    day  enemies' level  team's level  team's power  asked power  force  " +
            "beaten, from the weakest team to the strongest");
        foreach (var (stage, day, foeLevel, level, power, force, beaten) in new StageLadder(cfg.Tables).Climb())
            Console.WriteLine(FormattableString.Invariant(
                $"{stage.num,-6}{day,6:0.0}{foeLevel,16}{level,14:0}{power,14:0}{stage.needpower,13}{force,7}  {string.Join(' ', beaten)}"));
    }
}
