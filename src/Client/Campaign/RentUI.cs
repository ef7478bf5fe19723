using Toybox.Client;

namespace Main;

/// <summary>
/// The dialog for collecting rent (收租): the player can claim gold a few times a day. There are three types, each with more gold than the one
/// before. Type 1 is free, and types 2 and 3 cost an item.
/// </summary>
public partial class RentUI
{
    /// <summary>Rows of the table "globalPar", with an entry for each type: the gold, in minutes of idle income, and the price.</summary>
    private const int GoldRow = 122, PriceRow = 123;
    private const float BackdropAlpha = .8f;

    /// <summary>How often each type can still be claimed today.</summary>
    public List<HttpRentInfo> rentInfos = [];

    private UiText[] ClaimsLeft => [m_leftCount1, m_leftCount2, m_leftCount3];
    private UiText[] Rewards => [m_reward1, m_reward2, m_reward3];
    private bButton[] Buttons => [m_rentBtn1, m_rentBtn2, m_rentBtn3];

    [Feature(E_SYSTEM_TYPE.Rent)]
    public static void Open(E_SYSTEM_TYPE _) => UIMgr.Ins.openDialog<RentUI>(alpha: BackdropAlpha);

    public override void onStart()
    {
        for (int i = 0; i < Buttons.Length; i++)
        {
            int type = i + 1;
            Buttons[i].onClick.Add(() => rentBtnOnClick(type));
        }
        // The layout has a chest for the third type.
        m_gold1.Url = m_gold2.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(E_ITEM_EASY.gold).icon);
        m_dialog.Init();
        m_dialog.onClose = close;
    }

    public override void onOpened()
    {
        for (int type = 2; type <= Buttons.Length; type++)
        {
            var (item, count) = PriceOf(type);
            Buttons[type - 1].m_price.text = $"{count}";
            Buttons[type - 1].m_item.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(item).icon);
        }
        EventMgr.Ins.On(E_HttpEvent.REFRESH_RENT, this, refresh);
        refresh();
        NetworkMgr.inst.InBackground(NetworkMgr.inst.getRentInfo).Forget("the claims of today");
    }

    public override void OnUpdate() => calRefreshTime();

    private void calRefreshTime() => m_leftTime.text = UsefulStuff.formatHMS(ServerCalendar.inst.SecondsUntil(ServerCalendar.inst.DayEnd));

    public void refresh()
    {
        rentInfos = NetworkMgr.inst.m_httpRentInfos!;
        int perMinute = CfgMgr.inst.mapCfg.getItem(NetworkMgr.inst.m_HttpAfkCheck!.stageId).reward_coin;
        string minutesOfTypes = UsefulStuff.toGlobalCfg(GoldRow).parameter;
        for (int i = 0; i < Buttons.Length; i++)
        {
            ClaimsLeft[i].text = $"{rentInfos[i].left}";
            Buttons[i].greyed = rentInfos[i].left < 1;
            int minutes = UsefulStuff.toCfgInt(minutesOfTypes, i, '|');
            Rewards[i].text = UsefulStuff.ToUnit((long)perMinute * minutes);
        }
        m_rentBtn1.m_red.visible = rentInfos[0].left > 0;
    }

    private void rentBtnOnClick(int type)
    {
        if (rentInfos[type - 1].left < 1) UIMgr.Ins.showToast("剩余次数不足！");
        else if (type == 1) Claim();
        else
        {
            var (item, count) = PriceOf(type);
            UIMgr.Ins.openBBWindow("是否收取这份金币？", item, count, rightCb: Claim);
        }

        void Claim() => NetworkMgr.inst.claimRentReward(type).Forget("renting gold");
    }

    private static (int Item, int Count) PriceOf(int type)
    {
        // Written as item:count.
        string price = UsefulStuff.toGlobalCfg(PriceRow).parameter.Split('|')[type - 1];
        return (UsefulStuff.toCfgInt(price, 0, ':'), UsefulStuff.toCfgInt(price, 1, ':'));
    }
}
