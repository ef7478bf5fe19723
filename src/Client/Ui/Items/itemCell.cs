namespace Main;

/// <summary>The square in which some fifty screens show a thing: <c>cell.init(record)</c>.</summary>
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
