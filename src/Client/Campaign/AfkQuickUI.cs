using Toybox.Client;

namespace Main;

/// <summary>Claims the idle rewards of two hours at once, a few times a day.</summary>
public partial class AfkQuickUI : ICostlyDialog
{
    private const int Minutes = 120;

    public HttpAfkReward m_QuickReward = new();
    public rewardItem[] listData = [];

    private bool HasClaims => m_QuickReward.quickWithdrawCount < m_QuickReward.quickWithdrawMaxCount;

    public UiObject CostlyButton => m_quickBtn;

    public override void onStart()
    {
        m_closeBtn.onClick.Add(close);
        m_block.onClick.Add(close);
        m_quickBtn.onClick.Add(quickBtnOnClick);
        m_quickBtn.m_itemIcon.Url = UsefulStuff.toKitUrl("gem");
    }

    public override void onOpened()
    {
        EventMgr.Ins.On(E_HttpEvent.REFRESH_AFK, this, Show);
        Show();
        // A new day may have begun since the last look.
        NetworkMgr.inst.InBackground(NetworkMgr.inst.RefreshAfk).Forget("the claims of today");
        CheckGuide();
    }

    private void Show()
    {
        var idle = m_QuickReward = NetworkMgr.inst.m_HttpAfkCheck!;
        int price = HasClaims ? idle.quickWithdrawCostItemCount[idle.quickWithdrawCount] : 0;
        m_quickBtn.m_typeState.SelectedPage = price < 1 ? "plain" : "price";
        m_quickBtn.m_price.text = $"{price}";
        m_quickBtn.greyed = !HasClaims;
        m_leftQuickText.text = HasClaims && price < 1 ? $"今日免费次数: {NetworkMgr.inst.checkAfkFreeCount()}"
            : $"今日剩余次数: {idle.quickWithdrawMaxCount - idle.quickWithdrawCount}";

        var stage = CfgMgr.inst.mapCfg.getItem(idle.stageId);
        listData =
        [
            .. UsefulStuff.toRewardBoxCfg(stage.reward_box).random_rewards(0), Yield(E_ITEM_EASY.gold, stage.reward_coin),
            Yield(E_ITEM_EASY.playerExp, stage.reward_playerexp), Yield(E_ITEM_EASY.heroExp, stage.reward_heroexp),
            Yield(E_ITEM_EASY.lvStone, stage.reward_travel),
        ];
        m_itemList.Show<itemCell, rewardItem>(listData, static (cell, entry) => cell.init(entry));
    }

    private static rewardItem Yield(int item, int perMinute) => new((int)rewardItem.RewardType.道具1, item, perMinute * Minutes, 0);

    private async Task quickBtnOnClick()
    {
        if (!HasClaims) UIMgr.Ins.showToast("剩余次数不足！");
        if (!HasClaims || await NetworkMgr.inst.ClaimQuickReward() == null) return;
        UIMgr.Ins.OpenView<AfkRewardUI>(view => view.onOpened(true));
        close();
        NetworkMgr.inst.RefreshAfk().Forget("the idle rewards");
    }
}
