using Toybox.Client;

namespace Main;

/// <summary>Asks how many units of a shop item the player wants to buy. <see cref="ShopCheckUI"/> then asks for the last confirmation.</summary>
public partial class ShopBuyUI
{
    public int shopType;

    /// <summary>The goods as the server has sent them, and their row in the table.</summary>
    public ShopGoodsInfo netGoodsInfo = new();
    public GoodsInfo goodsInfo = new();

    /// <summary>Called when the player cancels, here or at the last confirmation.</summary>
    public Action? onCancel;

    private int Count => (int)m_slider.value;

    public override void onStart()
    {
        m_add.onClick.Add(OnAddValue);
        m_reduce.onClick.Add(OnReduceValue);
        m_define.onClick.Add(CheckToBuy);
        m_cancel.onClick.Add(OnCancel);
        m_slider.ValueDragged.Add(OnValueChange);
    }

    public override void onOpened() => PubUtils.openDialog(this, onClose: DoClose);

    public void Init(int shopType, ShopGoodsInfo goodsInfo, Action? onCancel)
    {
        this.shopType = shopType;
        netGoodsInfo = goodsInfo;
        this.onCancel = onCancel;
        var row = CfgMgr.inst.goodsInfoCfg[goodsInfo.goodsId];
        this.goodsInfo = row;
        if (row.item != null) m_item.init(row.item);
        m_goodsName.text = row.name;
        m_goodsDescribe.text = row.des;
        m_limitType.selectedIndex = goodsInfo.limitType;
        m_limitBox.visible = goodsInfo.limitCount != 0;
        m_limitCount.text = $"{goodsInfo.buyCount}/{goodsInfo.limitCount}";

        var price = goodsInfo.Price();
        m_payIcon.Url = m_payIcon2.Url = ItemLook.Of(price.coinId, count: 0).Icon;
        m_payCount.text = $"{price.price}";
        long affordableCount = price.price == 0 ? long.MaxValue : NetworkMgr.inst.getItemCount(price.coinId) / price.price;
        long allowedCount = Math.Min(goodsInfo.RemainingCount(), goodsInfo.CountBelowItemCap());
        m_slider.max = Math.Min(affordableCount, allowedCount);
        // If both ends were equal, the slider's knob couldn't move.
        m_slider.min = m_slider.max == 1 ? 0 : 1;
        m_slider.value = 1;
        OnValueChange();
    }

    /// <summary>Sets the count, or the highest possible one if that is lower.</summary>
    public void Choose(int count)
    {
        m_slider.value = Math.Clamp(count, 0, m_slider.max);
        OnValueChange();
    }

    public void OnAddValue() => Choose(Count + 1);
    public void OnReduceValue() => Choose(Count - 1);

    public void OnValueChange()
    {
        m_slider.m_customTitle.text = $"购买数量 {Count}";
        m_allCount.text = $"{(long)netGoodsInfo.Price().price * Count}";
    }

    public void CheckToBuy()
    {
        if (Count <= 0)
        {
            MessageUI.Ins.AddMessage("购买数量不能为0,请添加购买数量。");
            return;
        }
        UIMgr.Ins.OpenView<ShopCheckUI>().Init(shopType, netGoodsInfo, Count, onCancel);
        DoClose();
    }

    public void OnCancel()
    {
        onCancel?.Invoke();
        DoClose();
    }

    public void DoClose() => PubUtils.closeDialog(this, close);
}
