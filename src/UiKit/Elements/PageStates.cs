using Toybox.UiKit.Layout;

namespace Toybox.UiKit;

/// <summary>What a page of a controller can change in an element.</summary>
internal enum ElementProperty
{
    Place, Size, Scale, Turn, Alpha, Greyed, Touchable, Color, Text, Title, Icon, Url, Style, FontSize, State, Selected, Value, Param, Pages,
}

public partial class UiObject
{
    internal PageStates? PageStates;
}

/// <summary>
/// What the pages of controllers make of one element. When code changes such a thing itself, that holds for the page on
/// which it did so.
/// </summary>
internal sealed class PageStates(UiObject element)
{
    private readonly List<PageState> cases = [];
    private readonly Dictionary<ElementProperty, object> usual = [];
    private Condition[] show = [];

    public bool Shows { get; private set; } = true;
    public bool IsApplying { get; set; }
    public double TweenSeconds { get; set; }

    public void ShowOn(Condition[] conditions)
    {
        show = conditions;
        Shows = Array.TrueForAll(show, condition => condition.Holds);
    }

    public void Add(Condition[] conditions, Dictionary<ElementProperty, object> looks)
    {
        cases.Add(new(conditions, looks));
        foreach (var look in looks.Keys) usual.TryAdd(look, ElementProperties.Get(element, look));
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
        foreach (var look in usual.Keys) Set(look, (Active(look)?.Values ?? usual)[look], changed != null);
        IsApplying = false;
    }

    public void Remember(ElementProperty look)
    {
        if (!IsApplying && usual.ContainsKey(look)) (Active(look)?.Values ?? usual)[look] = ElementProperties.Get(element, look);
    }

    /// <summary>All pages move along. Until the caller resets <see cref="IsApplying"/>, changes are not remembered.</summary>
    public void MoveAll(float dx, float dy, float growX, float growY)
    {
        IsApplying = true;
        foreach (var looks in cases.Select(each => each.Values).Append(usual))
        {
            if (looks.TryGetValue(ElementProperty.Place, out object? place)) looks[ElementProperty.Place] = (Vector2)place + new Vector2(dx, dy);
            if (looks.TryGetValue(ElementProperty.Size, out object? size)) looks[ElementProperty.Size] = (Vector2)size + new Vector2(growX, growY);
        }
    }

    private PageState? Active(ElementProperty look) =>
        cases.FindLast(each => each.Values.ContainsKey(look) && Array.TrueForAll(each.Conditions, condition => condition.Holds));

    private void Set(ElementProperty look, object value, bool mayMove)
    {
        object now = ElementProperties.Get(element, look);
        if (now.Equals(value)) return;
        if (TweenSeconds <= 0 || !mayMove || !element.IsOnStage || look > ElementProperty.Alpha)
        {
            ElementProperties.Set(element, look, value);
            return;
        }
        if (motions.Remove(look, out var running)) running.Kill();
        motions[look] = Tween.Run(0, 1, TweenSeconds, share =>
        {
            IsApplying = true;
            ElementProperties.Set(element, look,
                now is Vector2 from ? Vector2.Lerp(from, (Vector2)value, share) : float.Lerp((float)now, (float)value, share));
            IsApplying = false;
        }).Unscaled();
    }

    private readonly Dictionary<ElementProperty, Tween> motions = [];

    private static bool Names(Condition[] conditions, Controller controller) =>
        Array.Exists(conditions, condition => condition.Controller == controller);

    private sealed record PageState(Condition[] Conditions, Dictionary<ElementProperty, object> Values);
}

/// <summary>The controller stands on one of these pages.</summary>
internal readonly record struct Condition(Controller Controller, string[] Pages)
{
    public bool Holds => Array.IndexOf(Pages, Controller.selectedPage) >= 0;

    public static Condition[] Of(UiComponent owner, string text) =>
        [.. (LayoutValues.Conditions(text) ?? []).Select(part => new Condition(owner.FindController(part.Controller)
            ?? throw new FormatException($"{owner.Path} has no controller \"{part.Controller}\"."), part.Pages))];
}
