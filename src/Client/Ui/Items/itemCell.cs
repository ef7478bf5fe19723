namespace Main;

/// <summary>The square cell that shows an item on some fifty screens: <c>cell.init(record)</c>.</summary>
public partial class itemCell : IItemCell
{
    public int itemType { get; set; }
    public int itemID { get; set; }
    public long itemCount { get; set; }
    public bool showTip { get; set; } = true;

    public ItemParts Parts => new(m_icon, m_quaState, m_countText)
    {
        Name = m_itemName, HasStars = m_withStar, Stars = m_star, Camp = m_camp, Exclusive = m_suitIcon, Rank = m_tRank, Red = m_red,
    };
}
