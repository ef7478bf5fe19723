namespace Toybox.Server;

/// <summary>The player's items, and the items of a new account.</summary>
public sealed class ItemLists : Module
{
    private const int FreeHeroLevels = 10, MaxItemsRequested = 200;

    public override void NewAccount(Player player)
    {
        // Seven rows of the table "globalPar" hold how many of the items 1 to 7 a new player has, from gold to club points.
        const int FirstRow = (int)E_GLOBALPAR.初始金币, LastRow = (int)E_GLOBALPAR.初始帮会积分;
        for (int row = FirstRow; row <= LastRow; row++)
        {
            int item = row - FirstRow + E_ITEM_EASY.gold;
            int count = PubUtils.ToInt(Tables.globalParCfg[row].parameter);
            if (count > 0) player.AddItem(item, count);
        }
        // Enough hero experience for the first levels of one hero. "item1" is what a level costs.
        player.AddItem(E_ITEM_EASY.heroExp, Enumerable.Range(1, FreeHeroLevels).Sum(level => Tables.heroLevelCfg[level].item1));
    }

    [Call("wallet.MyItems")]
    private List<HttpItemInfo> All(Player player) =>
        [.. player.Items.OrderBy(item => item.Key).Select(item => new HttpItemInfo { id = item.Key, count = item.Value })];

    [Call("wallet.getmyitembyids")]
    private List<HttpItemInfo> ByIds(Player player, httpItemIds request) =>
        [.. request.id.Distinct().Take(MaxItemsRequested).Select(id => new HttpItemInfo { id = id, count = player.Items.Held(id) })];
}
