/*
 * Lets Gears handle the looks of an element as plain objects: Get boxes the present value of a
 * look, and Set puts such a value back. The two switches have to agree on the type of each look,
 * because Gears passes results of Get on to Set and compares them by Equals. A look that the
 * element's class doesn't have reads as a fixed fallback and is ignored when set.
 */
using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

/// <summary>Elements that can be tinted or have a colour of their own.</summary>
public interface IColored
{
    SKColor? color { get; set; }
}

/// <summary>Elements whose look has a name in the theme.</summary>
public interface IStyled
{
    string style { get; set; }
}

/// <summary>Reads and sets what pages change, by its name.</summary>
internal static class Looks
{
    /// <summary>
    /// Gears.Set calls Equals on what Get returns, so a missing colour needs an object too. It must
    /// not be an SKColor, or Set would apply it as a colour.
    /// </summary>
    private static readonly object NoColor = "";

    /// <summary>
    /// A new Look needs an arm here and a case in Set. Without them, it reads as the text of the
    /// last arm, and setting it does nothing.
    /// </summary>
    public static object Get(UiObject element, Look look) => look switch
    {
        Look.Place => element.xy,
        Look.Size => element.size,
        Look.Scale => element.scale,
        Look.Turn => element.rotation,
        Look.Alpha => element.alpha,
        Look.Greyed => element.greyed,
        Look.Touchable => element.touchable,
        Look.Color => element is IColored { color: { } color } ? color : NoColor,
        Look.Text => element.text,
        Look.Title => element is UiComponent component ? component.title : "",
        Look.Icon => element.icon,
        Look.Url => element is UiLoader loader ? loader.url : "",
        Look.Style => element is IStyled styled ? styled.style : "",
        Look.FontSize => element is UiText text ? text.fontSize : 0f,
        Look.State => element is UiFrame frame ? frame.state : FrameState.Normal,
        Look.Selected => element is UiButton { selected: true },
        Look.Value => element is IValued valued ? (float)valued.value : 0f,
        Look.Param => element is UiFrame frame ? frame.param : "",
        Look.Pages => element is UiComponent owner ? owner.GivenPages : "",
        _ => "",
    };

    public static void Set(UiObject element, Look look, object value)
    {
        switch (look)
        {
            case Look.Place: element.xy = (Vector2)value; break;
            case Look.Size: element.size = (Vector2)value; break;
            case Look.Scale: element.scale = (Vector2)value; break;
            case Look.Turn: element.rotation = (float)value; break;
            case Look.Alpha: element.alpha = (float)value; break;
            case Look.Greyed: element.greyed = (bool)value; break;
            case Look.Touchable: element.touchable = (bool)value; break;
            case Look.Color: if (element is IColored colored) colored.color = value as SKColor?; break;
            case Look.Text: element.text = (string)value; break;
            case Look.Title: if (element is UiComponent component) component.title = (string)value; break;
            case Look.Icon: element.icon = (string)value; break;
            case Look.Url: if (element is UiLoader loader) loader.url = (string)value; break;
            case Look.Style: if (element is IStyled styled) styled.style = (string)value; break;
            // Only a boxed float fits. An int 24 would throw, though not on other elements, as the
            // type test comes first.
            case Look.FontSize: if (element is UiText text) text.fontSize = (float)value; break;
            case Look.State: if (element is UiFrame frame) frame.state = (FrameState)value; break;
            case Look.Selected: if (element is UiButton button) button.selected = (bool)value; break;
            // The float widens to double without loss, but Get narrows when reading: a double .1
            // comes back as .1f, which is about .1000000015.
            case Look.Value: if (element is IValued valued) valued.value = (float)value; break;
            case Look.Param: if (element is UiFrame bar) bar.param = (string)value; break;
            case Look.Pages: if (element is UiComponent owner) owner.SetPages((string)value); break;
        }
    }
}

/// <summary>Elements with a value between two ends.</summary>
public interface IValued
{
    /// <summary>
    /// Looks.Set passes a value on without comparing it with these two ends.
    /// </summary>
    double min { get; set; }
    double max { get; set; }
    double value { get; set; }
}
