namespace Toybox.Battle;

/// <summary>The line-up of a world boss, with the health that is left after the attacks of all players.</summary>
public static class WorldBossLineUp
{
    public static IReadOnlyList<LineUpOnField> Of(CfgMgr cfg, string lineUp, int bossId, int hp, int curHp)
    {
        var waves = EnemyWaves.Of(cfg, lineUp);
        if (Array.Find(waves[0].Seats, enemy => enemy?.HeroId == bossId) is not { } boss) return [];
        boss.HpShareScale = boss.Stats[PropType.MaxHp] / hp;
        boss.Stats[PropType.MaxHp] = hp;
        boss.Hp = curHp;
        return waves;
    }

    /// <summary>The damage to the boss itself; its helpers don't count.</summary>
    public static float Loss(FightResult result, int bossId) =>
        result.Fighters.FirstOrDefault(fighter => fighter.Side == TeamSide.OtherSide && fighter.Build.HeroId == bossId) is { } boss
            ? (boss.Build.Hp ?? 0) - boss.Hp
            : 0;
}
