using Toybox.Client;

namespace Shop;

/// <summary>
/// A page in the browser of the tables: buttons that open the windows of the activities without the hub. The two buttons for shops do nothing,
/// because the game sells nothing for money.
/// </summary>
public partial class ShopTest
{
    public override void onStart()
    {
        m_btn活动.onClick.Add(btn活动Click);
        m_btn七日签到.onClick.Add(btn七日签到Click);
        m_btn超值月卡.onClick.Add(btn月卡Click);
        m_btnVIP.onClick.Add(btnVIPClick);
    }

    // These two aren't opened as popups, because a popup would cover the screens that they open.
    public static void btn活动Click() => ZhuJieMian_HuoDong.Open(E_SYSTEM_TYPE.Event);
    public static void btn七日签到Click() => QiRiFuLi.Open();

    public static void btn月卡Click() => ZhuJieMian_HuoDong.showChaoZhiYueKa();
    public static void btnVIPClick() => VIPTeQuan.CreateInstance().PopupAsWin().Center();
}
