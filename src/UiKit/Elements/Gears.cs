/*
 * Changes one element as the pages of controllers change. Add stores the looks for some conditions
 * and reads the element's usual ones, so it has to come before Apply has changed them. Apply
 * writes the looks that hold now through Looks.Set, and Remember takes over what code changes in
 * between. IsApplying tells these two sources of changes apart: while it is true, Remember stores
 * nothing.
 */
using Toybox.UiKit.Layout;

namespace Toybox.UiKit;

/// <summary>What a page of a controller can change in an element.</summary>
internal enum Look
{
    /// <summary>
    /// The order matters: Gears.Set compares with Alpha, and the entries up to it can move
    /// gradually, so their values must be Vector2 or float.
    /// </summary>
    Place, Size, Scale, Turn, Alpha, Greyed, Touchable, Color, Text, Title, Icon, Url, Style, FontSize, State, Selected, Value, Param, Pages,
}

public partial class UiObject
{
    internal Gears? gears;
}

/// <summary>
/// What the pages of controllers make of one element. When code changes such a thing itself, that holds for the page on
/// which it did so.
/// </summary>
internal sealed class Gears(UiObject element)
{
    private readonly List<Case> cases = [];
    private readonly Dictionary<Look, object> usual = [];
    private Condition[] show = [];

    public bool Shows { get; private set; } = true;
    public bool IsApplying { get; set; }
    public double TweenSeconds { get; set; }

    public void ShowOn(Condition[] conditions)
    {
        show = conditions;
        Shows = Array.TrueForAll(show, condition => condition.Holds);
    }

    public void Add(Condition[] conditions, Dictionary<Look, object> looks)
    {
        // The dictionary isn't copied, so Remember and Shift write into the caller's. TryAdd keeps
        // the first value read, and usual ends up with each look that a case sets, which Apply and
        // Remember rely on.
        cases.Add(new(conditions, looks));
        foreach (var look in looks.Keys) usual.TryAdd(look, Looks.Get(element, look));
    }

    public void Apply(Controller? changed = null)
    {
        if (show.Length > 0 && (changed == null || Names(show, changed)))
        {
            bool before = Shows;
            Shows = Array.TrueForAll(show, condition => condition.Holds);
            if (before != Shows) element.VisibilityChanged();
        }
        if (cases.Count == 0 || changed != null && !cases.Exists(each => Names(each.Conditions, changed))) return;
        IsApplying = true;
        // Without a changed controller, as at the start, the looks are set at once instead of
        // moving.
        foreach (var look in usual.Keys) Set(look, (Active(look)?.Looks ?? usual)[look], changed != null);
        IsApplying = false;
    }

    public void Remember(Look look)
    {
        if (!IsApplying && usual.ContainsKey(look)) (Active(look)?.Looks ?? usual)[look] = Looks.Get(element, look);
    }

    /// <summary>All pages move along. Until the caller resets <see cref="IsApplying"/>, changes are not remembered.</summary>
    public void Shift(float dx, float dy, float growX, float growY)
    {
        IsApplying = true;
        foreach (var looks in cases.Select(each => each.Looks).Append(usual))
        {
            if (looks.TryGetValue(Look.Place, out object? place)) looks[Look.Place] = (Vector2)place + new Vector2(dx, dy);
            if (looks.TryGetValue(Look.Size, out object? size)) looks[Look.Size] = (Vector2)size + new Vector2(growX, growY);
        }
    }

    /// <summary>
    /// Each look is resolved on its own, and the case added last wins: if two cases hold and set
    /// Alpha to .5 and then .2, it becomes .2, while a Turn that only the first one sets still
    /// counts.
    /// </summary>
    private Case? Active(Look look) =>
        cases.FindLast(each => each.Looks.ContainsKey(look) && Array.TrueForAll(each.Conditions, condition => condition.Holds));

    private void Set(Look look, object value, bool mayMove)
    {
        object now = Looks.Get(element, look);
        if (now.Equals(value)) return;
        if (TweenSeconds <= 0 || !mayMove || !element.onStage || look > Look.Alpha)
        {
            Looks.Set(element, look, value);
            return;
        }
        // Two motions must not write the same look. The new one starts from the value read above:
        // if Alpha is stopped at .4 on its way from 1 to 0, it goes back to 1 from .4.
        if (motions.Remove(look, out var running)) running.Kill();
        motions[look] = Tween.Run(0, 1, TweenSeconds, share =>
        {
            IsApplying = true;
            Looks.Set(element, look, now is Vector2 from ? Vector2.Lerp(from, (Vector2)value, share) : float.Lerp((float)now, (float)value, share));
            IsApplying = false;
        }).Unscaled();
    }

    private readonly Dictionary<Look, Tween> motions = [];

    private static bool Names(Condition[] conditions, Controller controller) =>
        Array.Exists(conditions, condition => condition.Controller == controller);

    private sealed record Case(Condition[] Conditions, Dictionary<Look, object> Looks);
}

/// <summary>The controller stands on one of these pages.</summary>
internal readonly record struct Condition(Controller Controller, string[] Pages)
{
    public bool Holds => Array.IndexOf(Pages, Controller.selectedPage) >= 0;

    /// <summary>
    /// An unknown controller throws here and not later in Holds, because the array is filled at
    /// once. If the parser returns null, the array is empty, and TrueForAll counts that as
    /// fulfilled.
    /// </summary>
    public static Condition[] Of(UiComponent owner, string text) =>
        [.. (LayoutValues.Conditions(text) ?? []).Select(part => new Condition(owner.GetController(part.Controller)
            ?? throw new FormatException($"{owner.Path} has no controller \"{part.Controller}\"."), part.Pages))];
}
