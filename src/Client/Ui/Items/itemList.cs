using Toybox.Client;

namespace Main;

/// <summary>Fills a list of item cells from rewards of the server or from reward boxes.</summary>
public sealed class itemListController(UiList targetList)
{
    public readonly UiList m_targetList = targetList;
    public List<HttpResultItem> m_data = [];
    public List<rewardItem> m_rItems = [];

    public void initData(List<HttpResultItem> data)
    {
        m_data = data;
        Fill(renderRoleList, data.Count);
    }

    public void initData(List<rewardItem> data)
    {
        m_rItems = data;
        Fill(renderRBoxList, data.Count);
    }

    /// <summary>Shows the fixed rewards of a box.</summary>
    public void initRBox(int rewardBoxID) => initRBoxs([rewardBoxID]);

    /// <summary>Shows the fixed rewards of several boxes; the counts of equal items are added up.</summary>
    public void initRBoxs(int[] rewardBoxIDs) =>
        initData(UsefulStuff.mergeRewards([.. rewardBoxIDs.SelectMany(static box => UsefulStuff.toRewardBoxCfg(box).rewards(moreItem: 0))]));

    // The first shows rewards of the server, the second those of reward boxes.
    public void renderRoleList(int index, UiObject row) => (row as IItemCell)?.init(m_data[index]);
    public void renderRBoxList(int index, UiObject row) => (row as IItemCell)?.init(m_rItems[index]);

    private void Fill(RowFiller renderer, int count)
    {
        m_targetList.FillRow = renderer;
        m_targetList.MakeVirtual();
        m_targetList.numItems = count;
    }
}

/// <summary>Item cells in rows of five.</summary>
public partial class itemList
{
    private const int Columns = 5;
    private const float RowHeight = 142, Gap = 23;

    private itemListController? controller;
    private itemListController Rows => controller ??= new(m_itemList);

    /// <summary>Also fits the height to the content. The methods below keep the height.</summary>
    public void initData(List<HttpResultItem> data)
    {
        int rows = (data.Count + Columns - 1) / Columns;
        height = m_itemList.height = Math.Max(0, rows * RowHeight - Gap);
        Rows.initData(data);
    }

    public void initData(List<rewardItem> data) => Rows.initData(data);
    public void initRBox(int rewardBoxID) => Rows.initRBox(rewardBoxID);
    public void initRBoxs(int[] rewardBoxIDs) => Rows.initRBoxs(rewardBoxIDs);
}
