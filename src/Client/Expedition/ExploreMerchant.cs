using Toybox.Client;

namespace Main;

/// <summary>A merchant who sells each item once.</summary>
public partial class ExploreMerchant : IExploreDialog
{
    private const int Keys = 15;

    public ExploreMapInfo mapInfo = new();
    public ExploreMerchantInfo shopInfo = new();

    public override void onStart()
    {
        m_complete.onClick.Add(Leave);
        m_complete.IsCostly = true;
    }

    public void Init(ExploreMapInfo mapInfo)
    {
        this.mapInfo = mapInfo;
        shopInfo = (ExploreMerchantInfo)mapInfo.nodeInfo!;
        foreach (var (counter, item) in new[] { (m_gold, E_ITEM_EASY.gold), (m_gem, E_ITEM_EASY.gem), (m_keys, Keys) })
        {
            counter.Init(item);
            counter.m_button.onClick.Set(() => UIMgr.Ins.openFromWindow(item));
        }
        ShowGoods();
    }

    public override void onOpened() => PubUtils.OpenMaxDialog(this);
    public override void onClosed() => this.FadeAway();

    private void ShowGoods() => m_goodsList.Show<ExploreMerchantItem, ShopGoodsInfo>(shopInfo.shop.goods, (cell, goods) =>
    {
        cell.m_item.init(ItemOf(goods));
        cell.m_button.ShowPrice(goods.price[0].coinId, $"{goods.price[0].price}");
        cell.m_button.onClick.Set(() => Buy(goods));
        cell.m_button.IsCostly = true;
        cell.m_IsEmpty.SelectedPage = cell.m_item.m_IsEmpty.SelectedPage = goods.buyCount > 0 ? "YES" : "NO";
    });

    private async Task Buy(ShopGoodsInfo goods)
    {
        var price = goods.price[0];
        if (NetworkMgr.inst.getItemCount(price.coinId) < price.price)
        {
            UIMgr.Ins.openFromWindow(price.coinId);
            return;
        }
        if (!await NetworkExplore.inst.DobuyGoods(mapInfo.id, goods.goodsId, 1)) return;
        goods.buyCount = 1;
        var bought = ItemOf(goods);
        NetworkScreens.Ins.ShowRewards([new() { itemType = bought.type, itemTypeId = bought.id, count = bought.count, itemValue = bought.value }]);
        // The first purchase fixes the party's way on this floor, so redraw the map.
        ExploreUI.onRefresh?.Invoke();
        if (!IsDisposed) ShowGoods();
    }

    private async Task Leave()
    {
        if (await this.EndNode(() => NetworkExplore.inst.DoSkipShop(mapInfo.id))) onClosed();
    }

    private static rewardItem ItemOf(ShopGoodsInfo goods) => CfgMgr.inst.goodsInfoCfg[goods.goodsId].item!;
}
