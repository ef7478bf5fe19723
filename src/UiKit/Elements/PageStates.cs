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
/// The values that an element has on each page of its controllers. If code changes such a property, the new value is remembered for the
/// current page.
/// </summary>
internal sealed class PageStates(UiObject element)
{
    private readonly List<PageState> states = [];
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

    public void Add(Condition[] conditions, Dictionary<ElementProperty, object> values)
    {
        states.Add(new(conditions, values));
        foreach (var property in values.Keys) usual.TryAdd(property, ElementProperties.Get(element, property));
    }

    public void Apply(Controller? changed = null)
    {
        if (show.Length > 0 && (changed == null || Names(show, changed)))
        {
            bool before = Shows;
            Shows = Array.TrueForAll(show, condition => condition.Holds);
            if (before != Shows) element.VisibilityChanged();
        }
        if (states.Count == 0 || changed != null && !states.Exists(each => Names(each.Conditions, changed))) return;
        IsApplying = true;
        foreach (var property in usual.Keys) Set(property, (Active(property)?.Values ?? usual)[property], changed != null);
        IsApplying = false;
    }

    public void Remember(ElementProperty property)
    {
        if (!IsApplying && usual.ContainsKey(property)) (Active(property)?.Values ?? usual)[property] = ElementProperties.Get(element, property);
    }

    /// <summary>Moves and resizes the element on all pages. Until the caller resets <see cref="IsApplying"/>, changes are not remembered.</summary>
    public void MoveAll(float dx, float dy, float growX, float growY)
    {
        IsApplying = true;
        foreach (var values in states.Select(each => each.Values).Append(usual))
        {
            if (values.TryGetValue(ElementProperty.Place, out object? place)) values[ElementProperty.Place] = (Vector2)place + new Vector2(dx, dy);
            if (values.TryGetValue(ElementProperty.Size, out object? size)) values[ElementProperty.Size] = (Vector2)size + new Vector2(growX, growY);
        }
    }

    private PageState? Active(ElementProperty property) =>
        states.FindLast(each => each.Values.ContainsKey(property) && Array.TrueForAll(each.Conditions, condition => condition.Holds));

    private void Set(ElementProperty property, object value, bool mayMove)
    {
        object now = ElementProperties.Get(element, property);
        if (now.Equals(value)) return;
        if (TweenSeconds <= 0 || !mayMove || !element.IsOnStage || property > ElementProperty.Alpha)
        {
            ElementProperties.Set(element, property, value);
            return;
        }
        if (motions.Remove(property, out var running)) running.Kill();
        motions[property] = Tween.Run(0, 1, TweenSeconds, share =>
        {
            IsApplying = true;
            ElementProperties.Set(element, property,
                now is Vector2 from ? Vector2.Lerp(from, (Vector2)value, share) : float.Lerp((float)now, (float)value, share));
            IsApplying = false;
        }).Unscaled();
    }

    private readonly Dictionary<ElementProperty, Tween> motions = [];

    private static bool Names(Condition[] conditions, Controller controller) =>
        Array.Exists(conditions, condition => condition.Controller == controller);

    private sealed record PageState(Condition[] Conditions, Dictionary<ElementProperty, object> Values);
}

/// <summary>True while the controller is on one of these pages.</summary>
internal readonly record struct Condition(Controller Controller, string[] Pages)
{
    public bool Holds => Array.IndexOf(Pages, Controller.SelectedPage) >= 0;

    public static Condition[] Of(UiComponent owner, string text) =>
        [.. (LayoutValues.Conditions(text) ?? []).Select(part => new Condition(owner.FindController(part.Controller)
            ?? throw new FormatException($"{owner.Path} has no controller \"{part.Controller}\"."), part.Pages))];
}
