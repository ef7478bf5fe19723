using Toybox.Client;

namespace Main;

/// <summary>A counter that follows one currency by itself: <c>m_gold.Init(E_ITEM_EASY.gold)</c>.</summary>
public partial class CurrencyDisplay
{
    private const float Least = 75, Around = 93;
    private const double CountSeconds = .5;

    private long _coinValue, written;
    private Tween? counting;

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
            counting?.Kill();
            _coinValue = value;
            Write(value);
            width = Math.Max(m_value.width, Least) + Around;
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
        long from = written, to = NetworkMgr.inst.getItemCount(coinInfo.id);
        if (to == coinValue && counting is { IsRunning: true }) return;
        coinValue = to;
        if (from == to || !onStage) return;
        Write(from);
        counting = Tween.Run(1, 0, CountSeconds, left => Write(to + (long)((from - to) * Math.Pow(left, 3)))).With(Ease.Linear).Unscaled().On(this);
        m_value.Play(Flourish.Swell);
        m_icon.Play(Flourish.Hop);
    }

    private void Write(long value)
    {
        written = value;
        string count = UsefulStuff.ToUnit(value);
        if (maxValue != 0) count = $"{(redValue != 0 && value < redValue ? UsefulStuff.strRed(count) : count)}/{UsefulStuff.ToUnit(maxValue)}";
        m_value.text = count;
    }

    public override void Dispose()
    {
        base.Dispose();
        EventMgr.Ins.RemoveAll(E_HttpEvent.REFRESH_ITEMS, this);
    }
}
