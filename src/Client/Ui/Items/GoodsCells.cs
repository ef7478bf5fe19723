using Toybox.Client;

namespace Main;

/// <summary>A pack of the seven-day shop in an item cell.</summary>
public static class GoodsCells
{
    extension(IItemCell cell)
    {
        public void init(TaskShop shop, int idx, bool allowTip)
        {
            var goods = shop.goods[idx];
            var row = CfgMgr.inst.goodsInfoCfg.getItem(goods.goodsId);
            if (string.IsNullOrEmpty(row.icon)) Log.Warning("商品没有icon");
            cell.init(new ItemLook
            {
                Id = goods.goodsId, Count = goods.buyCount, Name = row.name, Text = row.des,
                Icon = UsefulStuff.toKitUrl(row.icon)
            });
            // The discount is the price in percent; 折 counts in tenths.
            cell.Parts.Count.text = $"{goods.discount / 10}折";
            void OpenTip() => UIMgr.Ins.openDialog<itemWindow, itemWindow2>(view => view.onOpened(new itemWindow2.Data { shop = shop, index = idx }));
            // Set also removes the handler of the pack that the reused cell showed before.
            ((UiObject)cell).onClick.Set(allowTip ? OpenTip : (Action?)null);
        }
    }
}
