using System.Globalization;
using System.Xml;
using System.Xml.Linq;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>A picture that the game asks for by name and the theme draws as a frame.</summary>
internal sealed record NamedPicture(string Style, string? Param, SKSize Size, int Line)
{
    public static NamedPicture Read(XElement element)
    {
        float Number(string name) => float.TryParse(element.Attribute(name)?.Value, NumberStyles.Float, CultureInfo.InvariantCulture, out float value) ? value : 100;
        return new(element.Attribute("style")?.Value ?? "", element.Attribute("param")?.Value, new(Number("width"), Number("height")), ((IXmlLineInfo)element).LineNumber);
    }
}
