using Toybox.Client;

namespace Main;

/// <summary>The dialog of a merchant in the expedition, who sells each item once.</summary>
public partial class ExploreMerchant : IExploreDialog
{
    /// <summary>The item id of the keys, a currency.</summary>
    private const int Keys = 15;

    public ExploreMapInfo mapInfo = new();
    public ExploreMerchantInfo shopInfo = new();

    public override void onStart()
    {
        m_complete.onClick.Add(Leave);
        // The button ignores accidental taps, because the party can't come back to the merchant.
        m_complete.IsCostly = true;
    }

    public void Init(ExploreMapInfo mapInfo)
    {
        this.mapInfo = mapInfo;
        shopInfo = (ExploreMerchantInfo)mapInfo.nodeInfo!;
        var counters = new[] { (m_gold, E_ITEM_EASY.gold), (m_gem, E_ITEM_EASY.gem), (m_keys, Keys) };
        foreach (var (counter, itemId) in counters)
        {
            counter.Init(itemId);
            // openFromWindow shows where the player can get an item.
            counter.m_button.onClick.Set(() => UIMgr.Ins.openFromWindow(itemId));
        }
        ShowGoods();
    }

    public override void onOpened() => PubUtils.OpenMaxDialog(this);

    /// <summary>Closes the dialog. The map's back button also calls this.</summary>
    public override void onClosed() => this.FadeAway();

    private void ShowGoods() => m_goodsList.Show<ExploreMerchantItem, ShopGoodsInfo>(shopInfo.shop.goods, (cell, goods) =>
    {
        cell.m_item.init(ItemOf(goods));
        // The merchant takes one currency for each item.
        var price = goods.price[0];
        cell.m_button.ShowPrice(price.coinId, $"{price.price}");
        cell.m_button.onClick.Set(() => Buy(goods));
        // A tap buys without asking first, so accidental ones are ignored.
        cell.m_button.IsCostly = true;
        string emptyPage = goods.buyCount > 0 ? "YES" : "NO";
        cell.m_IsEmpty.SelectedPage = emptyPage;
        cell.m_item.m_IsEmpty.SelectedPage = emptyPage;
    });

    private async Task Buy(ShopGoodsInfo goods)
    {
        var price = goods.price[0];
        if (NetworkMgr.inst.getItemCount(price.coinId) < price.price)
        {
            UIMgr.Ins.openFromWindow(price.coinId);
            return;
        }
        if (!await NetworkExplore.inst.DobuyGoods(mapInfo.id, goods.goodsId, count: 1)) return;
        goods.buyCount = 1;
        var item = ItemOf(goods);
        NetworkScreens.Ins.ShowRewards([new() { itemType = item.type, itemTypeId = item.id, count = item.count, itemValue = item.value }]);
        // With the first purchase, the party moves to this node and can't choose another one on this floor. So redraw the map.
        ExploreUI.onRefresh?.Invoke();
        if (!IsDisposed) ShowGoods();
    }

    private async Task Leave()
    {
        if (await this.EndNode(() => NetworkExplore.inst.DoSkipShop(mapInfo.id))) onClosed();
    }

    private static rewardItem ItemOf(ShopGoodsInfo goods) => CfgMgr.inst.goodsInfoCfg[goods.goodsId].item!;
}
