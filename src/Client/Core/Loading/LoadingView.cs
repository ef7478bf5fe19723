using Toybox.Client;

namespace Main;

/// <summary>The progress screen behind which <see cref="GameSceneManager"/> changes to another scene.</summary>
public partial class LoadingView
{
    /// <summary>Stored in the <see cref="GameContext"/> and not in a static field, because tests run several games at once.</summary>
    private sealed class Latest
    {
        public LoadingView? View;
    }

    /// <summary>The progress screen that was created last; null before the first one.</summary>
    public static LoadingView? inst
    {
        get => GameContext.Current.Get<Latest>().View;
        private set => GameContext.Current.Get<Latest>().View = value;
    }

    private const double BarSeconds = .1;

    private float shownProgress;

    /// <summary>Called when the bar is full.</summary>
    public Action? onFinish;

    /// <summary>Called by the loader with the new progress, from 0 to 1.</summary>
    public Action<float>? onProgress;

    /// <summary>Moves the bar.</summary>
    public Tween? tweener;

    /// <summary>The progress that the bar shows, from 0 to 1.</summary>
    public float progressValue
    {
        get => shownProgress;
        set
        {
            m_progress.value = shownProgress = value;
            if (value >= 1) OnFinish();
        }
    }

    public override void onStart()
    {
        base.onStart();
        // The closed screen is kept and used again.
        needCache = true;
        m_progress.max = 1;
        onProgress += OnProgress;
        inst = this;
    }

    public override void onOpened()
    {
        PubUtils.OpenMaxDialog(this);
        tweener?.Kill();
        progressValue = 0;
    }

    public void Init(Action? onFinish) => this.onFinish = onFinish;

    public void OnFinish()
    {
        // Removed before the call, because the bar can be full several times, but the loading ends only once.
        var callback = onFinish;
        onFinish = null;
        callback?.Invoke();
    }

    /// <summary>Moves the bar from where it is. The loader calls this more often than a movement lasts, so the bar slows down near the end.</summary>
    public void OnProgress(float progress)
    {
        tweener?.Kill();
        tweener = Tween.Run(shownProgress, progress, BarSeconds, value => progressValue = value).Done(() => tweener = null);
    }

    public void DoClose() => PubUtils.CloseMaxDialog(this, close);
}
