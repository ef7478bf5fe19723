namespace Main;

/// <summary>The icon and a short label of a buff that a fighter has just received.</summary>
public partial class BuffShow
{
    private sealed class Pool : Stack<BuffShow>;

    private Action<BuffShow>? onFinish;

    /// <summary>The getter takes a label from the pool or creates one; the setter returns one to the pool.</summary>
    public static BuffShow buffShowPool
    {
        get => GameContext.Current.Get<Pool>().TryPop(out var idle) ? idle : CreateInstance();
        set => GameContext.Current.Get<Pool>().Push(value);
    }

    /// <param name="onFinish">Takes the label off the screen when its animation is over.</param>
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
