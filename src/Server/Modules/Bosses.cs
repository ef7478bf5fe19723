namespace Toybox.Server;

/// <summary>The bosses that all players fight together.</summary>
public sealed class Bosses : Module
{
    private const int Challenges = 5;

    public override void NewDay(Player player)
    {
        var state = player.Part<BossFights>();
        (state.left, state.recoverAt) = (Challenges, 0);
    }

    [Call("worldBoss.Get")]
    private HttpBossResp Get(Player player, BossIds request)
    {
        var fights = player.Look<BossFights>();
        return new()
        {
            playerInfo = new() { challengeCount = fights.left, challengeRecoveryAt = fights.recoverAt },
            boss = [.. request.bossId.Distinct().Select(id => Tables.bossCfg[id]).Where(row => row.id > 0).Select(row => new HttpBoss
            {
                bossInfo = State(row), rankInfo = fights.ranks.GetValueOrDefault(row.id) ?? new(),
            })],
        };
    }

    private HttpBossInfo State(BossInfo row)
    {
        // The boss is the fighter of its line-up that has its hero row.
        var boss = Tables.createEnemys(row.enemy_info, out _).OfType<RoleInfo>().First(enemy => enemy.m_roleID == row.boss_id);
        return new()
        {
            id = row.id, name = row.name, active = true, alive = true, lv = boss.m_level, hp = boss.totalHp, curHp = boss.totalHp,
            startTime = World.Clock.Now, endTime = World.Clock.NextWeek, formation = new() { formationConfig = row.enemy_info },
        };
    }

    private sealed record BossIds(int[] bossId);
}

[Part("bosses")]
public sealed class BossFights
{
    public int left;
    public long recoverAt;
    public Dictionary<int, HttpBossRank> ranks = [];
}
