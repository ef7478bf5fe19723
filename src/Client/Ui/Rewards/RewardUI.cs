using Toybox.Client;

namespace Main;

/// <summary>Shows what the player has won.</summary>
public partial class RewardUI
{
    private const int Scrolls = 4;
    private const float Middle = 370, ItemHalf = 80, OtherHalf = 60, FromLeft = 47;

    public List<HttpResultItem> rewardList = [];

    public override void onOpened(object? customData)
    {
        base.onOpened(customData);
        rewardList = (List<HttpResultItem>)customData!;
        rewardList.RemoveAll(static line => line.count < 1);
        _ = new heroItemListController(m_rewardList, rewardList);
        bool scrolls = rewardList.Count >= Scrolls;
        m_rewardList.scrollPane!.touchEffect = scrolls;
        m_rewardList.x = scrolls ? FromLeft : Middle - rewardList.Sum(static line => line.itemType == (int)rewardItem.RewardType.道具1 ? ItemHalf : OtherHalf);
    }
}
