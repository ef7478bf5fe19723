using System.Globalization;
using System.Xml;
using System.Xml.Linq;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>
/// A picture that the theme defines under a name of its own: either a frame with an argument, or an icon, which can be grey. The size is the
/// one at which it is meant to be shown.
/// </summary>
internal sealed record NamedPicture(string? Style, string? Param, string? Icon, bool Grey, SKSize Size)
{
    public static NamedPicture Read(XElement element)
    {
        const float DefaultLength = 100;
        string? Text(string name) => element.Attribute(name)?.Value;
        float Length(string name) =>
            float.TryParse(Text(name), NumberStyles.Float, CultureInfo.InvariantCulture, out float value) ? value : DefaultLength;
        return new(Text("style"), Text("param"), Text("icon"), Text("grey") == "yes", new(Length("width"), Length("height")));
    }
}
