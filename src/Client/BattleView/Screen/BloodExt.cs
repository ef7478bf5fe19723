using SkiaSharp;
using Toybox.Client;

namespace Main;

/// <summary>The health bar over a fighter, with the numbers and words that rise from it.</summary>
public partial class BloodExt
{
    private const float FullWidth = 140, FullHeight = 44;
    private const float Above = 20, NumberStep = 40, NumberAbove = 78, LabelStep = 30, HalfNumber = 76;

    // The bar begins behind the sign of the camp; whoever lives has something to see beside it.
    private const float Hidden = .14f;

    // From farther away, as while the line-up is arranged, bars are smaller, or neighbours would cover each other.
    private const float FullSizeWithin = 92, Smallest = .75f;

    private sealed class Pools
    {
        public readonly Stack<BloodExt> Bars = [];
        public readonly Stack<InjuryFiguresExt> Numbers = [];
        public readonly Stack<BuffShow> Labels = [];
        /// <summary>Offsets of numbers have their own, so that no fight depends on who watches it.</summary>
        public readonly Dice Dice = new(1);
    }

    private readonly List<InjuryFiguresExt> injuryFigures = [];
    private readonly List<BuffShow> buffShows = [];
    private FieldRole? role;
    private Tween? tweener;

    private static Pools Kept => GameContext.Current.Get<Pools>();

    public static BloodExt Create() => Kept.Bars.TryPop(out var bar) ? bar : UiFactory.Current.Create<BloodExt>(URL);

    public void Init(FieldRole role)
    {
        this.role = role;
        alpha = 1;
        m_Status.selectedPage = role.side == TeamSide.OwnSide ? "own" : "enemy";
        m_race.param = $"{role.build.Camp}";
        m_level.text = $"{role.build.Level}";
        float full = role.build.Stats[PropType.MaxHp];
        m_bar.trails = false;
        ShowHp(role.build.Hp ?? full, full);
        m_bar.trails = true;
    }

    public void Recover()
    {
        tweener?.Kill();
        role = null;
        foreach (var figure in injuryFigures.ToArray()) figure.End();
        foreach (var label in buffShows.ToArray()) label.End();
        RemoveFromParent();
        Kept.Bars.Push(this);
    }

    public void ShowHp(float hp, float maxHp)
    {
        m_bar.max = 1;
        m_bar.value = hp > 0 ? Hidden + (1 - Hidden) * MathF.Min(1, hp / maxHp) : 0;
    }

    /// <summary>In the dark, only the bars of those who take part are bright.</summary>
    public void SetColor(bool isTop)
    {
        if (role is { isDead: false }) alpha = isTop ? 1 : .35f;
    }

    public override void OnUpdate() => UpdatePos();

    public void UpdatePos()
    {
        if (role is not { isDead: false }) return;
        var (eye, point) = (BattleControl.Inst.Eye, role.bloodPoint.WorldPosition);
        var box = BoxAt(eye.ToCanvas(point), Vector3.Distance(eye.Object.WorldPosition, point));
        float size = box.Width / FullWidth;
        SetScale(size, size);
        SetXY(Math.Clamp(MathF.Round(box.Left), 2, GameScreen.Current.Width - box.Width - 2), MathF.Round(box.Top));
    }

    /// <summary>What a bar takes of the canvas, over a head at this distance from the eye.</summary>
    public static SKRect BoxAt(Vector2 head, float distance)
    {
        float size = Math.Clamp(FullSizeWithin / distance, Smallest, 1);
        return SKRect.Create(head.X - FullWidth * size / 2, head.Y - FullHeight * size / 2 - Above, FullWidth * size, FullHeight * size);
    }

    public void OnDead() => Fade(0);
    public void OnRevive() => Fade(1);

    public void OnDoFigure(WordStatus status, float value)
    {
        if (parent == null || BattleControl.battleUIExt is not { } screen) return;
        var figure = Kept.Numbers.TryPop(out var idle) ? idle : UiFactory.Current.Create<InjuryFiguresExt>(InjuryFiguresExt.URL);
        screen.m_figureBox.AddChild(figure);
        float middle = Math.Clamp(x + width / 2 + Kept.Dice.Range(-20, 20), HalfNumber, GameScreen.Current.Width - HalfNumber);
        figure.SetXY(middle - figure.width / 2, y - injuryFigures.Count * NumberStep - NumberAbove);
        injuryFigures.Add(figure);
        figure.SetValue(status, value, () =>
        {
            injuryFigures.Remove(figure);
            figure.RemoveFromParent();
            Kept.Numbers.Push(figure);
        });
    }

    public void OnDoBuffShow(BuffInfo buff)
    {
        if (buff.notice.Length == 0 || buff.icon.Length == 0 || parent == null || BattleControl.battleUIExt is not { } screen) return;
        var label = Kept.Labels.TryPop(out var idle) ? idle : UiFactory.Current.Create<BuffShow>(BuffShow.URL);
        screen.m_figureBox.AddChild(label);
        label.SetXY(x + width / 2 - label.width / 2, y + 100 - buffShows.Count * LabelStep);
        buffShows.Add(label);
        label.Init(buff, () =>
        {
            buffShows.Remove(label);
            label.RemoveFromParent();
            Kept.Labels.Push(label);
        });
    }

    private void Fade(float to)
    {
        tweener?.Kill();
        alpha = 1 - to;
        tweener = TweenFade(to, .3);
    }
}

/// <summary>A number or a word over a fighter.</summary>
public partial class InjuryFiguresExt
{
    private Action? onFinish;

    public void SetValue(WordStatus status, float value, Action onFinish)
    {
        this.onFinish = onFinish;
        m_WordStatus.selectedIndex = (int)status;
        string number = MathF.Round(MathF.Abs(value)).ToString("0", System.Globalization.CultureInfo.InvariantCulture);
        m_value.text = status switch
        {
            WordStatus.Treat or WordStatus.TreatCrt => "+" + number,
            WordStatus.Def => "抵抗",
            WordStatus.Avd => "闪避",
            WordStatus.Immune => "免疫",
            _ => number,
        };
        m_body.alpha = 1;
        m_body.SetXY(0, 0);
        (status switch { WordStatus.HurtCrt => m_HurtCrt, WordStatus.Hurt => m_Hurt, _ => m_Treat }).Play(End);
    }

    public void End()
    {
        var finished = onFinish;
        onFinish = null;
        foreach (var transition in Transitions) transition.Stop();
        finished?.Invoke();
    }
}

/// <summary>The icon and a short word of a buff that somebody has got.</summary>
public partial class BuffShow
{
    private Action? onFinish;

    public void Init(BuffInfo buff, Action onFinish)
    {
        this.onFinish = onFinish;
        m_icon.icon = buff.icon;
        m_title.text = buff.notice;
        m_show.Play(End);
    }

    public void End()
    {
        var finished = onFinish;
        onFinish = null;
        m_show.Stop();
        finished?.Invoke();
    }
}
