using Toybox.Client;

namespace Main;

/// <summary>Shows the contents of a pack in the seven-day shop.</summary>
public sealed class itemWindow2 : itemWindow
{
    /// <summary>One of the shop's packs, by its index in <c>shop.goods</c>.</summary>
    public sealed class Data
    {
        public required TaskShop shop;
        public int index;
    }

    public Data? _data;

    /// <summary>Replaces the member of the base class, because a pack isn't a <see cref="rewardItem"/>.</summary>
    public new TaskShopGoods? curItemInfo => _data?.shop.goods[_data.index];

    public void onOpened(Data data)
    {
        _data = data;
        m_closeBtn.onClick.Add(closeBtnOnClick);
        if (curItemInfo is not { } goods) return;
        setBaseInfo();
        m_withList.SelectedPage = "yes";
        m_listState.SelectedPage = "items";
        m_itemList.Show<heroItemCell, TaskShopSku>(goods.sku,
            static (cell, sku) => cell.init(new rewardItem(sku.itemType, sku.itemTypeId, sku.count, _value: 0)));
    }

    public override void setBaseInfo()
    {
        m_itemCell.init(_data!.shop, _data.index, allowTip: false);
        ShowName(curItemInfo!.name, quality: 0);
        m_kind.title = "礼包";
        m_itemDesc.text = "宝箱详情";
        // The number that the player owns. He only gets the contents, never the pack itself.
        m_itemCount.text = "0";
    }
}
