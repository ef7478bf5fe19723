using Toybox.Client;

namespace Main;

/// <summary>A question about a price. If the player can't pay, the right button shows where to get the item.</summary>
public partial class bbWindow : ICostlyDialog
{
    public Action? m_leftCb, m_rightCb;
    public int itemId;
    public long needCount;

    private DialogAnswers? answers;

    /// <summary>If this button would appear under the finger that has opened the window, the window moves aside.</summary>
    public UiObject CostlyButton => m_confirmBtn;

    public override void onOpened() =>
        (answers ??= new(this)).Opened((m_cancelBtn, leftBtnOnClick), (m_confirmBtn, rightBtnOnClick), (m_closeButton, close));

    public void init(string msg, int id, long count, string leftBtn, string rightBtn, Action? leftCb, Action? rightCb)
    {
        m_msg.text = msg;
        (m_cancelBtn.title, m_confirmBtn.title) = (leftBtn, rightBtn);
        (m_leftCb, m_rightCb, itemId, needCount) = (leftCb, rightCb, id, count);
        m_itemicon.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(id).icon);
        m_itemcount.text = UsefulStuff.ToUnit(count);
    }

    public void leftBtnOnClick() => answers!.Give(m_leftCb);

    public void rightBtnOnClick()
    {
        bool canPay = NetworkMgr.inst.getItemCount(itemId) >= needCount;
        answers!.Give(canPay ? m_rightCb : () => UIMgr.Ins.openFromWindow(itemId));
    }
}

/// <summary>
/// A question with two buttons named by the caller. Use it only if no answer spends or destroys anything right away, because it has no
/// <see cref="ICostlyDialog.CostlyButton"/>.
/// </summary>
public partial class ttWindow
{
    public Action? m_leftCb, m_rightCb;

    private DialogAnswers? answers;

    public override void onOpened() =>
        (answers ??= new(this)).Opened((m_cancelBtn, leftBtnOnClick), (m_confirmBtn, rightBtnOnClick), (m_closeButton, close));

    public void init(string msg, string leftBtn, string rightBtn, Action? leftCb, Action? rightCb)
    {
        m_msg.text = msg;
        (m_cancelBtn.title, m_confirmBtn.title) = (leftBtn, rightBtn);
        (m_leftCb, m_rightCb) = (leftCb, rightCb);
    }

    public void leftBtnOnClick() => answers!.Give(m_leftCb);
    public void rightBtnOnClick() => answers!.Give(m_rightCb);
}

/// <summary>A question whose buttons say "cancel" and "confirm", unless the caller names them. Confirming may cost something.</summary>
public partial class ccWindow : ICostlyDialog
{
    public Action? m_leftCb, m_rightCb;

    private DialogAnswers? answers;

    /// <summary>If this button would appear under the finger that has opened the window, the window moves aside.</summary>
    public UiObject CostlyButton => m_confirmBtn;

    public override void onOpened() =>
        (answers ??= new(this)).Opened((m_cancelBtn, leftBtnOnClick), (m_confirmBtn, rightBtnOnClick), (m_closeButton, close));

    public void init(string msg, Action? leftCb, Action? rightCb, string leftBtn = "取消", string rightBtn = "确定")
    {
        m_msg.text = msg;
        (m_cancelBtn.title, m_confirmBtn.title) = (leftBtn, rightBtn);
        (m_leftCb, m_rightCb) = (leftCb, rightCb);
    }

    public void leftBtnOnClick() => answers!.Give(m_leftCb);
    public void rightBtnOnClick() => answers!.Give(m_rightCb);
}
