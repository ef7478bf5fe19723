namespace Toybox.Client;

/// <summary>The player's items, and the requests that use them up.</summary>
public sealed partial class NetworkMgr
{
    public long getItemCount(int _id) => m_httpItemInfo.Find(item => item.id == _id)?.count ?? 0;

    public HttpItemInfo getItemInfo(int _id) => m_httpItemInfoDic.GetValueOrDefault(_id) ?? new() { id = _id };

    /// <summary>Returns the items that were loaded before (isCache), or loads them again.</summary>
    public async Task<List<HttpItemInfo>> getItemList(bool isCache)
    {
        if (isCache) return m_httpItemInfo;
        var items = await Fetch<List<HttpItemInfo>>("wallet.MyItems");
        Log.Info("获取道具列表" + items.Count);
        m_httpItemInfo = items;
        m_httpItemInfoDic = [];
        foreach (var item in items) m_httpItemInfoDic[item.id] = item;
        return items;
    }

    /// <summary>Reloads the counts of some items. If that fails, the calling request still continues.</summary>
    public async Task getItemsSingle(params int[] itemsID)
    {
        try
        {
            foreach (var item in await Fetch<List<HttpItemInfo>>("wallet.getmyitembyids", new httpItemIds { id = itemsID }))
                StoreItem(item.id, item.count);
        }
        catch (ServerError e)
        {
            Log.Warning(e.Message);
        }
    }

    private void StoreItem(int id, long count)
    {
        if (m_httpItemInfoDic.TryGetValue(id, out var known))
        {
            known.count = count;
            return;
        }
        m_httpItemInfoDic[id] = known = new() { id = id, count = count };
        m_httpItemInfo.Add(known);
    }

    /// <summary>Composes heroes from shards. The item defines how many shards one hero needs.</summary>
    /// <param name="count">The number of shards, not of heroes.</param>
    public async Task<List<HttpResultItem>?> mergePuzzle(int id, int count)
    {
        var heroes = await UseItem("item.MergeFragment", new Dictionary<string, int> { [Text(id)] = count });
        if (heroes == null) return null;
        await getItemList(isCache: false);
        Send(E_HttpEvent.REFRESH_ITEMS);
        return heroes;
    }

    /// <summary>Opens gifts whose contents are drawn by the server.</summary>
    public Task<List<HttpResultItem>?> openRandGift(int id, int count) =>
        UseItem("item.OpenRandGift", new Dictionary<string, int> { [Text(id)] = count });

    /// <summary>Opens gifts whose contents the player has chosen. The count of a reward is how often he has chosen it.</summary>
    public Task<List<HttpResultItem>?> OpenCustomGift(int id, int count, List<rewardItem> rewards) => UseItem("item.OpenCustomGift", new
    {
        itemId = Text(id), count,
        rewards = rewards.Select(reward => new { itemType = reward.type, itemTypeId = reward.id, reward.count }).ToArray(),
    });

    /// <summary>Uses up items and shows the rewards. Returns null when the server refused. The new item counts come with a notification.</summary>
    private async Task<List<HttpResultItem>?> UseItem(string rpcID, object request)
    {
        var rewards = await ChangeAndGet<List<HttpResultItem>>(rpcID, request);
        if (rewards == null) return null;
        m_HttpResultItems = rewards;
        Screens.ShowRewards(rewards);
        return rewards;
    }
}
