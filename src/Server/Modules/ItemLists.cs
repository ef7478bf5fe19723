namespace Toybox.Server;

/// <summary>The player's items, and the items of a new account.</summary>
public sealed class ItemLists : Module
{
    private const int FirstLevels = 10;

    public override void NewAccount(Player player)
    {
        // Rows 2 to 8 hold the first balances of the items 1 to 7.
        for (int row = (int)E_GLOBALPAR.初始金币; row <= (int)E_GLOBALPAR.初始帮会积分; row++)
            if (PubUtils.ToInt(Tables.globalParCfg[row].parameter) is > 0 and var count) player.StoreItem(row - 1, count);
        // Enough experience to try out the first hero levels.
        player.StoreItem(E_ITEM_EASY.heroExp, Enumerable.Range(1, FirstLevels).Sum(level => Tables.heroLevelCfg[level].item1));
    }

    [Call("wallet.MyItems")]
    private List<HttpItemInfo> All(Player player) =>
        [.. player.Items.OrderBy(item => item.Key).Select(item => new HttpItemInfo { id = item.Key, count = item.Value })];

    [Call("wallet.getmyitembyids")]
    private List<HttpItemInfo> Some(Player player, httpItemIds request) =>
        [.. request.id.Distinct().Take(200).Select(id => new HttpItemInfo { id = id, count = player.Items.Held(id) })];
}
