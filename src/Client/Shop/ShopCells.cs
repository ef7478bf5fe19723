using Toybox.Client;

namespace Main;

/// <summary>The elements of a shop item's cell.</summary>
public readonly record struct GoodsParts(
    itemCell Item, Controller Status, UiText LockTitle, Controller IsDiscount, UiText Discount, Controller LimitType, UiObject LimitBox,
    UiText Limit, PayButton Button);

/// <summary>What the tall and the wide cell of a shop item share.</summary>
public interface IGoodsCell
{
    int shopType { get; set; }
    ShopGoodsInfo netGoodsInfo { get; set; }
    GoodsParts Parts { get; }
}

public static class ShopCells
{
    private const int FullPrice = 100;

    /// <summary>How many more units the player can buy before he reaches the item's cap. Gifts have no limit.</summary>
    public static long Fitting(this ShopGoodsInfo goods) =>
        goods.Price().price > 0 && CfgMgr.inst.goodsInfoCfg[goods.goodsId].item is { Type: rewardItem.RewardType.道具1, count: > 0 } item
            ? ItemCaps.FreeSpace(CfgMgr.inst, item.id, NetworkMgr.inst.getItemCount(item.id)) / item.count
            : long.MaxValue;

    extension<T>(T cell) where T : UiLabel, IGoodsCell
    {
        public GoodsInfo goodInfo => CfgMgr.inst.goodsInfoCfg[cell.netGoodsInfo.goodsId];

        public void Init(ShopGoodsInfo shopGoodsInfo)
        {
            cell.netGoodsInfo = shopGoodsInfo;
            cell.Refresh();
        }

        public void Refresh()
        {
            var (goods, row, parts) = (cell.netGoodsInfo, cell.goodInfo, cell.Parts);
            if (row.item != null) parts.Item.init(row.item);
            cell.title = row.name;
            parts.IsDiscount.SelectedPage = goods.discount == FullPrice ? "NO" : "YES";
            parts.Discount.text = $"{goods.discount / 10}折";
            parts.LimitType.selectedIndex = goods.limitType;
            parts.LimitBox.visible = goods.limitCount != 0;
            parts.Limit.text = $"{goods.buyCount}/{goods.limitCount}";

            string status = !goods.unlocked ? "Lock" : goods.RemainingCount() > 0 ? "None" : "Empty";
            parts.Status.SelectedPage = status;
            parts.Item.m_isEmtpy.SelectedPage = status == "Empty" ? "YES" : "NO";
            parts.LockTitle.text = row.unlock == (int)GoodUnlockType.PlayerLevel ? $"等级{row.unlockpre}解锁" : "未解锁";

            var (button, price) = (parts.Button, goods.Price());
            button.ShowPrice(price.coinId, UsefulStuff.ToUnit(price.price));
            button.icon = ShopGoodsNode2.CoinOnButton(price.coinId);
            button.m_payBox.visible = goods.unlocked;
            button.greyed = status != "None";
        }

        public void DoBuy()
        {
            var goods = cell.netGoodsInfo;
            var price = goods.Price();
            if (!goods.unlocked) MessageUI.Ins.AddMessage(cell.Parts.LockTitle.text);
            else if (NetworkMgr.inst.getItemCount(price.coinId) < price.price) UIMgr.Ins.openFromWindow(price.coinId);
            else if (goods.RemainingCount() == 0) MessageUI.Ins.AddMessage("已到达购买上限,无法购买。");
            else if (goods.Fitting() == 0) MessageUI.Ins.AddMessage(ItemCaps.OverCapMessage(CfgMgr.inst, cell.goodInfo.item!.id));
            else UIMgr.Ins.OpenView<ShopBuyUI>().Init(cell.shopType, goods, null);
        }

        internal void BindGoods()
        {
            cell.Parts.Button.onClick.Add(() => cell.DoBuy());
            NetworkShop.inst.onGoodsBuy.On(cell, bought =>
            {
                if (bought == (cell.shopType, cell.netGoodsInfo.goodsId)) cell.Refresh();
            });
        }
    }
}
