using Toybox.Client;

namespace Main;

/// <summary>All ranks of the growth road, with their rewards.</summary>
public partial class GrowRankUI
{
    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: close);
        initList();
    }

    public void initList()
    {
        m_rankList.FillRow = rankItemRender;
        m_rankList.numItems = GrowRoadRules.LastRank;
        m_rankList.ScrollToItem(NetworkMgr.inst.m_httpGrowRoadInfo!.rank_id - 1);
    }

    // Ranks count from 1.
    public void rankItemRender(int index, UiObject item) => (item as growRankInfo)?.init(index + 1);
}

/// <summary>One rank, with its bonuses for all heroes and its reward.</summary>
public partial class growRankInfo
{
    public void init(int growRankID)
    {
        var row = CfgMgr.inst.growRewardCfg[growRankID];
        m_state.SelectedPage = growRankID == NetworkMgr.inst.m_httpGrowRoadInfo!.rank_id ? "current" : "other";
        m_atkValue.text = $"+{row.growAtk}";
        m_hpValue.text = $"+{row.growHp}";
        m_rankName.text = row.growName;
        m_rankValue.Url = UsefulStuff.toKitUrl(GrowUI.getLvIcon(row.growLv));
        m_rankIcon.Url = UsefulStuff.toKitUrl(row.growIcon);
        // The reward is written as "type:id:count".
        m_rewardItem.init(UsefulStuff.toCfgInt(row.lifetimeReward, 1, ':'), UsefulStuff.toCfgInt(row.lifetimeReward, 2, ':'));
    }
}
