namespace Shop;

/// <summary>A page in the browser of the tables: the rows of the seven-day event with their rewards (七日活动项汇总).</summary>
public partial class QiRiHuoDongXiangHuiZong
{
    private const float BottomMargin = 18;

    /// <summary>All rows of the table, and those that pass the filters.</summary>
    public Activity7Cfg[] configArray = [], visCfgArray = [];

    public override void onStart()
    {
        configArray = [.. CfgMgr.inst.activity7Cfg.cfgData];
        TableList.Bind(m_list, (index, row) => SetCfg(visCfgArray[index], (activitySevenDayXiangitem)row), Filter,
            m_daySlider.ValueDragged, m_tabSlider.ValueDragged);
    }

    public static void SetCfg(Activity7Cfg cfg, activitySevenDayXiangitem item)
    {
        item.title = cfg.titleName;
        item.m_dayTxt.SetVariable("id", $"{cfg.id}").SetVariable("day", $"{cfg.day}").SetVariable("titleName", cfg.titleName).ApplyVariables();
        item.m_infoTxt.text = Json.Write(cfg);
        item.m_rewardList.Show<rewardItemXiangItem, rewardItem>(RewardsOf(cfg), (row, entry) =>
        {
            row.width = item.m_rewardList.width;
            row.SetReward(CfgMgr.inst.itemCfg[entry.id]);
        });
        item.m_rewardList.FitToRows();
        item.height = item.m_rewardList.y + item.m_rewardList.height + BottomMargin;
    }

    private static List<rewardItem> RewardsOf(Activity7Cfg cfg)
    {
        try
        {
            return rewardItem.Plain(cfg.reward);
        }
        catch (Exception e) when (e is FormatException or OverflowException)
        {
            // The row's JSON text shows the broken cell.
            return [];
        }
    }

    /// <summary>Returns the number of rows that pass.</summary>
    private int Filter()
    {
        visCfgArray = Array.FindAll(configArray, row => TableList.Passes(m_daySlider, row.day) && TableList.Passes(m_tabSlider, row.mode));
        return visCfgArray.Length;
    }
}
