using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>
/// The last question before a purchase, a payment or a deed: <c>UIMgr.Ins.OpenView&lt;ShopCheckUI&gt;().Init(…)</c>. Whether the
/// player can pay is the opener's to check; he also shows the "don't ask again" box, by <c>m_isCheckShow</c>.
/// </summary>
public partial class ShopCheckUI : ICostlyDialog
{
    public int shopType, count;
    public ShopGoodsInfo? netGoodsInfo;
    public GoodsInfo? goodsInfo;
    public Action? onCancel, onConfirm, onBack;

    /// <summary>Hears whether the player wants to be asked the next time, when he confirms.</summary>
    public Action<bool>? recordCheck;

    private bool isAnswered;

    /// <summary>Opens it with the box "今日不再提示". The opener asks <see cref="AsksToday"/> first, and hands over <see cref="Record"/>.</summary>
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

    /// <summary>Buys goods of a shop.</summary>
    public void Init(int shopType, ShopGoodsInfo goodsInfo, int count, Action? onCancel)
    {
        (this.shopType, netGoodsInfo, this.count, this.onCancel) = (shopType, goodsInfo, count, onCancel);
        this.goodsInfo = CfgMgr.inst.goodsInfoCfg[goodsInfo.goodsId];
        ShowPayment(goodsInfo.Price().coinId, (long)goodsInfo.Price().price * count, this.goodsInfo.name);
    }

    /// <summary>Asks for a payment that <paramref name="onConfirm"/> makes, once the dialog is gone.</summary>
    public void Init(int payId, string itemName, int payCount, Action onConfirm, string doText = "购买", bool isCheck = true,
        Action<bool>? recordCheck = null)
    {
        Expect(onConfirm, isCheck, recordCheck);
        m_doText.text = doText;
        ShowPayment(payId, payCount, itemName);
    }

    /// <summary>Asks a question that costs nothing.</summary>
    public void Init(string message, Action onConfirm, bool isCheck = true, Action<bool>? recordCheck = null)
    {
        Expect(onConfirm, isCheck, recordCheck);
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

    private void Expect(Action onConfirm, bool isCheck, Action<bool>? recordCheck)
    {
        (this.onConfirm, this.recordCheck) = (onConfirm, recordCheck);
        m_isCheck.selected = !isCheck;
    }

    private void ShowPayment(int coin, long amount, string what)
    {
        long held = NetworkMgr.inst.getItemCount(coin);
        m_status.SelectedPage = "Pay";
        m_payIcon.Url = m_payIcon1.Url = Thing.Of(coin, 0).Icon;
        m_payCount.text = $"{amount}";
        m_itemName.text = what;
        m_allCount.text = $"{held}";
        m_payCount1.text = $"/{amount}";
        m_isEnough.SelectedPage = held >= amount ? "YES" : "NO";
    }
}
