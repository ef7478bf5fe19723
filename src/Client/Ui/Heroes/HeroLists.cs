using Toybox.Client;

namespace Main;

/// <summary>Fills a list with rewards, for any type of cell. The constructor already does all the work.</summary>
public sealed class heroItemListController
{
    public readonly UiList m_targetList;
    public readonly List<rewardItem> m_rItems;

    public heroItemListController(UiList targetList, List<HttpResultItem> rItems) : this(targetList, rItems.ConvertAll(ToReward)) { }

    public heroItemListController(UiList targetList, List<rewardItem> rItems)
    {
        (m_targetList, m_rItems) = (targetList, rItems);
        targetList.FillRow = Render;
        targetList.MakeVirtual();
        targetList.numItems = rItems.Count;
    }

    public static rewardItem ToReward(HttpResultItem line) => new(line.itemType, line.itemTypeId, line.count, line.itemValue);

    private void Render(int index, UiObject item)
    {
        var entry = m_rItems[index];
        switch (item)
        {
            case heroItemCell cell: cell.init(entry); break;
            case IItemCell cell: cell.init(entry); break;
            case heroCfgCell cell: cell.initRole(entry.id); break;
        }
    }
}

/// <summary>Fills a list with the heroes of a reward box.</summary>
public sealed class heroListController(UiList targetList)
{
    public readonly UiList m_targetList = targetList;
    public List<rewardItem> m_rItems = [];

    /// <summary>Shows everything that the box can contain.</summary>
    public void initRBox(int rewardBoxID) =>
        m_rItems = new heroItemListController(m_targetList, UsefulStuff.toRewardBoxCfg(rewardBoxID).allRewards()).m_rItems;
}
