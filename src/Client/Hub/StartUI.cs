using Toybox.Client;

namespace Main;

/// <summary>The hub, to which the player always comes back.</summary>
public partial class StartUI
{
    public override void onOpened(object? customData)
    {
        base.onOpened(customData);
        needCache = true;
        EventMgr.Ins.On(E_HttpEvent.REFRESH_USERINFO, this, ShowPlayer);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_NAME, this, ShowPlayer);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_RES, this, ShowMoney);
        ShowPlayer();
        ShowMoney();
    }

    private void ShowPlayer()
    {
        var player = NetworkMgr.inst;
        m_userName.text = player.NickName;
        m_headIcon.url = UsefulStuff.toKitUrl(CfgMgr.inst.playerHeadCfg.getItem(PubUtils.ToInt(player.Avater)).url);
        m_userLvText.text = UsefulStuff.ToUnit(player.UserLv);
        m_ceText.text = UsefulStuff.ToUnit(player.UserCE);
    }

    private void ShowMoney()
    {
        m_goldText.text = UsefulStuff.ToUnit(NetworkMgr.inst.getItemCount(1));
        m_gemText.text = UsefulStuff.ToUnit(NetworkMgr.inst.getItemCount(2));
    }
}
