/*
 * Reads and writes one property of an element, chosen by an ElementProperty, so that PageStates
 * can keep page values of different types in one dictionary. Get boxes the present value, and Set
 * unboxes a value into the element. Both use the same type for a property, which lets PageStates
 * compare what it reads with what it is about to write. Where only some elements have a property,
 * a type test decides: for the others, Get returns a fixed fallback and Set does nothing.
 */
using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

/// <summary>Elements that can be tinted or have a colour of their own.</summary>
public interface IColored
{
    SKColor? Color { get; set; }
}

/// <summary>Elements with a named style from the theme.</summary>
public interface IStyled
{
    string Style { get; set; }
}

/// <summary>Gets and sets the properties of elements that pages can change.</summary>
internal static class ElementProperties
{
    // Stands for the colour null, because values can't be null. Set turns it into null again, as it isn't an SKColor.
    private static readonly object NoColor = "";

    /// <summary>
    /// PageStates.Add takes its defaults from here, Remember stores the result for the current
    /// page, and PageStates.Set compares it by Equals. A boxed float never equals a boxed double,
    /// so the double of IValued is narrowed to the float that Set expects.
    /// </summary>
    public static object Get(UiObject element, ElementProperty property) => property switch
    {
        ElementProperty.Place => element.Position,
        ElementProperty.Size => element.Size,
        ElementProperty.Scale => element.scale,
        ElementProperty.Turn => element.Rotation,
        ElementProperty.Alpha => element.alpha,
        ElementProperty.Greyed => element.greyed,
        ElementProperty.Touchable => element.touchable,
        ElementProperty.Color => element is IColored { Color: { } color } ? color : NoColor,
        ElementProperty.Text => element.text,
        ElementProperty.Title => element is UiComponent component ? component.title : "",
        ElementProperty.Icon => element.icon,
        ElementProperty.Url => element is UiLoader loader ? loader.Url : "",
        ElementProperty.Style => element is IStyled styled ? styled.Style : "",
        ElementProperty.FontSize => element is UiText text ? text.FontSize : 0f,
        ElementProperty.State => element is UiFrame frame ? frame.State : FrameState.Normal,
        ElementProperty.Selected => element is UiButton { selected: true },
        ElementProperty.Value => element is IValued valued ? (float)valued.value : 0f,
        ElementProperty.Param => element is UiFrame frame ? frame.Param : "",
        ElementProperty.Pages => element is UiComponent owner ? owner.LastSetPages : "",
        _ => "",
    };

    /// <summary>
    /// Unboxing needs the exact type: (float)value throws an InvalidCastException for a boxed int 1
    /// or double 1.0. Where a type test comes first, the cast runs only if it succeeds, so a wrong
    /// FontSize goes unnoticed on an element that isn't a UiText.
    /// </summary>
    public static void Set(UiObject element, ElementProperty property, object value)
    {
        switch (property)
        {
            case ElementProperty.Place: element.Position = (Vector2)value; break;
            case ElementProperty.Size: element.Size = (Vector2)value; break;
            case ElementProperty.Scale: element.scale = (Vector2)value; break;
            case ElementProperty.Turn: element.Rotation = (float)value; break;
            case ElementProperty.Alpha: element.alpha = (float)value; break;
            case ElementProperty.Greyed: element.greyed = (bool)value; break;
            case ElementProperty.Touchable: element.touchable = (bool)value; break;
            // Unlike the casts around it, "as" doesn't throw for a value of another type, but
            // clears the colour.
            case ElementProperty.Color: if (element is IColored colored) colored.Color = value as SKColor?; break;
            case ElementProperty.Text: element.text = (string)value; break;
            case ElementProperty.Title: if (element is UiComponent component) component.title = (string)value; break;
            case ElementProperty.Icon: element.icon = (string)value; break;
            case ElementProperty.Url: if (element is UiLoader loader) loader.Url = (string)value; break;
            case ElementProperty.Style: if (element is IStyled styled) styled.Style = (string)value; break;
            case ElementProperty.FontSize: if (element is UiText text) text.FontSize = (float)value; break;
            case ElementProperty.State: if (element is UiFrame frame) frame.State = (FrameState)value; break;
            case ElementProperty.Selected: if (element is UiButton button) button.selected = (bool)value; break;
            case ElementProperty.Value: if (element is IValued valued) valued.value = (float)value; break;
            case ElementProperty.Param: if (element is UiFrame frameWithParam) frameWithParam.Param = (string)value; break;
            // Written by a method but read from LastSetPages; PageStates.Set skips this call if
            // that text already equals the wanted one.
            case ElementProperty.Pages: if (element is UiComponent owner) owner.SetPages((string)value); break;
        }
    }
}

/// <summary>Elements with a value between two ends.</summary>
public interface IValued
{
    /// <summary>
    /// Pages can change only the value, because ElementProperty has no entries for the two ends.
    /// </summary>
    double min { get; set; }
    double max { get; set; }
    double value { get; set; }
}
