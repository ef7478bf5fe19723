using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>
/// The last confirmation before a purchase, a payment or an action: <c>UIMgr.Ins.OpenView&lt;ShopCheckUI&gt;().Init(…)</c>.
/// The caller checks whether the player can pay. It can also show the "don't ask again" box with <c>m_isCheckShow</c>.
/// </summary>
public partial class ShopCheckUI : ICostlyDialog
{
    public int shopType, count;
    public ShopGoodsInfo? netGoodsInfo;
    public GoodsInfo? goodsInfo;
    public Action? onCancel, onConfirm, onBack;

    /// <summary>Called when the player confirms, with whether he wants to be asked next time.</summary>
    public Action<bool>? recordCheck;

    private bool isAnswered;

    /// <summary>
    /// Opens the dialog with the box "今日不再提示" (don't ask again today). The caller
    /// checks <see cref="AsksToday"/> first, and passes <see cref="Record"/>.
    /// </summary>
    public static ShopCheckUI OpenWithBox()
    {
        var question = UIMgr.Ins.OpenView<ShopCheckUI>();
        question.m_isCheckShow.SelectedPage = "YES";
        return question;
    }

    /// <summary>False when the player has ticked the box of this question today.</summary>
    public static bool AsksToday(string key) =>
        !long.TryParse(Preferences.GetString(key, ""), CultureInfo.InvariantCulture, out long waivedAt) || !ServerCalendar.inst.IsToday(waivedAt);

    public static void Record(string key, bool asks) =>
        Preferences.SetString(key, asks ? "" : ServerCalendar.inst.Now.ToString(CultureInfo.InvariantCulture));

    public UiObject CostlyButton => m_define;

    public override void onStart()
    {
        m_define.onClick.Add(DoBuy);
        m_cancel.onClick.Add(OnCancel);
    }

    public override void onOpened() => PubUtils.openDialog(this, null, DoClose);

    /// <summary>Confirms the purchase of shop goods.</summary>
    public void Init(int shopType, ShopGoodsInfo goodsInfo, int count, Action? onCancel)
    {
        (this.shopType, netGoodsInfo, this.count, this.onCancel) = (shopType, goodsInfo, count, onCancel);
        this.goodsInfo = CfgMgr.inst.goodsInfoCfg[goodsInfo.goodsId];
        ShowPayment(goodsInfo.Price().coinId, (long)goodsInfo.Price().price * count, this.goodsInfo.name);
    }

    /// <summary>Confirms a payment, which <paramref name="onConfirm"/> makes after the dialog has closed.</summary>
    public void Init(int payId, string itemName, int payCount, Action onConfirm, string doText = "购买", bool isCheck = true,
        Action<bool>? recordCheck = null)
    {
        SetCallbacks(onConfirm, isCheck, recordCheck);
        m_doText.text = doText;
        ShowPayment(payId, payCount, itemName);
    }

    /// <summary>Asks a question without a price.</summary>
    public void Init(string message, Action onConfirm, bool isCheck = true, Action<bool>? recordCheck = null)
    {
        SetCallbacks(onConfirm, isCheck, recordCheck);
        m_status.SelectedPage = "Message";
        m_message.text = message;
    }

    public async Task DoBuy()
    {
        if (isAnswered) return;
        isAnswered = true;
        recordCheck?.Invoke(!m_isCheck.selected);
        onBack = onConfirm;
        if (netGoodsInfo != null) await NetworkShop.inst.OnBuy(shopType, netGoodsInfo.goodsId, count);
        if (!IsDisposed) DoClose();
    }

    public void OnCancel()
    {
        onCancel?.Invoke();
        DoClose();
    }

    public void DoClose() => PubUtils.closeDialog(this, () =>
    {
        close();
        onBack?.Invoke();
    });

    private void SetCallbacks(Action onConfirm, bool isCheck, Action<bool>? recordCheck)
    {
        (this.onConfirm, this.recordCheck) = (onConfirm, recordCheck);
        m_isCheck.selected = !isCheck;
    }

    private void ShowPayment(int coin, long amount, string what)
    {
        long held = NetworkMgr.inst.getItemCount(coin);
        m_status.SelectedPage = "Pay";
        m_payIcon.Url = m_payIcon1.Url = ItemLook.Of(coin, 0).Icon;
        m_payCount.text = $"{amount}";
        m_itemName.text = what;
        m_allCount.text = $"{held}";
        m_payCount1.text = $"/{amount}";
        m_isEnough.SelectedPage = held >= amount ? "YES" : "NO";
    }
}
