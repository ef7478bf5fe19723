using Toybox.Client;

namespace Main;

/// <summary>A button that shows a price: blue for gems, yellow for everything else.</summary>
public partial class PayButton
{
    public void ShowPrice(int currency, string amount)
    {
        icon = ItemLook.Of(currency, count: 0).Icon;
        title = amount;
        m_bg.Style = currency == E_ITEM_EASY.gem ? "button.secondary" : "button.primary";
    }
}
