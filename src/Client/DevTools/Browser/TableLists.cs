using System.Globalization;
using Toybox.Client;

namespace Shop;

/// <summary>What the lists of the browser have in common.</summary>
public static class TableList
{
    /// <summary>A filter matches the beginning of a number; "0" matches everything.</summary>
    public static bool Passes(string filter, int field) =>
        filter == "0" || field.ToString(CultureInfo.InvariantCulture).StartsWith(filter, StringComparison.Ordinal);

    public static bool Passes(UiSlider filter, int field) => Passes(filter.value.ToString(CultureInfo.InvariantCulture), field);

    /// <summary>Applies the filter now, and again whenever one of the inputs changes.</summary>
    public static void Bind(UiList list, RowFiller render, Func<int> filter, params UiEvent[] inputs)
    {
        list.FillRow = render;
        list.MakeVirtual();
        foreach (var changed in inputs) changed.Add(Refresh);
        Refresh();

        void Refresh() => list.numItems = filter();
    }
}

/// <summary>A row of a table as JSON text. Its height fits the text.</summary>
public partial class JsonRow
{
    public void Show(object row)
    {
        title = Json.Write(row);
        height = m_title.TextHeight + 2 * m_title.y + 4;
    }
}

public partial class itemXianglist
{
    private const float Margin = 16;

    public ItemCfg[] configArray = [], visCfgArray = [];

    public override void onStart()
    {
        configArray = [.. CfgMgr.inst.itemCfg.cfgData];
        TableList.Bind(m_list, (index, row) => SetCfg(visCfgArray[index], (itemXiangitem)row), Filter,
            m_searchboxId.m_input.TextEdited, m_sliderLv.ValueDragged, m_sliderType.ValueDragged);
    }

    public static void SetCfg(ItemCfg cfg, itemXiangitem item)
    {
        item.title = cfg.name;
        item.icon = UsefulStuff.toKitUrl(cfg.icon);
        item.m_lvCtrl.selectedIndex = cfg.lv;
        item.m_typeCtrl.selectedIndex = cfg.type;
        item.m_lvTxt.text = $"品质 {cfg.lv}";
        item.m_typeTxt.text = cfg.itemType.ToString();
        item.m_infoTxt.SetVariable("id", $"{cfg.id}").SetVariable("des", cfg.des).SetVariable("icon", cfg.icon)
            .SetVariable("value1", $"{cfg.value1}").SetVariable("value2", $"{cfg.value2}")
            .SetVariable("sort", $"{cfg.sort}").SetVariable("source", cfg.source)
            .ApplyVariables();

        float bottom = item.m_infoTxt.y + item.m_infoTxt.TextHeight;
        Append(item.m_drawBox, CfgMgr.inst.drawCfg[cfg.value1]);
        Append(item.m_rewardBox, CfgMgr.inst.rewardBoxCfg[cfg.value1]);
        item.height = bottom + Margin;

        void Append(JsonRow box, ConfigData row)
        {
            if (!box.IsShown) return;
            box.Show(row);
            box.y = bottom + Margin / 2;
            bottom = box.y + box.height;
        }
    }

    private int Filter()
    {
        visCfgArray = Array.FindAll(configArray, row =>
            TableList.Passes(m_searchboxId.m_input.text, row.id) && TableList.Passes(m_sliderLv, row.lv) && TableList.Passes(m_sliderType, row.type));
        return visCfgArray.Length;
    }
}

public partial class drawXianglist
{
    public DrawCfg[] configArray = [], visCfgArray = [];

    public override void onStart()
    {
        configArray = [.. CfgMgr.inst.drawCfg.cfgData];
        TableList.Bind(m_list, (index, row) => ((JsonRow)row).Show(visCfgArray[index]), Filter, m_searchbox.m_input.TextEdited);
    }

    private int Filter()
    {
        visCfgArray = Array.FindAll(configArray, row => TableList.Passes(m_searchbox.m_input.text, row.id));
        return visCfgArray.Length;
    }
}

public partial class rewardboxXianglist
{
    public RewardBoxCfg[] configArray = [], visCfgArray = [];

    public override void onStart()
    {
        configArray = [.. CfgMgr.inst.rewardBoxCfg.cfgData];
        TableList.Bind(m_list, (index, row) => ((JsonRow)row).Show(GetConfig(index)), Filter, m_searchbox.m_input.TextEdited);
    }

    public RewardBoxCfg GetConfig(int itemIndex) => visCfgArray[itemIndex];

    private int Filter()
    {
        visCfgArray = Array.FindAll(configArray, row => TableList.Passes(m_searchbox.m_input.text, row.id));
        return visCfgArray.Length;
    }
}
