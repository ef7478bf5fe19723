namespace Toybox.Client;

public sealed partial class NetworkMgr
{
    /// <summary>The player's heroes. A list from the server consists of new records.</summary>
    public async Task<List<HttpRoleInfo>?> getRoleList(bool isCache)
    {
        if (isCache) return m_httpRoleInfo;
        var heroes = await Fetch<List<HttpRoleInfo>>("user.MyHeros");
        m_httpRoleInfo = heroes;
        m_httpRoleInfoDic = heroes.ToDictionary(hero => hero.id);
        Log.Info("获取角色列表" + heroes.Count);
        return heroes;
    }

    /// <summary>Reloads one hero in place: everything that uses the record sees the new values.</summary>
    public async Task<HttpRoleInfo> getRoleSingle(string uid)
    {
        var hero = await Fetch<HttpRoleInfo>("hero.getherobyid", new { id = uid });
        Update(m_httpRoleInfoDic![hero.id], hero);
        return hero;
    }

    public void refreshRoleList() => IgnoreLostConnection(async () =>
    {
        await ReadRoster();
        Send(E_HttpEvent.REFRESH_ALL_ROLE);
    }).Forget();

    /// <summary>Reads all heroes, and the level that those in resonance get from the strongest.</summary>
    private Task ReadRoster() => GameTask.WhenAll(getRoleList(false), getSyncInfo());

    public HttpRoleInfo? getRoleInfo(string uid) => m_httpRoleInfoDic?.GetValueOrDefault(uid);

    /// <summary>The best heroes of any player, with their gear.</summary>
    public Task<List<HttpRoleInfo>?> getUserTopHeros(string uid) => ChangeAndGet<List<HttpRoleInfo>>("hero.PlayerTop5Hero", new { uid });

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

    /// <summary>The number of common heroes that aren't needed; 0 while there is plenty of room.</summary>
    public int checkLowBCount() => m_httpRoleInfo is { Count: > 30 } heroes
        ? HeroBadges.Surplus(heroes).Count(static hero => hero.cfg.Quality < RoleQuality.史诗)
        : 0;

    /// <summary>Shows a message for each stat that has increased.</summary>
    public void calculatePropChange(RoleInfo? before, RoleInfo? after, bool onlyBase)
    {
        if (before == null || after == null) return;
        for (int id = 1; id <= (onlyBase ? 4 : 27); id++)
        {
            double gain = after.getProp((E_PropID)id) - before.getProp((E_PropID)id);
            if (gain > 0) Screens.ShowToast((E_PropID)id, (int)gain);
        }
    }

    private RoleInfo? Snapshot(string uid) => getRoleInfo(uid) is { } hero ? new RoleInfo(hero.clone()) : null;
}
