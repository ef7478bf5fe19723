using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>A text with an icon before it, for the buttons on the sheets of these tests.</summary>
public sealed class IconText
{
    // Relative to the font size.
    private const float RelativeIconSize = 1.45f;
    // Icons have an empty margin. Without this correction, icon and text together would look shifted to the right.
    private const float IconMargin = 4;

    private readonly string icon;
    private readonly TextBlock text;
    private readonly float iconSize;

    private IconText(string icon, string text, TextStyle style)
    {
        this.icon = icon;
        this.text = TextBlock.Make(text, style);
        iconSize = icon.Length > 0 ? style.Size * RelativeIconSize : 0;
        Size = new(iconSize + this.text.Size.Width, Math.Max(iconSize, this.text.Size.Height));
    }

    public SKSize Size { get; }

    public static IconText Make(string icon, string text, TextStyle style) => new(icon, text, style);

    /// <summary>Draws the icon and the text with their upper left corner at this position.</summary>
    public void Draw(SKCanvas canvas, float x, float y, bool greyIcon = false)
    {
        var iconBox = SKRect.Create(x - IconMargin, y + (Size.Height - iconSize) / 2, iconSize, iconSize);
        if (iconSize > 0) Icons.Draw(canvas, icon, iconBox, grey: greyIcon);
        text.Draw(canvas, x + iconSize, y + (Size.Height - text.Size.Height) / 2);
    }
}
