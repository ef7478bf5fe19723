using System.Collections.Concurrent;

namespace Toybox.Server;

/// <summary>The bosses that all players fight together.</summary>
public sealed class Bosses : Module
{
    /// <summary>After this long, a player has recovered one free challenge.</summary>
    public const long RecoveryMs = 4 * 3_600_000;

    /// <summary>A fight may have begun in time, so it is still accepted for this long after the boss has died or its season has ended.</summary>
    public const long LateReportMs = 15 * 60_000;

    /// <summary>How many challenges can be bought in one call.</summary>
    private const int MaxBoughtAtOnce = 10;

    /// <summary>The state of each boss, by the id of its table row.</summary>
    private readonly ConcurrentDictionary<int, Shared<BossState>> states = new();

    /// <summary>The free challenges are the same for all bosses, so only the first row's number counts.</summary>
    private int MaxFreeChallenges => Tables.bossCfg[1].times;

    public override void NewDay(Player player)
    {
        var fights = player.Part<BossFights>();
        (fights.left, fights.recoverAt, fights.kills) = (MaxFreeChallenges, 0, 0);
    }

    [Call("worldBoss.Get")]
    private HttpBossResp Get(Player player, BossesRequest request)
    {
        var rows = Tables.bossCfg.cfgData.Where(row => request.bossId?.Contains(row.id) == true);
        return new()
        {
            playerInfo = RecoverChallenges(player).Describe(),
            boss = [.. rows.Select(row => ChangeBoss(player, row, boss => Describe(player, boss)))],
        };
    }

    [Call("worldBoss.Fight", Feature = E_SYSTEM_TYPE.WorldBoss)]
    private HttpBossResp Fight(Player player, FightReport request)
    {
        var row = Tables.bossCfg[request.bossId];
        Refusal.If(row.id == 0, "没有这个头目");
        var fights = RecoverChallenges(player);
        // A refusal further down undoes this.
        UseChallenge(fights);
        player.CountForTasks(E_TASK_TARGET.FightBoss);
        return ChangeBoss(player, row, boss =>
        {
            Refusal.If(!boss.IsActive && World.Clock.Now - boss.LastSeasonEnd > LateReportMs, "头目还没有出现");
            Refusal.If(!boss.IsAlive && World.Clock.Now - boss.FellAt > LateReportMs, "头目已经倒下了，等他复活吧");
            int damage = Math.Clamp(request.hpDamage, 0, row.hp);
            int lostHealth = boss.TakeDamage(player.Uid, damage, World.Clock.Now);
            bool isKiller = lostHealth > 0 && !boss.IsAlive;
            // Reward and honour are based on the full damage, even if the boss had less health left.
            var rewards = BossRules.RewardsFor(row, damage);
            // It is worth far more than a bought challenge, so it is limited for players who buy many.
            if (isKiller && fights.kills++ < MaxFreeChallenges) rewards.AddRange(rewardItem.Plain(row.killer_reward));
            return new HttpBossResp
            {
                bossKiller = isKiller, damage = damage, rewards = player.Give(rewards),
                playerInfo = fights.Describe(), boss = [Describe(player, boss)],
            };
        });
    }

    [Call("worldBoss.BuyChallengeCount", Feature = E_SYSTEM_TYPE.WorldBoss)]
    private BuyCallBack Buy(Player player, PurchaseRequest request)
    {
        Refusal.If(request.count is < 1 or > MaxBoughtAtOnce, "购买次数不对");
        player.Pay(E_ITEM_EASY.gem, BossRules.ChallengePrice * request.count);
        var fights = RecoverChallenges(player);
        fights.bought += request.count;
        return new() { challengeCount = fights.Describe().challengeCount, challengePrice = BossRules.ChallengePrice };
    }

    /// <summary>
    /// Runs work on the current state of a boss, while no other call can change it. Even a player who only looks changes it, because the
    /// inhabitants' attacks since the last call are carried out first.
    /// </summary>
    private T ChangeBoss<T>(Player player, BossInfo row, Func<WorldBoss, T> work) =>
        states.GetOrAdd(row.id, id => new(World, $"boss{id}")).Change(player, state =>
        {
            var boss = new WorldBoss(World, row, state);
            boss.CatchUp();
            return work(boss);
        });

    private static HttpBoss Describe(Player player, WorldBoss boss) => new() { bossInfo = boss.Describe(), rankInfo = boss.RankOf(player.Uid) };

    /// <summary>Adds the challenges that have recovered since the last call. Returns the player's fights.</summary>
    private BossFights RecoverChallenges(Player player)
    {
        var fights = player.Part<BossFights>();
        while (fights.recoverAt > 0 && fights.recoverAt <= World.Clock.Now)
        {
            fights.left++;
            bool isFull = fights.left >= MaxFreeChallenges;
            fights.recoverAt = isFull ? 0 : fights.recoverAt + RecoveryMs;
        }
        return fights;
    }

    /// <summary>Uses up one challenge. Bought ones are used last, because they don't recover.</summary>
    private void UseChallenge(BossFights fights)
    {
        Refusal.If(fights.left + fights.bought <= 0, "没有挑战次数了");
        if (fights.left > 0) fights.left--;
        else fights.bought--;
        if (fights.recoverAt == 0) fights.recoverAt = World.Clock.Now + RecoveryMs;
    }

    private sealed record BossesRequest(int[]? bossId);
    private sealed record FightReport(int bossId, int hpDamage);
    private sealed record PurchaseRequest(int count);
}

/// <summary>How often a player can still fight a boss.</summary>
[Part("bosses")]
public sealed class BossFights
{
    /// <summary>Free challenges; they recover one by one, and all with a new day.</summary>
    public int left;

    /// <summary>When the next free challenge recovers, in milliseconds since 1970; 0 when the player has all of them.</summary>
    [StoredTime] public long recoverAt;

    /// <summary>Challenges that were bought and not used yet.</summary>
    public int bought;

    /// <summary>How many bosses the player has killed today.</summary>
    public int kills;

    public BossPlayerInfo Describe() => new() { challengeCount = left + bought, challengeRecoveryAt = recoverAt };
}
