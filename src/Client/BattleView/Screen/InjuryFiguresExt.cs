using System.Globalization;

namespace Main;

/// <summary>A number or a word over a fighter, or the total damage of a skill.</summary>
public partial class InjuryFiguresExt
{
    /// <summary>How long the total damage takes to count up to a new value.</summary>
    private const double CountSeconds = .4;

    private sealed class Pool : Stack<InjuryFiguresExt>;

    private Action<InjuryFiguresExt>? onFinish;
    private Tween? valueTweener;

    /// <summary>The getter takes a number from the pool or creates one; the setter returns one to the pool.</summary>
    public static InjuryFiguresExt figurePool
    {
        get => GameContext.Current.Get<Pool>().TryPop(out var idle) ? idle : UiFactory.Current.Create<InjuryFiguresExt>(URL);
        set => GameContext.Current.Get<Pool>().Push(value);
    }

    /// <summary>The value that is written. For a resisted buff (抵抗), a missed attack (闪避) and immunity (免疫), it is a word.</summary>
    public float showValue
    {
        get;
        private set
        {
            field = value;
            string number = MathF.Round(MathF.Abs(value)).ToString("0", CultureInfo.InvariantCulture);
            var status = (WordStatus)m_WordStatus.selectedIndex;
            var textField = status == WordStatus.AllHurt ? m_total : m_value;
            textField.text = status switch
            {
                WordStatus.Treat or WordStatus.TreatCrt => "+" + number,
                WordStatus.Def => "抵抗",
                WordStatus.Avd => "闪避",
                WordStatus.Immune => "免疫",
                _ => number,
            };
        }
    }

    /// <summary>Shows a value, which disappears after its animation.</summary>
    public void SetValue(WordStatus status, float value, Action<InjuryFiguresExt> onFinish)
    {
        this.onFinish = onFinish;
        Show(status, value);
        switch (status)
        {
            case WordStatus.AllHurt: m_End.Play(OnFinish); break;
            case WordStatus.Hurt: m_Hurt.Play(OnFinish); break;
            case WordStatus.HurtCrt: m_HurtCrt.Play(OnFinish); break;
            case WordStatus.Treat: m_Treat.Play(OnFinish); break;
            case WordStatus.TreatCrt: m_TreatCrt.Play(OnFinish); break;
            default: m_State.Play(OnFinish); break;
        }
    }

    /// <summary>Shows a damage counter that starts at 0 and stays visible.</summary>
    public void ShowTotal()
    {
        onFinish = null;
        m_End.Stop(showsEnd: false);
        Show(WordStatus.AllHurt, value: 0);
        visible = true;
        m_Show.Play();
    }

    /// <summary>Counts from the value that it shows now.</summary>
    public void ToValue(float value)
    {
        KillTweener();
        m_Jump.Play();
        valueTweener = Tween.Run(showValue, value, CountSeconds, now => showValue = now).With(Ease.Linear);
    }

    public void KillTweener() => valueTweener?.Kill();

    /// <summary>Ends the animation and tells the caller of <see cref="SetValue"/>, who takes the number off the screen.</summary>
    public void OnFinish()
    {
        var finished = onFinish;
        onFinish = null;
        foreach (var transition in Transitions) transition.Stop();
        finished?.Invoke(this);
    }

    private void Show(WordStatus status, float value)
    {
        KillTweener();
        // Set first: the text of the value depends on it.
        m_WordStatus.selectedIndex = (int)status;
        showValue = value;
        m_body.alpha = 1;
        m_body.SetPosition(0, 0);
    }
}
