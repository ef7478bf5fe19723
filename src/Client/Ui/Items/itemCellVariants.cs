using System.Globalization;
using SkiaSharp;
using Toybox.Client;

namespace Main;

/// <summary>The item cell in a second layout, with a mark for claimed rewards.</summary>
public partial class ItemCell2 : IItemCell
{
    public int itemType { get; set; }
    public int itemID { get; set; }
    public long itemCount { get; set; }
    public bool showTip { get; set; } = true;

    public ItemParts Parts => new(m_icon, m_quaState, m_countText)
    {
        Name = m_itemName, HasStars = m_withStar, Stars = m_star, Camp = m_camp, Exclusive = m_suitIcon, Rank = m_tRank, Red = m_red,
    };

    public SKColor? titleColor { get => m_itemName.Color; set => m_itemName.Color = value; }
}

/// <summary>A small cell with picture, quality and count. It doesn't react to taps.</summary>
public partial class ItemCell3 : IItemCell
{
    public int itemType { get; set; }
    public int itemID { get; set; }
    public long itemCount { get; set; }
    public bool showTip { get; set; }

    public ItemParts Parts => new(m_icon, m_quality, m_title);
}

/// <summary>Chooses the amount of an item.</summary>
public partial class itemChooseCell
{
    public long selectCount, maxCount;

    /// <summary>The chosen amounts in all cells, stored by the screen that contains them, and the limit for their sum.</summary>
    public List<int>? m_selecList;
    public long m_selectMax;

    /// <summary>The shown material: only one of these is set. Both are null while the cell shows a reward.</summary>
    public HttpEquipInfo? m_equipInfo;
    public HttpItemInfo? m_itemInfo;

    /// <summary>Whether no more material can be added. Set by the screen that contains the cell.</summary>
    public Func<bool>? IsFull;

    public void init(HttpEquipInfo equipInfo)
    {
        (m_equipInfo, m_itemInfo) = (equipInfo, null);
        m_itemCell.init(equipInfo);
        StartChoosing(equipInfo.count);
    }

    public void init(HttpItemInfo itemInfo)
    {
        (m_equipInfo, m_itemInfo) = (null, itemInfo);
        m_itemCell.init(itemInfo);
        StartChoosing(itemInfo.count);
    }

    public void init(rewardItem item, List<int> selecList, long selectMax)
    {
        (m_selecList, m_selectMax) = (selecList, selectMax);
        bool isHero = item.type == (int)rewardItem.RewardType.英雄2;
        m_typeState.SelectedPage = isHero ? "hero" : "item";
        if (isHero) m_heroCell.initRole(item.id);
        else m_itemCell.init(item);
        m_heroName.text = isHero ? UsefulStuff.toRoleCfg(item.id).name : "";
        StartChoosing(selectMax);
    }

    public void addBtnOnClick()
    {
        bool isMaterial = m_equipInfo != null || m_itemInfo != null;
        if (isMaterial && IsFull?.Invoke() == true) return;
        long chosenInAllCells = m_selecList?.Sum(static count => (long)count) ?? 0;
        if (m_selecList != null && chosenInAllCells >= m_selectMax) return;
        if (selectCount < maxCount) Show(selectCount + 1);
    }

    public void reduceBtnOnClick()
    {
        if (selectCount > 0) Show(selectCount - 1);
    }

    private void StartChoosing(long limit)
    {
        maxCount = limit;
        Show(0);
        m_addBtn.onClick.Set(addBtnOnClick);
        m_reduceBtn.onClick.Set(reduceBtnOnClick);
    }

    /// <summary>Shows the chosen amount. Lists that reuse their cells must call this after <c>init</c>.</summary>
    public void Show(long count)
    {
        selectCount = count;
        m_chooseValue.text = count.ToString(CultureInfo.InvariantCulture);
    }
}
