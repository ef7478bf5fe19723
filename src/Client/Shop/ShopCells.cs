using Toybox.Client;

namespace Main;

/// <summary>The elements of a shop item's cell.</summary>
public readonly record struct GoodsParts(
    itemCell Item, Controller Status, UiText LockTitle, Controller IsDiscount, UiText Discount, Controller LimitType, UiObject LimitBox,
    UiText Limit, PayButton Button);

/// <summary>The interface of both cells for a shop item: the tall one and the wide one.</summary>
public interface IGoodsCell
{
    int shopType { get; set; }
    ShopGoodsInfo netGoodsInfo { get; set; }
    GoodsParts Parts { get; }
}

/// <summary>What the tall and the wide cell of a shop item do in the same way: show the goods, and sell them.</summary>
public static class ShopCells
{
    /// <summary>The discount field of goods without a discount, in percent of the price.</summary>
    private const int FullPrice = 100;

    /// <summary>
    /// How many units the player can buy before he owns as many of the item as the game allows. Free gifts, and goods that aren't items, have no
    /// limit.
    /// </summary>
    public static long CountBelowItemCap(this ShopGoodsInfo goods)
    {
        bool isFree = goods.Price().price <= 0;
        var content = CfgMgr.inst.goodsInfoCfg[goods.goodsId].item;
        if (isFree || content is not { Type: rewardItem.RewardType.道具1, count: > 0 }) return long.MaxValue;
        long freeSpace = ItemCaps.FreeSpace(CfgMgr.inst, content.id, NetworkMgr.inst.getItemCount(content.id));
        return freeSpace / content.count;
    }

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
            var goods = cell.netGoodsInfo;
            var row = cell.goodInfo;
            var parts = cell.Parts;
            if (row.item != null) parts.Item.init(row.item);
            cell.title = row.name;
            parts.IsDiscount.SelectedPage = goods.discount == FullPrice ? "NO" : "YES";
            // 7折 means 70% of the price.
            parts.Discount.text = $"{goods.discount / 10}折";
            parts.LimitType.selectedIndex = goods.limitType;
            parts.LimitBox.visible = goods.limitCount != 0;
            parts.Limit.text = $"{goods.buyCount}/{goods.limitCount}";

            bool isSoldOut = goods.unlocked && goods.RemainingCount() <= 0;
            bool canBeBought = goods.unlocked && !isSoldOut;
            if (canBeBought) parts.Status.SelectedPage = "None";
            else parts.Status.SelectedPage = isSoldOut ? "Empty" : "Lock";
            parts.Item.m_isEmtpy.SelectedPage = isSoldOut ? "YES" : "NO";
            parts.LockTitle.text = row.unlock == (int)GoodUnlockType.PlayerLevel ? $"等级{row.unlockpre}解锁" : "未解锁";

            var button = parts.Button;
            var price = goods.Price();
            button.ShowPrice(price.coinId, UsefulStuff.ToUnit(price.price));
            button.icon = ShopGoodsNode2.CoinOnButton(price.coinId);
            button.m_payBox.visible = goods.unlocked;
            button.greyed = !canBeBought;
        }

        /// <summary>Asks how many the player wants to buy, or says why he can't buy any.</summary>
        public void DoBuy()
        {
            var goods = cell.netGoodsInfo;
            var price = goods.Price();
            if (!goods.unlocked) MessageUI.Ins.AddMessage(cell.Parts.LockTitle.text);
            // openFromWindow shows where the player can get an item.
            else if (NetworkMgr.inst.getItemCount(price.coinId) < price.price) UIMgr.Ins.openFromWindow(price.coinId);
            else if (goods.RemainingCount() == 0) MessageUI.Ins.AddMessage("已到达购买上限,无法购买。");
            else if (goods.CountBelowItemCap() == 0) MessageUI.Ins.AddMessage(ItemCaps.OverCapMessage(CfgMgr.inst, cell.goodInfo.item!.id));
            else UIMgr.Ins.OpenView<ShopBuyUI>().Init(cell.shopType, goods, onCancel: null);
        }

        /// <summary>Connects the button, and updates the cell after each purchase of its goods.</summary>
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
