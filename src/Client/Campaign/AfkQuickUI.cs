using Toybox.Client;

namespace Main;

/// <summary>
/// The dialog for a quick claim (快速挂机): it gives the idle rewards of two hours at once. A player can do this a few times a day, first for
/// free and then for diamonds.
/// </summary>
public partial class AfkQuickUI : ICostlyDialog
{
    /// <summary>The time for which a quick claim gives rewards.</summary>
    private const int Minutes = 120;

    public HttpAfkReward m_QuickReward = new();
    /// <summary>What a quick claim gives.</summary>
    public rewardItem[] listData = [];

    /// <summary>Whether the player can still make a quick claim today.</summary>
    private bool HasClaims => m_QuickReward.quickWithdrawCount < m_QuickReward.quickWithdrawMaxCount;

    /// <summary>The button that must not appear under the finger that has opened the dialog.</summary>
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
        bool isFree = price < 1;
        m_quickBtn.m_typeState.SelectedPage = isFree ? "plain" : "price";
        m_quickBtn.m_price.text = $"{price}";
        m_quickBtn.greyed = !HasClaims;
        m_leftQuickText.text = HasClaims && isFree
            ? $"今日免费次数: {NetworkMgr.inst.checkAfkFreeCount()}"
            : $"今日剩余次数: {idle.quickWithdrawMaxCount - idle.quickWithdrawCount}";

        var stage = CfgMgr.inst.mapCfg.getItem(idle.stageId);
        // "moreItem" would add empty places to the rewards.
        listData =
        [
            .. UsefulStuff.toRewardBoxCfg(stage.reward_box).random_rewards(moreItem: 0),
            IdleReward(E_ITEM_EASY.gold, stage.reward_coin),
            IdleReward(E_ITEM_EASY.playerExp, stage.reward_playerexp),
            IdleReward(E_ITEM_EASY.heroExp, stage.reward_heroexp),
            IdleReward(E_ITEM_EASY.lvStone, stage.reward_travel),
        ];
        m_itemList.Show<itemCell, rewardItem>(listData, static (cell, reward) => cell.init(reward));
    }

    /// <summary>An item that the quick claim gives. The last argument, a "value", is only used for heroes.</summary>
    private static rewardItem IdleReward(int item, int perMinute) =>
        new((int)rewardItem.RewardType.道具1, item, perMinute * Minutes, _value: 0);

    private async Task quickBtnOnClick()
    {
        if (!HasClaims)
        {
            UIMgr.Ins.showToast("剩余次数不足！");
            return;
        }
        if (await NetworkMgr.inst.ClaimQuickReward() == null) return;
        UIMgr.Ins.OpenView<AfkRewardUI>(view => view.onOpened(isQuick: true));
        close();
        NetworkMgr.inst.RefreshAfk().Forget("the idle rewards");
    }
}
