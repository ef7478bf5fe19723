using Toybox.Client;

namespace Shop;

/// <summary>The VIP privileges (VIP特权): shows what the next VIP level would bring. Nothing is sold.</summary>
public partial class VIPTeQuan
{
    public override void onStart()
    {
        m_closeBtn.onClick.Add(this.HideParentWin);
        m_okBtn.onClick.Add(this.HideParentWin);
        SetUserInfo(NetworkMgr.inst.m_userInfo?.user ?? new());
    }

    public void SetUserInfo(HttpUser userInfo)
    {
        int level = userInfo.MetaData?.vipLv ?? 0;
        m_vipLvl0.title = $"{level}";
        m_vipLvl1.title = m_vipLvl.text = $"{level + 1}";
    }
}
