using SkiaSharp;
using Toybox.Client;

namespace Main;

/// <summary>The health bar over a fighter, with the numbers and words that rise from it.</summary>
public partial class BloodExt
{
    // All sizes and distances are in pixels of the canvas.
    private const float FullWidth = 140, FullHeight = 44;

    /// <summary>From the fighter's head to the middle of the bar.</summary>
    private const float AboveHead = 20;

    /// <summary>From the bar to its lowest number, and from one number to the next.</summary>
    private const float NumberAbove = 78, NumberStep = 40;

    private const float HalfNumberWidth = 76;

    /// <summary>From the bar down to the lowest label of a buff, and from one label to the next.</summary>
    private const float LabelBelow = 100, LabelStep = 30;

    // The space above the highest damage number. It is enough: numbers rise by less than 50 pixels, and their digits don't fill the line.
    private const float NumberRoom = 16;

    // The camp icon covers this share of the bar. A living fighter always has a little more than that.
    private const float Hidden = .14f;

    // When the camera is further away than this, as while the line-up is arranged, bars are smaller, so that neighbours don't cover each other.
    private const float FullSizeDistance = 92, MinScale = .75f;

    /// <summary>What all health bars of a game share.</summary>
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

    private static Shared SharedData => GameContext.Current.Get<Shared>();

    /// <summary>Takes a health bar from the pool, or creates one.</summary>
    public static BloodExt Create() => SharedData.bloodPool.TryPop(out var bar) ? bar : UiFactory.Current.Create<BloodExt>(URL);

    public void Init(FieldRole role)
    {
        this.role = role;
        alpha = 1;
        m_Status.SelectedPage = role.side == TeamSide.OwnSide ? "own" : "enemy";
        m_Race.selectedIndex = role.build.Camp;
        SetColor(isBright: true);
        m_level.text = $"{role.build.Level}";
        // The health at the start isn't a loss, even if it isn't full.
        m_bar.ShowsLoss = false;
        UpdateHp();
        m_bar.ShowsLoss = true;
    }

    /// <summary>Takes the bar off the screen and returns it to the pool.</summary>
    public void Recover()
    {
        tweener?.Kill();
        role = null;
        foreach (var number in injuryFigures.ToArray()) number.OnFinish();
        foreach (var label in buffShows.ToArray()) label.OnFinish();
        RemoveFromParent();
        SharedData.bloodPool.Push(this);
    }

    /// <summary>During an ultimate, only the bars of the fighters who take part are bright.</summary>
    public void SetColor(bool isBright) => m_Color.SelectedPage = isBright ? "White" : "Black";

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

    /// <summary>Follows the fighter's head, without leaving the screen on the left or right.</summary>
    public void UpdatePos()
    {
        if (role is not { isDead: false }) return;
        var camera = BattleControl.Inst.battleCameraControl;
        var head = role.BloodPoint.WorldPosition;
        var box = BoxAt(camera.ToCanvas(head), Vector3.Distance(camera.Object.WorldPosition, head));
        float scale = box.Width / FullWidth;
        SetScale(scale, scale);
        const float margin = 2;
        float left = Math.Clamp(MathF.Round(box.Left), margin, GameScreen.Current.Width - box.Width - margin);
        SetPosition(left, MathF.Round(box.Top));
    }

    /// <summary>The area of the canvas that a health bar covers, for a head at this distance from the camera.</summary>
    public static SKRect BoxAt(Vector2 head, float distance)
    {
        float scale = Math.Clamp(FullSizeDistance / distance, MinScale, 1);
        float width = FullWidth * scale, height = FullHeight * scale;
        return SKRect.Create(head.X - width / 2, head.Y - height / 2 - AboveHead, width, height);
    }

    public void OnDead() => Fade(to: 0);
    public void OnRevive() => Fade(to: 1);

    /// <summary>Shows a number or a word that rises from the bar.</summary>
    public void OnDoFigure(WordStatus status, float value)
    {
        if (Parent == null || BattleControl.battleUIExt is not { } screen) return;
        // Each read takes another number from the pool; setting the property returns it.
        var number = InjuryFiguresExt.figurePool;
        screen.m_figureBox.AddChild(number);
        float middle = x + width / 2 + SharedData.Dice.Range(-20, 20);
        middle = Math.Clamp(middle, HalfNumberWidth, GameScreen.Current.Width - HalfNumberWidth);
        float top = HeightOfNumber(injuryFigures.Count, first: y - NumberAbove, highest: screen.TurnOrderBottom + NumberRoom);
        number.SetPosition(middle - number.width / 2, top);
        injuryFigures.Add(number);
        number.SetValue(status, value, OnRemoveFigure);
    }

    /// <summary>
    /// The y of a number. Each number is placed above the previous one. When there is no room left at the top, the others go below the first
    /// one.
    /// </summary>
    /// <param name="index">How many numbers the bar already has.</param>
    /// <param name="first">The y of the first number.</param>
    /// <param name="highest">The lowest y that a number may have.</param>
    public static float HeightOfNumber(int index, float first, float highest)
    {
        first = MathF.Max(first, highest);
        int roomAbove = (int)((first - highest) / NumberStep);
        if (index <= roomAbove) return first - NumberStep * index;
        int placesBelow = index - roomAbove;
        return first + NumberStep * placesBelow;
    }

    private void OnRemoveFigure(InjuryFiguresExt number)
    {
        injuryFigures.Remove(number);
        number.RemoveFromParent();
        InjuryFiguresExt.figurePool = number;
    }

    /// <summary>Shows the label of a new buff, if it has one.</summary>
    public void OnDoBuffShow(BuffInfo buff)
    {
        if (buff.notice.Length == 0 || buff.icon.Length == 0 || Parent == null || BattleControl.battleUIExt is not { } screen) return;
        // Works like figurePool above.
        var label = BuffShow.buffShowPool;
        screen.m_figureBox.AddChild(label);
        label.SetPosition(x + width / 2 - label.width / 2, y + LabelBelow - buffShows.Count * LabelStep);
        buffShows.Add(label);
        label.Init(buff, OnRemoveBuffShow);
    }

    private void OnRemoveBuffShow(BuffShow label)
    {
        buffShows.Remove(label);
        label.RemoveFromParent();
        BuffShow.buffShowPool = label;
    }

    /// <param name="to">1 to appear, 0 to disappear.</param>
    private void Fade(float to)
    {
        tweener?.Kill();
        alpha = 1 - to;
        tweener = AnimateAlpha(to, .3);
    }
}
