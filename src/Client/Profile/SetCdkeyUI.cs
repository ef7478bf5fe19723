using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>Redeems gift codes, one after the other.</summary>
public partial class SetCdkeyUI
{
    public static void Open()
    {
        var dialog = UIMgr.Ins.openDialog<SetCdkeyUI>();
        // A tap beside it leads back to the settings too.
        UIMgr.Ins.dialogBgs[dialog].onClick.Set(dialog.DoClose);
    }

    public override void onStart()
    {
        m_cancelBtn.onClick.Add(DoClose);
        m_okBtn.onClick.Add(DoGetCdkey);
        m_inputText.SubmitBy(m_okBtn);
    }

    public override void onOpened() => PubUtils.openDialog(this, onClose: DoClose);

    public async Task DoGetCdkey()
    {
        string typed = m_inputText.text.Trim();
        if (typed.Length == 0) MessageUI.Ins.AddMessage("礼包码不能为空");
        else if (!int.TryParse(typed, NumberStyles.None, CultureInfo.InvariantCulture, out int code)) MessageUI.Ins.AddMessage("礼包码无效");
        else MessageUI.Ins.AddMessage(await NetworkMgr.inst.addRewardPool(code));
    }

    public void DoClose()
    {
        close();
        UIMgr.Ins.openDialog<SetUI>();
    }
}
