using SkiaSharp;
using Toybox.Client;

namespace Main;

/// <summary>The health bar over a fighter, with the numbers and words that rise from it.</summary>
public partial class BloodExt
{
    private const float FullWidth = 140, FullHeight = 44;
    private const float Above = 20, NumberStep = 40, NumberAbove = 78, LabelStep = 30, HalfNumber = 76;

    // The space above the highest damage number. It is enough: numbers rise by less than 50 pixels, and their digits don't fill the line.
    private const float NumberRoom = 16;

    // The camp icon covers this share of the bar. A living fighter always has a little more than that.
    private const float Hidden = .14f;

    // When the camera is further away, as while the line-up is arranged, bars are smaller, so that neighbours don't cover each other.
    private const float FullSizeWithin = 92, Smallest = .75f;

    private sealed class Shared
    {
        public readonly Stack<BloodExt> bloodPool = [];

        /// <summary>The random offsets of the numbers use their own dice, so that showing a fight never changes its rolls.</summary>
        public readonly Dice Dice = new(1);
    }

    private readonly List<InjuryFiguresExt> injuryFigures = [];
    private readonly List<BuffShow> buffShows = [];
    private FieldRole? role;
    private Tween? tweener;

    private static Shared Kept => GameContext.Current.Get<Shared>();

    public static BloodExt Create() => Kept.bloodPool.TryPop(out var bar) ? bar : UiFactory.Current.Create<BloodExt>(URL);

    public void Init(FieldRole role)
    {
        this.role = role;
        alpha = 1;
        m_Status.SelectedPage = role.side == TeamSide.OwnSide ? "own" : "enemy";
        m_Race.selectedIndex = role.build.Camp;
        SetColor(true);
        m_level.text = $"{role.build.Level}";
        m_bar.ShowsLoss = false;
        UpdateHp();
        m_bar.ShowsLoss = true;
    }

    public void Recover()
    {
        tweener?.Kill();
        role = null;
        foreach (var figure in injuryFigures.ToArray()) figure.OnFinish();
        foreach (var label in buffShows.ToArray()) label.OnFinish();
        RemoveFromParent();
        Kept.bloodPool.Push(this);
    }

    /// <summary>During an ultimate, only the bars of the fighters who take part are bright.</summary>
    public void SetColor(bool isTop) => m_Color.SelectedPage = isTop ? "White" : "Black";

    public override void OnUpdate()
    {
        UpdateHp();
        UpdatePos();
    }

    /// <summary>Called every frame, because buffs can change the maximum health without a hit.</summary>
    private void UpdateHp()
    {
        if (role == null) return;
        float full = role.prop?[PropType.MaxHp] ?? role.build.Stats[PropType.MaxHp];
        float hp = role.prop?[PropType.Hp] ?? role.build.Hp ?? full;
        m_bar.value = hp > 0 ? Hidden + (1 - Hidden) * MathF.Min(1, hp / full) : 0;
    }

    public void UpdatePos()
    {
        if (role is not { isDead: false }) return;
        var (eye, point) = (BattleControl.Inst.battleCameraControl, role.BloodPoint.WorldPosition);
        var box = BoxAt(eye.ToCanvas(point), Vector3.Distance(eye.Object.WorldPosition, point));
        float size = box.Width / FullWidth;
        SetScale(size, size);
        SetPosition(Math.Clamp(MathF.Round(box.Left), 2, GameScreen.Current.Width - box.Width - 2), MathF.Round(box.Top));
    }

    /// <summary>The area of the canvas that a health bar covers, for a head at this distance from the camera.</summary>
    public static SKRect BoxAt(Vector2 head, float distance)
    {
        float size = Math.Clamp(FullSizeWithin / distance, Smallest, 1);
        return SKRect.Create(head.X - FullWidth * size / 2, head.Y - FullHeight * size / 2 - Above, FullWidth * size, FullHeight * size);
    }

    public void OnDead() => Fade(0);
    public void OnRevive() => Fade(1);

    public void OnDoFigure(WordStatus status, float value)
    {
        if (Parent == null || BattleControl.battleUIExt is not { } screen) return;
        var figure = InjuryFiguresExt.figurePool;
        screen.m_figureBox.AddChild(figure);
        float middle = Math.Clamp(x + width / 2 + Kept.Dice.Range(-20, 20), HalfNumber, GameScreen.Current.Width - HalfNumber);
        figure.SetPosition(middle - figure.width / 2, HeightOfNumber(injuryFigures.Count, y - NumberAbove, screen.BelowBars + NumberRoom));
        injuryFigures.Add(figure);
        figure.SetValue(status, value, OnRemoveFigure);
    }

    /// <summary>Each number is placed above the previous one. When there is no room left at the top, the others go below the first one.</summary>
    public static float HeightOfNumber(int index, float first, float highest)
    {
        first = MathF.Max(first, highest);
        int above = (int)((first - highest) / NumberStep);
        return first - NumberStep * (index <= above ? index : above - index);
    }

    private void OnRemoveFigure(InjuryFiguresExt figure)
    {
        injuryFigures.Remove(figure);
        figure.RemoveFromParent();
        InjuryFiguresExt.figurePool = figure;
    }

    public void OnDoBuffShow(BuffInfo buff)
    {
        if (buff.notice.Length == 0 || buff.icon.Length == 0 || Parent == null || BattleControl.battleUIExt is not { } screen) return;
        var label = BuffShow.buffShowPool;
        screen.m_figureBox.AddChild(label);
        label.SetPosition(x + width / 2 - label.width / 2, y + 100 - buffShows.Count * LabelStep);
        buffShows.Add(label);
        label.Init(buff, OnRemoveBuffShow);
    }

    private void OnRemoveBuffShow(BuffShow label)
    {
        buffShows.Remove(label);
        label.RemoveFromParent();
        BuffShow.buffShowPool = label;
    }

    private void Fade(float to)
    {
        tweener?.Kill();
        alpha = 1 - to;
        tweener = AnimateAlpha(to, .3);
    }
}
