using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>Redeems gift codes ("CD keys"). The dialog stays open, so that the player can enter several.</summary>
public partial class SetCdkeyUI
{
    public static void Open()
    {
        var dialog = UIMgr.Ins.openDialog<SetCdkeyUI>();
        // A tap on the backdrop only closes a dialog. Here it must also lead back to the settings, like the close button.
        UIMgr.Ins.dialogBgs[dialog].onClick.Set(dialog.DoClose);
    }

    public override void onStart()
    {
        m_cancelBtn.onClick.Add(DoClose);
        m_okBtn.onClick.Add(DoGetCdkey);
        // Enter in the field counts as a tap on the button.
        m_inputText.SubmitBy(m_okBtn);
    }

    public override void onOpened() => PubUtils.openDialog(this, onClose: DoClose);

    public async Task DoGetCdkey()
    {
        string typed = m_inputText.text.Trim();
        if (typed.Length == 0) MessageUI.Ins.AddMessage("礼包码不能为空");
        else if (!int.TryParse(typed, NumberStyles.None, CultureInfo.InvariantCulture, out int code)) MessageUI.Ins.AddMessage("礼包码无效");
        // A gift code is the id of a reward pool. The reply is a text for the player.
        else MessageUI.Ins.AddMessage(await NetworkMgr.inst.addRewardPool(code));
    }

    /// <summary>Returns to the settings.</summary>
    public void DoClose()
    {
        close();
        UIMgr.Ins.openDialog<SetUI>();
    }
}
