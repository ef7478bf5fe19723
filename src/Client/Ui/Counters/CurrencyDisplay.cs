using Toybox.Client;

namespace Main;

/// <summary>A counter that updates itself for one currency: <c>m_gold.Init(E_ITEM_EASY.gold)</c>.</summary>
public partial class CurrencyDisplay
{
    private const float MinTextWidth = 75, IconAndMargins = 93;

    private long _coinValue;

    private AnimatedCount Count => field ??= new(m_value, m_icon, Format, FitWidth);

    /// <summary>Counts below this are red, if there is a maximum; 0 for never.</summary>
    public int redValue;
    /// <summary>Shown after the count; 0 for none.</summary>
    public int maxValue;
    public ItemCfg? coinInfo;

    public long coinValue
    {
        get => _coinValue;
        set
        {
            _coinValue = value;
            Count.Set(value);
        }
    }

    public override void onStart() => EventMgr.Ins.On(E_HttpEvent.REFRESH_ITEMS, this, onRefresh);

    public void Init(int id)
    {
        coinInfo = UsefulStuff.toItemCfg(id);
        icon = UsefulStuff.toKitUrl(coinInfo.icon);
        coinValue = NetworkMgr.inst.getItemCount(coinInfo.id);
    }

    public void onRefresh()
    {
        if (coinInfo == null) return;
        // Setting coinValue would show the new count without animation.
        _coinValue = NetworkMgr.inst.getItemCount(coinInfo.id);
        Count.AnimateTo(_coinValue);
    }

    private void FitWidth() => width = Math.Max(m_value.width, MinTextWidth) + IconAndMargins;

    private string Format(long value)
    {
        string count = UsefulStuff.ToUnit(value);
        if (maxValue == 0) return count;
        if (redValue != 0 && value < redValue) count = UsefulStuff.strRed(count);
        return $"{count}/{UsefulStuff.ToUnit(maxValue)}";
    }
}
