namespace Shop;

/// <summary>
/// A page in the browser of the tables: the texts of all global parameters, and the value that the game reads from the tapped one (全局参数项汇总).
/// </summary>
public partial class globalParXiangHuiZong
{
    public GlobalParCfg[] configArray = [];

    public override void onStart()
    {
        configArray = [.. CfgMgr.inst.globalParCfg.cfgData];
        TableList.Bind(m_list, (index, row) => Fill((globarParXiangItem)row, configArray[index]), () => configArray.Length);
        m_list.RowTapped.Add(tap => Describe(configArray[m_list.IndexOf((UiObject)tap.Data!)]));
    }

    /// <summary>Shows the name, type and value of a parameter. Each entry of a list has its own line.</summary>
    public void Describe(GlobalParCfg cfg)
    {
        if (cfg.Parameter is not { } value) return;
        IEnumerable<object> lines = value is Array list ? list.Cast<object>() : [value];
        m_descTxt.text = $"{NameOf(cfg)}\n{value.GetType().Name}\n{string.Join('\n', lines.Select(Json.Write))}";
    }

    private static void Fill(globarParXiangItem row, GlobalParCfg cfg)
    {
        row.title = cfg.parameter;
        row.m_descTxt.text = NameOf(cfg);
    }

    private static string NameOf(GlobalParCfg cfg) => $"{cfg.id}: {cfg.parVal}";
}
