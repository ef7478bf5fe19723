namespace Toybox.Config;

// Makes the enemies of a fight from the four tables that describe them.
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

    public RoleInfo?[] createEnemys(string enemyInfo, out int fID) => createEnemys(enemyInfo, out fID, hps: null);

    /// <summary>The enemies of the first wave by position; null for an empty position.</summary>
    /// <param name="enemyInfo">A cell as <see cref="LineUp"/> describes it.</param>
    /// <param name="fID">The row of the line-up in the table "enemy".</param>
    /// <param name="hps">The health that each enemy has left from an earlier fight. Those with 0 are left out.</param>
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
            int group = groups.Length == 1 ? groups[0] : groups.ElementAtOrDefault(i);
            var enemy = new RoleInfo(heroes[i], getEnemySkillID(group, heroes[i]), OfPosition(levels, i), OfPosition(difficulties, i), this)
            {
                m_formIndex = i,
            };
            if (hps is not null) enemy.addProp((int)E_PropID.CurHp, hps[i]);
            enemies[i] = enemy;
        }
        return enemies;
    }

    /// <summary>The value for a position. The last one also applies to all further positions.</summary>
    private static int OfPosition(int[] values, int position) => values[Math.Min(position, values.Length - 1)];
    private static int[] Numbers(string cell) => [.. cell.Split(':').Select(PubUtils.ToInt)];
}
