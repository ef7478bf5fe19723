using System.Collections.Concurrent;

namespace Toybox.Server;

/// <summary>The bosses that all players fight together.</summary>
public sealed class Bosses : Module
{
    public const long RecoveryMs = 4 * 3_600_000;

    /// <summary>A fight that began while the boss was alive is still accepted for this long after the boss has died or left.</summary>
    public const long LateReportMs = 15 * 60_000;

    private const int MaxBought = 10;

    private readonly ConcurrentDictionary<int, Shared<BossState>> states = new();

    private int PerDay => Tables.bossCfg[1].times;

    public override void NewDay(Player player)
    {
        var fights = player.Part<BossFights>();
        (fights.left, fights.recoverAt) = (PerDay, 0);
    }

    [Call("worldBoss.Get")]
    private HttpBossResp Get(Player player, BossIds request)
    {
        var rows = Tables.bossCfg.cfgData.Where(row => request.bossId?.Contains(row.id) == true);
        return new()
        {
            playerInfo = Challenges(player).Describe(),
            boss = [.. rows.Select(row => At(player, row, boss => Describe(player, boss)))],
        };
    }

    [Call("worldBoss.Fight", Feature = E_SYSTEM_TYPE.WorldBoss)]
    private HttpBossResp Fight(Player player, BossHurt request)
    {
        var row = Tables.bossCfg[request.bossId];
        Refusal.If(row.id == 0, "没有这个头目");
        var fights = Challenges(player);
        TakeChallenge(fights);
        player.CountForTasks(E_TASK_TARGET.FightBoss);
        return At(player, row, boss =>
        {
            Refusal.If(!boss.IsActive && World.Clock.Now - boss.LastSeasonEnd > LateReportMs, "头目还没有出现");
            Refusal.If(!boss.IsAlive && World.Clock.Now - boss.FellAt > LateReportMs, "头目已经倒下了，等他复活吧");
            int dealt = Math.Clamp(request.hpDamage, 0, row.hp);
            int lost = boss.Strike(player.Uid, dealt, World.Clock.Now);
            bool isKiller = lost > 0 && !boss.IsAlive;
            // Reward and honour are based on the full damage, even if the boss had less health left.
            var rewards = BossRules.RewardsFor(row, dealt);
            if (isKiller) rewards.AddRange(rewardItem.Plain(row.killer_reward));
            return new HttpBossResp
            {
                bossKiller = isKiller, damage = dealt, rewards = player.Give(rewards),
                playerInfo = fights.Describe(), boss = [Describe(player, boss)],
            };
        });
    }

    [Call("worldBoss.BuyChallengeCount", Feature = E_SYSTEM_TYPE.WorldBoss)]
    private BuyCallBack Buy(Player player, Count request)
    {
        Refusal.If(request.count is < 1 or > MaxBought, "购买次数不对");
        player.Pay(E_ITEM_EASY.gem, BossRules.ChallengePrice * request.count);
        var fights = Challenges(player);
        fights.bought += request.count;
        return new() { challengeCount = fights.Describe().challengeCount, challengePrice = BossRules.ChallengePrice };
    }

    /// <summary>Runs work on the current state of a boss, while no other call can change it.</summary>
    private T At<T>(Player player, BossInfo row, Func<WorldBoss, T> work) =>
        states.GetOrAdd(row.id, id => new(World, $"boss{id}")).Change(player, state =>
        {
            var boss = new WorldBoss(World, row, state);
            boss.CatchUp();
            return work(boss);
        });

    private static HttpBoss Describe(Player player, WorldBoss boss) => new() { bossInfo = boss.Describe(), rankInfo = boss.RankOf(player.Uid) };

    /// <summary>The player's fights, after adding the challenges that have recovered since the last call.</summary>
    private BossFights Challenges(Player player)
    {
        var fights = player.Part<BossFights>();
        while (fights.recoverAt > 0 && fights.recoverAt <= World.Clock.Now)
            fights.recoverAt = ++fights.left < PerDay ? fights.recoverAt + RecoveryMs : 0;
        return fights;
    }

    /// <summary>Bought fights are used last, because they don't recover.</summary>
    private void TakeChallenge(BossFights fights)
    {
        Refusal.If(fights.left + fights.bought <= 0, "没有挑战次数了");
        if (fights.left > 0) fights.left--;
        else fights.bought--;
        if (fights.recoverAt == 0) fights.recoverAt = World.Clock.Now + RecoveryMs;
    }

    private sealed record BossIds(int[]? bossId);
    private sealed record BossHurt(int bossId, int hpDamage);
    private sealed record Count(int count);
}

[Part("bosses")]
public sealed class BossFights
{
    /// <summary>Free challenges; they recover one by one, and all with a new day.</summary>
    public int left;
    [StoredTime] public long recoverAt;
    public int bought;

    public BossPlayerInfo Describe() => new() { challengeCount = left + bought, challengeRecoveryAt = recoverAt };
}
