using Toybox.Client;

namespace Main;

/// <summary>A counter that follows one currency by itself: <c>m_gold.Init(E_ITEM_EASY.gold)</c>.</summary>
public partial class CurrencyDisplay
{
    private const float Least = 75, Around = 93;

    private long _coinValue;

    /// <summary>With a maximum, less than this is shown in red; 0 = never.</summary>
    public int redValue;
    /// <summary>Shown behind the count; 0 = none.</summary>
    public int maxValue;
    public ItemCfg? coinInfo;

    public long coinValue
    {
        get => _coinValue;
        set
        {
            _coinValue = value;
            string count = UsefulStuff.ToUnit(value);
            if (maxValue != 0) count = $"{(redValue != 0 && value < redValue ? UsefulStuff.strRed(count) : count)}/{UsefulStuff.ToUnit(maxValue)}";
            m_value.text = count;
            width = Math.Max(m_value.width, Least) + Around;
        }
    }

    public override void onStart() => EventMgr.Ins.On(E_HttpEvent.REFRESH_ITEMS, this, onRefresh);

    public void Init(int id)
    {
        coinInfo = UsefulStuff.toItemCfg(id);
        icon = UsefulStuff.toKitUrl(coinInfo.icon);
        onRefresh();
    }

    public void onRefresh()
    {
        if (coinInfo != null) coinValue = NetworkMgr.inst.getItemCount(coinInfo.id);
    }

    public override void Dispose()
    {
        base.Dispose();
        EventMgr.Ins.RemoveAll(E_HttpEvent.REFRESH_ITEMS, this);
    }
}
