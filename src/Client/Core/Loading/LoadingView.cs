using Toybox.Client;

namespace Main;

/// <summary>The progress screen for a scene that is loaded in addition to the current ones.</summary>
public partial class LoadingView
{
    private sealed class Latest
    {
        public LoadingView? View;
    }

    /// <summary>The one that was made last.</summary>
    public static LoadingView? inst
    {
        get => GameContext.Current.Get<Latest>().View;
        private set => GameContext.Current.Get<Latest>().View = value;
    }

    private float shown;

    public Action? onFinish;
    public Action<float>? onProgress;
    public Tween? tweener;

    public float progressValue
    {
        get => shown;
        set
        {
            m_progress.value = shown = value;
            if (value >= 1) OnFinish();
        }
    }

    public override void onStart()
    {
        base.onStart();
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
        var finished = onFinish;
        onFinish = null;
        finished?.Invoke();
    }

    public void OnProgress(float progress)
    {
        tweener?.Kill();
        tweener = Tween.Run(shown, progress, .1, value => progressValue = value).Done(() => tweener = null);
    }

    public void DoClose() => PubUtils.CloseMaxDialog(this, close);
}
