using Toybox.Client;

namespace Main;

/// <summary>Gold in three sizes, a few times a day. The first is free, the others cost an item.</summary>
public partial class RentUI
{
    private const int Income = 122, Price = 123;
    private const float ShadeAlpha = .8f;

    public List<HttpRentInfo> rentInfos = [];

    private UiText[] Left => [m_leftCount1, m_leftCount2, m_leftCount3];
    private UiText[] Rewards => [m_reward1, m_reward2, m_reward3];
    private bButton[] Buttons => [m_rentBtn1, m_rentBtn2, m_rentBtn3];

    [Feature(E_SYSTEM_TYPE.Rent)]
    public static void Open(E_SYSTEM_TYPE _) => UIMgr.Ins.openDialog<RentUI>(alpha: ShadeAlpha);

    public override void onStart()
    {
        for (int i = 0; i < Buttons.Length; i++)
        {
            int type = i + 1;
            Buttons[i].onClick.Add(() => rentBtnOnClick(type));
        }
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
        string factors = UsefulStuff.toGlobalCfg(Income).parameter;
        for (int i = 0; i < Buttons.Length; i++)
        {
            Left[i].text = $"{rentInfos[i].left}";
            Buttons[i].greyed = rentInfos[i].left < 1;
            Rewards[i].text = UsefulStuff.ToUnit((long)perMinute * UsefulStuff.toCfgInt(factors, i, '|'));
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
        string price = UsefulStuff.toGlobalCfg(Price).parameter.Split('|')[type - 1];
        return (UsefulStuff.toCfgInt(price, 0, ':'), UsefulStuff.toCfgInt(price, 1, ':'));
    }
}
