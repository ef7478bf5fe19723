using Toybox.Client;

namespace Main;

/// <summary>Changes the player's name. The first change is free.</summary>
public partial class RenameUI
{
    private static rewardItem Cost => (rewardItem)UsefulStuff.toGlobalCfg((int)E_GLOBALPAR.改名消耗).Parameter!;

    private static bool IsFree => !NetworkMgr.inst.MetaData.profile.named;

    public override void onStart()
    {
        m_cancelBtn.onClick.Add(cancelBtnOnClick);
        m_okBtn.onClick.Add(okBtnOnClick);
        // Enter in the field counts as a tap on the button.
        m_inputText.SubmitBy(m_okBtn);
    }

    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: cancelBtnOnClick);
        m_price.SelectedPage = IsFree ? "free" : "paid";
        m_itemicon.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(Cost.id).icon);
        m_itemcount.text = UsefulStuff.ToUnit(Cost.count);
    }

    public void okBtnOnClick()
    {
        const string Question = "是否确认改名？";
        if (m_inputText.text.Trim().Length == 0) UIMgr.Ins.showToast("名字不能为空");
        else if (IsFree) UIMgr.Ins.openCCWindow(Question, confirmCb: Rename);
        else UIMgr.Ins.openBBWindow(Question, Cost.id, Cost.count, rightCb: Rename);

        void Rename() => renameReq().Forget("renaming");
    }

    public void cancelBtnOnClick() => close();

    public async Task renameReq()
    {
        if (await NetworkMgr.inst.updateDisplayName(m_inputText.text, showSuc: true)) close();
    }
}
