namespace Toybox.Client;

public sealed partial class NetworkMgr
{
    /// <summary>The roster; from the server it comes with new records.</summary>
    public async Task<List<HttpRoleInfo>?> getRoleList(bool isCache)
    {
        if (isCache) return m_httpRoleInfo;
        var heroes = await Fetch<List<HttpRoleInfo>>("user.MyHeros");
        m_httpRoleInfo = heroes;
        m_httpRoleInfoDic = heroes.ToDictionary(hero => hero.id);
        Log.Info("获取角色列表" + heroes.Count);
        return heroes;
    }

    /// <summary>Brings one hero up to date; whoever holds his record sees the new values.</summary>
    public async Task<HttpRoleInfo> getRoleSingle(string uid)
    {
        var hero = await Fetch<HttpRoleInfo>("hero.getherobyid", new { id = uid });
        m_httpRoleInfoDic![hero.id].clone(hero);
        return hero;
    }

    public Task<bool> heroLvUp(string uid, int level) => Change("hero.LevelUp", new { id = uid, level }, "升级失败:", "升级成功", async _ =>
    {
        await getRoleSingle(uid);
        await getItemsSingle(1, 201, 202);
        await getSyncInfo();
        Send(E_HttpEvent.REFRESH_RES);
        Send(E_HttpEvent.REFRESH_ROLE_SINGLE, uid);
    });

    public async void refreshRoleList()
    {
        await getRoleList(false);
        Send(E_HttpEvent.REFRESH_ALL_ROLE);
    }

    public HttpRoleInfo? getRoleInfo(string uid) => m_httpRoleInfoDic?.GetValueOrDefault(uid);

    /// <summary>The best heroes of any player, with what they wear.</summary>
    public Task<List<HttpRoleInfo>?> getUserTopHeros(string uid) => TryFetch<List<HttpRoleInfo>>("hero.PlayerTop5Hero", new { uid });

    public async Task<bool> getHeroLimit()
    {
        return await Change("user.MaxHeroCount", new { }, "查询英雄上限失败:", "查询英雄上限成功", reply =>
        {
            m_httpHeroLimit = Read<HttpHeroLimit>(reply.data!.Value);
            Send(E_HttpEvent.REFRESH_HERO_LIMIT);
            return Task.CompletedTask;
        });
    }
}
