namespace Toybox.Config;

public sealed partial class CfgMgr
{
    /// <summary>The row of "enemyskill" in this skill group that applies to a hero; 0 when there is none.</summary>
    public int getEnemySkillID(int groupID, int roleID)
    {
        int forAll = 0;
        var job = roleCfg.getItem(roleID).Type;
        foreach (var row in enemySkillsCfg.getGroup(groupID) ?? [])
        {
            if (row.typeId == (int)job) return row.id;
            if (row.typeId == 0) forAll = row.id;
        }
        return forAll;
    }

    public RoleInfo?[] createEnemys(string enemyInfo, out int fID) => createEnemys(enemyInfo, out fID, null);

    /// <summary>The enemies of the first wave by position. With the health from an earlier fight, enemies without any health are left out.</summary>
    public RoleInfo?[] createEnemys(string enemyInfo, out int fID, int[]? hps)
    {
        string[] wave = enemyInfo.Split('$')[0].Split('|');
        fID = PubUtils.ToInt(wave[0]);
        string seats = enemyCfg.getItem(fID).heroid;
        if (seats.Length == 0) throw new InvalidOperationException($"The line-up {fID} is not in the table \"enemy\".");
        int[] heroes = Numbers(seats), groups = Numbers(wave[1]), levels = Numbers(wave[2]), difficulties = Numbers(wave[3]);

        var enemies = new RoleInfo?[heroes.Length];
        for (int i = 0; i < heroes.Length; i++)
        {
            if (heroes[i] <= 0 || hps is not null && hps[i] == 0) continue;
            // A single skill group applies to all enemies; with several, each applies to its own position.
            int group = groups.Length == 1 ? groups[0] : i < groups.Length ? groups[i] : 0;
            var enemy = new RoleInfo(heroes[i], getEnemySkillID(group, heroes[i]), OfSeat(levels, i),
                OfSeat(difficulties, i), this)
            { m_formIndex = i };
            if (hps is not null) enemy.addProp((int)E_PropID.CurHp, hps[i]);
            enemies[i] = enemy;
        }
        return enemies;
    }

    private static int OfSeat(int[] values, int seat) => values[Math.Min(seat, values.Length - 1)];
    private static int[] Numbers(string cell) => [.. cell.Split(':').Select(PubUtils.ToInt)];
}
