using Toybox.UiKit.Layout;

namespace Toybox.UiKit;

/// <summary>What a page of a controller can change in an element.</summary>
internal enum ElementProperty
{
    // The first five can change gradually.
    Place, Size, Scale, Turn, Alpha,
    Greyed, Touchable, Color, Text, Title, Icon, Url, Style, FontSize, State, Selected, Value, Param, Pages,
}

public partial class UiObject
{
    /// <summary>Null if no page changes or hides the element.</summary>
    internal PageStates? PageStates;
}

/// <summary>
/// The values that an element has on each page of its controllers. If code changes such a property, the new value is remembered for the
/// current page.
/// </summary>
internal sealed class PageStates(UiObject element)
{
    private readonly List<PageState> states = [];
    /// <summary>The values on pages that don't set them. They contain every property that any page sets.</summary>
    private readonly Dictionary<ElementProperty, object> defaults = [];
    private Condition[] showConditions = [];

    /// <summary>False while a page hides the element.</summary>
    public bool IsShown { get; private set; } = true;
    /// <summary>While true, changes of the element aren't remembered, because they come from a page and not from code.</summary>
    public bool IsApplying { get; set; }
    /// <summary>How long a gradual change takes; 0 = changes at once.</summary>
    public double TweenSeconds { get; set; }

    public void ShowOn(Condition[] conditions)
    {
        showConditions = conditions;
        IsShown = AreMet(showConditions);
    }

    /// <summary>Adds the values for some pages. Called while the element still has its defaults, because they are remembered here.</summary>
    public void Add(Condition[] conditions, Dictionary<ElementProperty, object> values)
    {
        states.Add(new(conditions, values));
        foreach (var property in values.Keys) defaults.TryAdd(property, ElementProperties.Get(element, property));
    }

    /// <summary>Updates the element after a controller's page has changed, or at the start, with null.</summary>
    public void Apply(Controller? changed = null)
    {
        if (showConditions.Length > 0 && (changed == null || DependOn(showConditions, changed)))
        {
            bool wasShown = IsShown;
            IsShown = AreMet(showConditions);
            if (wasShown != IsShown) element.VisibilityChanged();
        }
        if (states.Count == 0 || changed != null && !states.Exists(state => DependOn(state.Conditions, changed))) return;
        IsApplying = true;
        foreach (var property in defaults.Keys) Set(property, ActiveValues(property)[property], mayAnimate: changed != null);
        IsApplying = false;
    }

    /// <summary>Called after a property of the element was changed. If code has changed it, the current page keeps the new value.</summary>
    public void Remember(ElementProperty property)
    {
        if (!IsApplying && defaults.ContainsKey(property)) ActiveValues(property)[property] = ElementProperties.Get(element, property);
    }

    /// <summary>Changes the remembered positions and sizes of all pages, but not the element itself.</summary>
    public void ShiftAllPages(float dx, float dy, float growX, float growY)
    {
        foreach (var values in states.Select(state => state.Values).Append(defaults))
        {
            if (values.TryGetValue(ElementProperty.Place, out object? place)) values[ElementProperty.Place] = (Vector2)place + new Vector2(dx, dy);
            if (values.TryGetValue(ElementProperty.Size, out object? size)) values[ElementProperty.Size] = (Vector2)size + new Vector2(growX, growY);
        }
    }

    /// <summary>The values that determine this property now: those of the last state that sets it and applies, or the defaults.</summary>
    private Dictionary<ElementProperty, object> ActiveValues(ElementProperty property) =>
        states.FindLast(state => state.Values.ContainsKey(property) && AreMet(state.Conditions))?.Values ?? defaults;

    private void Set(ElementProperty property, object value, bool mayAnimate)
    {
        // Otherwise a change that has just begun would go on after a quick return to the previous page.
        if (tweens.Remove(property, out var running)) running.Kill();
        object current = ElementProperties.Get(element, property);
        if (current.Equals(value)) return;
        bool canChangeGradually = property <= ElementProperty.Alpha;
        if (TweenSeconds <= 0 || !mayAnimate || !element.IsOnStage || !canChangeGradually)
        {
            ElementProperties.Set(element, property, value);
            return;
        }
        tweens[property] = Tween.Run(0, 1, TweenSeconds, progress =>
        {
            IsApplying = true;
            ElementProperties.Set(element, property, Interpolate(current, value, progress));
            IsApplying = false;
        }).Unscaled();
    }

    private readonly Dictionary<ElementProperty, Tween> tweens = [];

    private static object Interpolate(object from, object to, float progress) =>
        from is Vector2 vector ? Vector2.Lerp(vector, (Vector2)to, progress) : float.Lerp((float)from, (float)to, progress);

    private static bool AreMet(Condition[] conditions) => Array.TrueForAll(conditions, static condition => condition.IsMet);

    private static bool DependOn(Condition[] conditions, Controller controller) =>
        Array.Exists(conditions, condition => condition.Controller == controller);

    /// <summary>The values of the element while all these conditions are met.</summary>
    private sealed record PageState(Condition[] Conditions, Dictionary<ElementProperty, object> Values);
}

/// <summary>Is met while the controller is on one of these pages.</summary>
internal readonly record struct Condition(Controller Controller, string[] Pages)
{
    public bool IsMet => Array.IndexOf(Pages, Controller.SelectedPage) >= 0;

    /// <summary>Parses conditions like "tab=bag,gear vip=yes" on controllers of this component.</summary>
    public static Condition[] Of(UiComponent owner, string text)
    {
        var conditions = new List<Condition>();
        foreach (var part in LayoutValues.Conditions(text) ?? [])
        {
            var controller = owner.FindController(part.Controller)
                ?? throw new FormatException($"{owner.Path} has no controller \"{part.Controller}\".");
            conditions.Add(new(controller, part.Pages));
        }
        return [.. conditions];
    }
}
