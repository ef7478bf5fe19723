using System.Globalization;
using System.Xml;
using System.Xml.Linq;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>A picture that the game asks for by name, and the frame or icon that stands for it.</summary>
internal sealed record NamedPicture(string? Style, string? Param, string? Icon, bool Grey, SKSize Size)
{
    public static NamedPicture Read(XElement element)
    {
        string? Text(string name) => element.Attribute(name)?.Value;
        float Number(string name) => float.TryParse(Text(name), NumberStyles.Float, CultureInfo.InvariantCulture, out float value) ? value : 100;
        return new(Text("style"), Text("param"), Text("icon"), Text("grey") == "yes", new(Number("width"), Number("height")));
    }
}
