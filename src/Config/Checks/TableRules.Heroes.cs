namespace Toybox.Config;

internal sealed partial class TableRules
{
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
            for (int slot = 1; slot <= 4; slot++)
                if ((slot switch { 1 => role.suit_prop1, 2 => role.suit_prop2, 3 => role.suit_prop3, _ => role.suit_prop4 }) is var tier
                    && tier.Length > 0 &&
                    index.FindMistake(tier[0] == '1' ? "propertiesInfo" : "RoleSkillInfo", UsefulStuff.toCfgStr(tier, 1, ':')) is { } reason)
                    Report("RoleProperties", role.id, "suit_prop" + slot, tier, reason);
            if (Count(role.awake_skill_1, ':') == 0 || Count(role.awake_skill_2, ':') == 0)
                Report("RoleProperties", role.id, "awake_skill_1", role.awake_skill_1, "and awake_skill_2 need at least one skill each");
            if (role.talent_help.Length == 0 || role.talent_help.Split(':').Any(id => PubUtils.ToInt(id) is < 1 or > 48))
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
    /// If a hero gets two skills whose ids are less than 100 apart, he keeps only the one with the higher id. So the levels of one skill
    /// must be that close together, and different skills further apart.
    /// </summary>
    private void SkillFamilies()
    {
        // Any hero can have any talent and rune ability.
        var shared = Families(cfg.runeSkillCfg.cfgData.Select(ability => ability.skillId), "runeSkill", "skillId", []);
        foreach (var role in cfg.roleCfg.cfgData.Where(role => role.IsHero))
        {
            // A hero has only one of the alternatives for an awakening skill.
            foreach (string choice in role.awake_skill_1.Split(':').Where(UsefulStuff.isNotNullCfgValue))
                Families([PubUtils.ToInt(choice), .. Granted(role)], "RoleProperties", $"awake_skill_1 of {role.id}", shared);
            foreach (string choice in role.awake_skill_2.Split(':').Where(UsefulStuff.isNotNullCfgValue))
                Families([PubUtils.ToInt(choice), .. Granted(role)], "RoleProperties", $"awake_skill_2 of {role.id}", shared);
        }

        static IEnumerable<int> Granted(RoleProperties role) => new[] { role.suit_prop1, role.suit_prop2, role.suit_prop3, role.suit_prop4 }
            .Where(tier => tier.StartsWith('2')).Select(tier => UsefulStuff.toCfgInt(tier, 1, ':'));
    }

    /// <summary>Returns the first skill of each family, and reports skills that would be replaced by one of another family.</summary>
    private List<int> Families(IEnumerable<int> skills, string table, string column, List<int> others)
    {
        List<int> first = [];
        int before = int.MinValue / 2;
        foreach (int skill in skills.Concat(others).Distinct().Order())
        {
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
