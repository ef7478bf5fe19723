namespace Toybox.Config;

// Rules for heroes, and for skills of which a hero could lose one to another.
internal sealed partial class TableRules
{
    // How a tier of a hero's exclusive set begins, depending on what it gives.
    private const char StatTier = '1', SkillTier = '2';

    private static string[] SetTiers(RoleProperties role) => [role.suit_prop1, role.suit_prop2, role.suit_prop3, role.suit_prop4];

    private void Heroes()
    {
        Needs(cfg.roleCfg, "RoleProperties", "the story speaks with it", 9001, 9002, 9003, 10402, 10403, 40401, 40501);
        Needs(cfg.roleCfg, "RoleProperties", "the test bench fights it", 10602);
        foreach (var role in cfg.roleCfg.cfgData)
        {
            if (role.Skill.Length > 5) Report("RoleProperties", role.id, "skill", string.Join(':', role.Skill), "has more than five slots");
            if (!role.Skill.Any(skill => cfg.skillCfg[skill] is { Type: SkillType.General, Cd: < 0 }))
                Report("RoleProperties", role.id, "skill", string.Join(':', role.Skill), "has no normal attack (type 1 without cooldown)");
            if (!role.IsHero) continue;
            if (!cfg.rewardBoxCfg.cfgData.Exists(box => $"|{box.reward}|{box.random_reward}|".Contains($"|2:{role.id}:", StringComparison.Ordinal)))
                Report("RoleProperties", role.id, "id", role.id, "comes out of no reward box: neither summons (draw.txt) nor shards (item.txt) bring this hero");
            if (!cfg.playerHeadCfg.cfgData.Exists(head => head.url == $"head_hero{role.id}"))
                Report("RoleProperties", role.id, "icon", role.icon, "is no avatar in playerhead");
            foreach (var (i, tier) in SetTiers(role).Index().Where(static entry => entry.Item.Length > 0))
            {
                string table = tier.StartsWith(StatTier) ? "propertiesInfo" : "RoleSkillInfo";
                if (index.FindMistake(table, UsefulStuff.toCfgStr(tier, 1, ':')) is { } reason)
                    Report("RoleProperties", role.id, $"suit_prop{i + 1}", tier, reason);
            }
            if (Count(role.awake_skill_1, ':') == 0 || Count(role.awake_skill_2, ':') == 0)
                Report("RoleProperties", role.id, "awake_skill_1", role.awake_skill_1, "and awake_skill_2 need at least one skill each");
            if (role.talent_help.Length == 0 || role.talent_help.Split(':').Any(id => PubUtils.ToInt(id) is < 1 or > TalentRules.LastTalent))
                Report("RoleProperties", role.id, "talent_help", role.talent_help,
                    "must name talents from 1 to 48: their screen begins with those that suit the hero");
            if (role.Skill.Length < 4)
                Report("RoleProperties", role.id, "skill", string.Join(':', role.Skill), "are not the four skills that the hero's screen shows");
        }
        foreach (var camp in Enum.GetValues<RoleCamp>())
            foreach (var job in Enum.GetValues<RoleType>())
                if (!cfg.roleCfg.cfgData.Exists(role => role.IsHero && role.Camp == camp && role.Type == job))
                    Report("RoleProperties", "-", "type", job, $"has no hero in the camp {camp}");
        if (!cfg.roleCfg.cfgData.Exists(role => role is { IsHero: true, star: > 4 }))
            Report("RoleProperties", "-", "star", "", "is above 4 for nobody, so remakes have no hero to choose");
    }

    /// <summary>
    /// A family is all levels of one skill. If a hero gets two skills whose ids are less than 100 apart, he keeps only the one with the
    /// higher id. So the levels of one skill must be that close together, and different skills further apart.
    /// </summary>
    private void SkillFamilies()
    {
        // Any hero can have any talent and rune ability.
        var shared = CheckFamilies(cfg.runeSkillCfg.cfgData.Select(ability => ability.skillId), "runeSkill", "skillId", others: []);
        foreach (var role in cfg.roleCfg.cfgData.Where(role => role.IsHero))
        {
            // A hero has only one of the alternatives for an awakening skill.
            foreach (string choice in role.awake_skill_1.Split(':').Where(UsefulStuff.isNotNullCfgValue))
                CheckFamilies([PubUtils.ToInt(choice), .. SkillsOfSet(role)], "RoleProperties", $"awake_skill_1 of {role.id}", shared);
            foreach (string choice in role.awake_skill_2.Split(':').Where(UsefulStuff.isNotNullCfgValue))
                CheckFamilies([PubUtils.ToInt(choice), .. SkillsOfSet(role)], "RoleProperties", $"awake_skill_2 of {role.id}", shared);
        }

        static IEnumerable<int> SkillsOfSet(RoleProperties role) =>
            SetTiers(role).Where(tier => tier.StartsWith(SkillTier)).Select(tier => UsefulStuff.toCfgInt(tier, 1, ':'));
    }

    /// <summary>Returns the first skill of each family, and reports skills that would be replaced by one of another family.</summary>
    private List<int> CheckFamilies(IEnumerable<int> skills, string table, string column, List<int> others)
    {
        List<int> first = [];
        // So low that the first skill begins a family of its own, and still no difference overflows.
        int before = int.MinValue / 2;
        foreach (int skill in skills.Concat(others).Distinct().Order())
        {
            // The levels of one skill have ids that follow each other closely.
            bool isNextLevel = skill - before < 10;
            if (!isNextLevel && skill - before < 100)
                Report(table, "-", column, skill,
                    $"is less than 100 away from {before}, so a hero could not have both; leave two hundred between their families");
            if (!isNextLevel) first.Add(skill);
            before = skill;
        }
        return first;
    }
}
