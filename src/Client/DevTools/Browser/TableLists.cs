using System.Globalization;
using Toybox.Client;

namespace Shop;

/// <summary>What the lists in the browser of the tables have in common.</summary>
public static class TableList
{
    /// <summary>A filter matches the beginning of a number; "0" matches everything.</summary>
    public static bool Passes(string filter, int field) =>
        filter == "0" || field.ToString(CultureInfo.InvariantCulture).StartsWith(filter, StringComparison.Ordinal);

    public static bool Passes(UiSlider filter, int field) => Passes(filter.value.ToString(CultureInfo.InvariantCulture), field);

    /// <summary>Fills a list with the rows that pass a filter: now, and again whenever the player changes the filter.</summary>
    /// <param name="filter">Finds the rows, and returns their number.</param>
    /// <param name="changes">The events of the inputs that the filter uses.</param>
    public static void Bind(UiList list, RowFiller fillRow, Func<int> filter, params UiEvent[] changes)
    {
        list.FillRow = fillRow;
        list.MakeVirtual();
        foreach (var change in changes) change.Add(Refresh);
        Refresh();

        void Refresh() => list.numItems = filter();
    }
}

/// <summary>A row of a table as JSON text. Its height fits the text.</summary>
public partial class JsonRow
{
    /// <summary>Space below the text in addition to its margin, in pixels.</summary>
    private const float MoreSpaceBelow = 4;

    public void Show(object row)
    {
        title = Json.Write(row);
        height = m_title.TextHeight + 2 * m_title.y + MoreSpaceBelow;
    }
}

/// <summary>The list of all items, with filters by id, quality and type.</summary>
public partial class itemXianglist
{
    private const float Margin = 16;

    /// <summary>All rows of the table, and those that pass the filters.</summary>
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

        // Below the text follows the summoning pool or reward box to which value1 refers. The layout shows the one that fits the item's type.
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
        visCfgArray = Array.FindAll(configArray, row => TableList.Passes(m_searchboxId.m_input.text, row.id)
            && TableList.Passes(m_sliderLv, row.lv) && TableList.Passes(m_sliderType, row.type));
        return visCfgArray.Length;
    }
}

/// <summary>The list of all summoning pools, with a filter by id.</summary>
public partial class drawXianglist
{
    /// <summary>All rows of the table, and those that pass the filter.</summary>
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

/// <summary>The list of all reward boxes, with a filter by id.</summary>
public partial class rewardboxXianglist
{
    /// <summary>All rows of the table, and those that pass the filter.</summary>
    public RewardBoxCfg[] configArray = [], visCfgArray = [];

    public override void onStart()
    {
        configArray = [.. CfgMgr.inst.rewardBoxCfg.cfgData];
        TableList.Bind(m_list, (index, row) => ((JsonRow)row).Show(GetConfig(index)), Filter, m_searchbox.m_input.TextEdited);
    }

    /// <param name="itemIndex">The index among the rows that pass the filter.</param>
    public RewardBoxCfg GetConfig(int itemIndex) => visCfgArray[itemIndex];

    private int Filter()
    {
        visCfgArray = Array.FindAll(configArray, row => TableList.Passes(m_searchbox.m_input.text, row.id));
        return visCfgArray.Length;
    }
}
