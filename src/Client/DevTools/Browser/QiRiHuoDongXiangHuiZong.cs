namespace Shop;

/// <summary>The rows of the seven-day event with their rewards.</summary>
public partial class QiRiHuoDongXiangHuiZong
{
    private const float Margin = 18;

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
        item.height = item.m_rewardList.y + item.m_rewardList.height + Margin;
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

    private int Filter()
    {
        visCfgArray = Array.FindAll(configArray, row => TableList.Passes(m_daySlider, row.day) && TableList.Passes(m_tabSlider, row.mode));
        return visCfgArray.Length;
    }
}
