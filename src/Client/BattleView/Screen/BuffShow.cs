namespace Main;

/// <summary>The icon and a short word of a buff that somebody has got.</summary>
public partial class BuffShow
{
    private sealed class Pool : Stack<BuffShow>;

    private Action<BuffShow>? onFinish;

    /// <summary>Reading takes an idle label or makes one; writing gives one back.</summary>
    public static BuffShow buffShowPool
    {
        get => GameContext.Current.Get<Pool>().TryPop(out var idle) ? idle : CreateInstance();
        set => GameContext.Current.Get<Pool>().Push(value);
    }

    public void Init(BuffInfo buff, Action<BuffShow> onFinish)
    {
        this.onFinish = onFinish;
        m_icon.icon = buff.icon;
        m_title.text = buff.notice;
        m_show.Play(OnFinish);
    }

    public void OnFinish()
    {
        var finished = onFinish;
        onFinish = null;
        m_show.Stop();
        finished?.Invoke(this);
    }
}
