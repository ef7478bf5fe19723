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

    /// <summary>
    /// Called when the player cancels, and when he confirms. <see cref="onBack"/> is called after the dialog has closed; it is only set when the
    /// player has confirmed.
    /// </summary>
    public Action? onCancel, onConfirm, onBack;

    /// <summary>Called when the player confirms, with whether he wants to be asked next time.</summary>
    public Action<bool>? recordCheck;

    /// <summary>Set by the first tap on the button, so that a second one doesn't buy again.</summary>
    private bool isConfirmed;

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

    /// <summary>Whether to ask a question: not when the player has ticked its box today.</summary>
    /// <param name="key">The preference that stores when the box was last ticked. Each account has its own.</param>
    public static bool AsksToday(string key)
    {
        string storedTime = Preferences.GetString(KeyOfAccount(key), "");
        bool wasTicked = long.TryParse(storedTime, CultureInfo.InvariantCulture, out long tickedAt);
        return !wasTicked || !ServerCalendar.inst.IsToday(tickedAt);
    }

    /// <summary>Stores whether to ask this question again today.</summary>
    public static void Record(string key, bool asks) =>
        Preferences.SetString(KeyOfAccount(key), asks ? "" : ServerCalendar.inst.Now.ToString(CultureInfo.InvariantCulture));

    /// <summary>
    /// A family may share one computer, and nobody's answer may spend the diamonds of the next player. The world is part of the key, because the
    /// players' ids begin with the same number in every world.
    /// </summary>
    private static string KeyOfAccount(string key) =>
        $"{key} {GameContext.Current.Get<NetworkSettings>().StorageName} {NetworkMgr.inst.GetUserId()}";

    /// <summary>The button that must not appear under the finger that has opened the dialog.</summary>
    public UiObject CostlyButton => m_define;

    public override void onStart()
    {
        m_define.onClick.Add(DoBuy);
        m_cancel.onClick.Add(OnCancel);
    }

    public override void onOpened() => PubUtils.openDialog(this, onClose: DoClose);

    /// <summary>Confirms the purchase of shop goods.</summary>
    public void Init(int shopType, ShopGoodsInfo goodsInfo, int count, Action? onCancel)
    {
        this.shopType = shopType;
        netGoodsInfo = goodsInfo;
        this.count = count;
        this.onCancel = onCancel;
        this.goodsInfo = CfgMgr.inst.goodsInfoCfg[goodsInfo.goodsId];
        ShowPayment(goodsInfo.Price().coinId, (long)goodsInfo.Price().price * count, this.goodsInfo.name);
    }

    /// <summary>Asks before a payment. This dialog doesn't pay: <paramref name="onConfirm"/> does, after the dialog has closed.</summary>
    /// <param name="payId">The item id of the currency.</param>
    /// <param name="doText">The word on the button.</param>
    /// <param name="isCheck">False if the box "don't ask again" is already ticked.</param>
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
        if (isConfirmed) return;
        isConfirmed = true;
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
        this.onConfirm = onConfirm;
        this.recordCheck = recordCheck;
        m_isCheck.selected = !isCheck;
    }

    private void ShowPayment(int coinId, long price, string itemName)
    {
        long ownedCoins = NetworkMgr.inst.getItemCount(coinId);
        m_status.SelectedPage = "Pay";
        m_payIcon.Url = m_payIcon1.Url = ItemLook.Of(coinId, count: 0).Icon;
        m_payCount.text = $"{price}";
        m_itemName.text = itemName;
        m_allCount.text = $"{ownedCoins}";
        m_payCount1.text = $"/{price}";
        m_isEnough.SelectedPage = ownedCoins >= price ? "YES" : "NO";
    }
}
