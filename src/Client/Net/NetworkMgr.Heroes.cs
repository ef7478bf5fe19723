namespace Toybox.Client;

/// <summary>The player's heroes.</summary>
public sealed partial class NetworkMgr
{
    /// <summary>The number of heroes up to which the player is never told to dismiss some.</summary>
    private const int PlentyOfRoom = 30;

    /// <summary>Returns the heroes that were loaded before (isCache), or loads them again. Each loading creates new records.</summary>
    public async Task<List<HttpRoleInfo>?> getRoleList(bool isCache)
    {
        if (isCache) return m_httpRoleInfo;
        var heroes = await Fetch<List<HttpRoleInfo>>("user.MyHeros");
        m_httpRoleInfo = heroes;
        m_httpRoleInfoDic = heroes.ToDictionary(hero => hero.id);
        Log.Info("获取角色列表" + heroes.Count);
        return heroes;
    }

    /// <summary>
    /// Reloads one hero in place: everything that uses the cached record sees the new values. Returns the received record, not the cached one.
    /// </summary>
    public async Task<HttpRoleInfo> getRoleSingle(string uid)
    {
        var hero = await Fetch<HttpRoleInfo>("hero.getherobyid", new { id = uid });
        Update(m_httpRoleInfoDic![hero.id], hero);
        return hero;
    }

    /// <summary>Starts to read all heroes and the resonance again, and doesn't wait for them.</summary>
    public void refreshRoleList() => IgnoreLostConnection(async () =>
    {
        await ReadHeroesAndResonance();
        Send(E_HttpEvent.REFRESH_ALL_ROLE);
    }).Forget();

    /// <summary>Reads all heroes, and the level that those in resonance get from the strongest.</summary>
    private Task ReadHeroesAndResonance() => GameTask.WhenAll(getRoleList(isCache: false), getSyncInfo());

    public HttpRoleInfo? getRoleInfo(string uid) => m_httpRoleInfoDic?.GetValueOrDefault(uid);

    /// <summary>The best heroes of any player, with their gear. ChangeAndGet also suits such a list: it shows the player why it failed.</summary>
    public Task<List<HttpRoleInfo>?> getUserTopHeros(string uid) => ChangeAndGet<List<HttpRoleInfo>>("hero.PlayerTop5Hero", new { uid });

    // How many heroes the player can have. The texts "失败" and "成功" are for the log.

    public Task<bool> getHeroLimit() =>
        Load<HttpHeroLimit>("user.MaxHeroCount", "查询英雄上限失败:", "查询英雄上限成功", limit => m_httpHeroLimit = limit,
            E_HttpEvent.REFRESH_HERO_LIMIT);

    public Task<bool> addHeroLimit() => Change("user.IncrMaxHeroCount", new { }, "拓展英雄上限失败:", "拓展英雄上限成功", reply =>
    {
        m_httpHeroLimit = Read<HttpHeroLimit>(reply.data!.Value);
        Screens.ShowToast("购买成功");
        TrakMgr.inst.traceEvent("addherolimit");
        Send(E_HttpEvent.REFRESH_HERO_LIMIT);
        return Task.CompletedTask;
    });

    /// <summary>The number of heroes below the epic quality (史诗) that aren't needed; 0 while there is plenty of room.</summary>
    public int checkLowBCount()
    {
        if (m_httpRoleInfo is not { Count: > PlentyOfRoom } heroes) return 0;
        return HeroBadges.Surplus(heroes).Count(static hero => hero.cfg.Quality < RoleQuality.史诗);
    }

    /// <summary>Shows a message for each stat that has increased.</summary>
    /// <param name="onlyBase">Whether only attack, health, defence and speed count.</param>
    public void calculatePropChange(RoleInfo? before, RoleInfo? after, bool onlyBase)
    {
        if (before == null || after == null) return;
        // The first members of the enum are the base stats.
        var last = onlyBase ? E_PropID.BaseSpd : E_PropID.CrackPcDef;
        for (var stat = E_PropID.BaseAtk; stat <= last; stat++)
        {
            double gain = after.getProp(stat) - before.getProp(stat);
            if (gain > 0) Screens.ShowToast(stat, (int)gain);
        }
    }

    /// <summary>A copy of a hero's current stats, to compare them after a change.</summary>
    private RoleInfo? Snapshot(string uid) => getRoleInfo(uid) is { } hero ? new RoleInfo(hero.clone()) : null;
}
