using Main;

namespace Toybox.Client;

// Opens the purchase of one shop item from any screen.
public sealed partial class UIMgr
{
    /// <summary>Opens the quantity dialog for a shop item. Returns false, without a dialog, when the player can't buy that many.</summary>
    public async Task<bool> showShopItem(ShopType type, int goodsId, int count)
    {
        if (!await NetworkShop.inst.OnGetShop([type], wait: true)) return false;
        if (NetworkShop.inst.Find(type, goodsId) is not { unlocked: true } goods) return false;
        if (goods.RemainingCount() < count)
        {
            showToast($"今日可购买的{CfgMgr.inst.goodsInfoCfg[goodsId].name}不足");
            return false;
        }
        var price = goods.Price();
        if (NetworkMgr.inst.getItemCount(price.coinId) < (long)price.price * count) return false;
        var dialog = OpenView<ShopBuyUI>();
        dialog.Init((int)type, goods, onCancel: null);
        dialog.Choose(count);
        return true;
    }
}
