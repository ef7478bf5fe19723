namespace Toybox.Client;

/// <summary>Caches the world bosses' data from the server, and the player's attempts.</summary>
public sealed class NetworkBoss : IStartService
{
    /// <summary>The bosses by row id, in the order of the table.</summary>
    public readonly OrderedDictionary<int, HttpBoss> httpBosses = [];

    /// <summary>Called with the id of each boss whose data has been updated.</summary>
    public readonly ActionHandler<int> onRefreshBoss = ActionHandler<int>.Create();

    /// <summary>The player's attempts, and when the next one recovers.</summary>
    public BossPlayerInfo bossPlayerInfo = new();

    /// <summary>The boss that is fought.</summary>
    public BossInfo? curBossInfo;

    public static NetworkBoss inst => GameContext.Current.Get<NetworkBoss>();

    public HttpBossInfo? FirstActive => httpBosses.Values.Select(static boss => boss.bossInfo).FirstOrDefault(static boss => boss.active);

    /// <summary>The attempts that the player has, with the one that has recovered since the server's last reply.</summary>
    public int ChallengeCount => bossPlayerInfo.challengeCount + (IsRecoveryDue ? 1 : 0);

    /// <summary>Whether an attempt has recovered that isn't in the server's last reply.</summary>
    public bool IsRecoveryDue => bossPlayerInfo.challengeRecoveryAt > 0 && bossPlayerInfo.challengeRecoveryAt <= ServerCalendar.inst.Now;

    [RedDot(Dot.Adventure, E_SYSTEM_TYPE.Adventure, E_SYSTEM_TYPE.WorldBoss, ByClock = true)]
    public static bool IsFreeRed() => inst.ChallengeCount > 0;

    public Task Init() => Requests.KeepFresh(() => OnGetBossInfo([.. JsonManager.bossInfos.Select(static row => row.id)]));

    // In log texts, Requests replaces "{0}" by the code of the server's reply.
    public Task<bool> OnGetBossInfo(int[] ids) =>
        Requests.Refresh<HttpBossResp>("worldBoss.Get", new BossId(ids), Store, failure: "worldBoss.Get获取错误,code:{0},message:");

    /// <summary>Reports the damage to <see cref="curBossInfo"/>. Returns null when the server didn't accept it.</summary>
    public async Task<HttpBossResp?> OnFightBoss(float damageValue)
    {
        var reply = await Requests.ChangeAndGet<HttpBossResp>("worldBoss.Fight", new BossHurt(curBossInfo!.id, (int)damageValue),
            failure: "worldBoss.Fight获取错误,code:{0},message:");
        if (reply != null) Store(reply);
        return reply;
    }

    /// <summary>Buys one attempt.</summary>
    public async Task<bool> BuyChallengeCount()
    {
        var bought = await Requests.ChangeAndGet<BuyCallBack>("worldBoss.BuyChallengeCount", new Count(count: 1),
            failure: "worldBoss.BuyChallengeCount获取错误,code:{0},message:");
        if (bought == null) return false;
        // Buying an attempt doesn't change when the next one recovers.
        bossPlayerInfo.challengeCount = bought.challengeCount;
        RedDots.Changed();
        return true;
    }

    private void Store(HttpBossResp reply)
    {
        bossPlayerInfo = reply.playerInfo;
        foreach (var boss in reply.boss)
        {
            httpBosses[boss.bossInfo.id] = boss;
            onRefreshBoss.Invoke(boss.bossInfo.id);
        }
        RedDots.Changed();
    }

    // The member names of these requests are part of the server's protocol.
    private sealed record BossId(int[] bossId);
    private sealed record BossHurt(int bossId, int hpDamage);
    private sealed record Count(int count);
}
