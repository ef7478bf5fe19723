namespace Toybox.Battle;

/// <summary>The line-up of a world boss, with the health that is left after the attacks of all players.</summary>
public static class WorldBossLineUp
{
    /// <param name="hp">The full health of the boss, which replaces the health of its stats.</param>
    /// <returns>Empty if the boss isn't in the line-up.</returns>
    public static IReadOnlyList<LineUpOnField> Of(CfgMgr cfg, string lineUp, int bossId, int hp, int curHp)
    {
        var waves = EnemyWaves.Of(cfg, lineUp);
        if (Array.Find(waves[0].Seats, enemy => enemy?.HeroId == bossId) is not { } boss) return [];
        boss.HpShareScale = boss.Stats[PropType.MaxHp] / hp;
        boss.Stats[PropType.MaxHp] = hp;
        boss.Hp = curHp;
        return waves;
    }

    /// <summary>The health that the boss itself has lost; its helpers don't count.</summary>
    public static float Loss(FightResult result, int bossId)
    {
        var boss = result.Fighters.FirstOrDefault(fighter => fighter.Side == TeamSide.OtherSide && fighter.Build.HeroId == bossId);
        return boss is null ? 0 : (boss.Build.Hp ?? 0) - boss.Hp;
    }
}
