using System.Runtime.CompilerServices;
using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit.Tests.Drawing;

/// <summary>
/// A picture on which tests draw styles of the theme, to look at them. The test fails if something that was drawn isn't visible. Positions and
/// sizes are in canvas pixels.
/// </summary>
internal sealed class Sheet : IDisposable
{
    private readonly SKSurface surface;
    /// <summary>The styles, texts and icons that have changed no pixel.</summary>
    private readonly SortedSet<string> invisibleParts = new(StringComparer.Ordinal);

    public Sheet(int width = 720, int height = 1280)
    {
        float scale = Theme.Current.PixelScale;
        surface = SKSurface.Create(new SKImageInfo((int)(width * scale), (int)(height * scale)));
        surface.Canvas.Scale(scale);
    }

    public SKCanvas Canvas => surface.Canvas;

    /// <summary>Draws the background and the titles of a page.</summary>
    public void Page(string title, string subtitle)
    {
        using var background = new SKPaint
        {
            Shader = SKShader.CreateLinearGradient(new(0, 0), new(0, 1280), [new(0xFFFFF6E2), new(0xFFF6DFB8)], SKShaderTileMode.Clamp)
        };
        Canvas.DrawPaint(background);
        const string Clouds = "<theme><color name='ink' value='2B1733'/><frame name='clouds'><clouds color='D9A35C .20' to='260'/></frame></theme>";
        new Theme(Clouds, "sheet").Frame("clouds").Draw(Canvas, new(0, 0, 720, 300));
        Text(title, 24, 36, "text.title", TextAlign.Left, 32);
        Text(subtitle, 696, 37, "text.note", TextAlign.Right, 22);
    }

    public void Frame(string style, float x, float y, float width, float height, FrameState state = FrameState.Normal, string? param = null)
    {
        if (!Theme.Current.HasFrame(style)) throw new ArgumentException("There is no frame " + style);
        DrawVisibly(style, () => Theme.Current.Frame(style).Draw(Canvas, SKRect.Create(x, y, width, height), state, param));
    }

    /// <summary>Draws a line of text. x is its left end, middle or right end, depending on the alignment, and y the middle of its height.</summary>
    /// <returns>The width of the text.</returns>
    public float Text(string text, float x, float y, TextStyle style, TextAlign align = TextAlign.Center)
    {
        var block = TextBlock.Make(text, style);
        float alignment = align switch { TextAlign.Center => .5f, TextAlign.Right => 1, _ => 0 };
        DrawVisibly(text, () => block.Draw(Canvas, x - block.Size.Width * alignment, y - block.Size.Height / 2));
        return block.Size.Width;
    }

    /// <summary>The same with the name of a style and, if it isn't 0, another font size.</summary>
    public float Text(string text, float x, float y, string style, TextAlign align = TextAlign.Center, float size = 0)
    {
        var textStyle = Theme.Current.Text(style);
        return Text(text, x, y, size > 0 ? textStyle with { Size = size } : textStyle, align);
    }

    /// <summary>Draws a small text around this point.</summary>
    public void Label(float x, float y, string text) => Text(text, x, y, "text.note", TextAlign.Center, 22);
    public void Heading(float x, float y, string text, float width = 688) => Frame("heading.section", x, y - 20, width, 40, param: text);
    public void Icon(string name, float x, float y, float size, bool grey = false) =>
        DrawVisibly(name, () => Icons.Draw(Canvas, name, SKRect.Create(x, y, size, size), grey: grey));
    /// <summary>Draws a red dot around this point.</summary>
    public void RedDot(float x, float y, float radius = 13) => Frame("mark.red", x - radius, y - radius, radius * 2, radius * 2);

    /// <param name="size">The font size.</param>
    /// <param name="sub">A smaller text in a second line.</param>
    public void Button(float x, float y, float width, float height, string style, string text, float size = 30,
        FrameState state = FrameState.Normal, string icon = "", bool redDot = false, string sub = "")
    {
        var frame = Theme.Current.Frame(style);
        frame.Draw(Canvas, SKRect.Create(x, y, width, height), state);
        var shift = frame.Shift(state);
        var caption = frame.Caption(state)! with { Size = size };
        float middle = y + shift.Y + (height - frame.Padding.Bottom + frame.Padding.Top) / 2;
        if (sub.Length > 0)
        {
            Text(sub, x + width / 2, middle + size * .62f, caption with { Size = 22 });
            middle -= size * .36f;
        }
        var content = IconText.Make(icon, text, caption);
        content.Draw(Canvas, x + (width - content.Size.Width) / 2, middle - content.Size.Height / 2, state == FrameState.Off && icon != "lock");
        if (redDot) RedDot(x + width - 6, y + shift.Y + 4);
    }

    /// <summary>Draws the cell of an item.</summary>
    /// <param name="quality">"q1" to "q7".</param>
    /// <param name="framesAbove">Styles that are drawn over the item, such as "cell.locked".</param>
    public void Cell(float x, float y, float size, string quality, string icon, string count = "", params string[] framesAbove)
    {
        Frame("cell", x, y, size, size, param: quality);
        if (icon.Length > 0) Icon(icon, x + size * .15f, y + size * .13f, size * .7f);
        if (count.Length > 0) Text(count, x + size - size * .07f, y + size * .84f, "text.count", TextAlign.Right, Math.Max(21, size * .21f));
        foreach (string style in framesAbove) Frame(style, x, y, size, size);
    }

    /// <summary>Saves the picture in artifacts/sheets, and fails if a part isn't visible.</summary>
    public void Save(string name, [CallerFilePath] string thisFile = "")
    {
        string folder = Path.Combine(Path.GetDirectoryName(thisFile)!, "../../../artifacts/sheets");
        Directory.CreateDirectory(folder);
        using var image = surface.Snapshot();
        using var data = image.Encode(SKEncodedImageFormat.Png, quality: 100);
        File.WriteAllBytes(Path.Combine(folder, name + ".png"), data.ToArray());
        Assert.Empty(invisibleParts);
    }

    /// <summary>Draws a part, and notes it if that has changed no pixel.</summary>
    private void DrawVisibly(string part, Action draw)
    {
        using var pixels = surface.PeekPixels();
        byte[] before = pixels.GetPixelSpan().ToArray();
        draw();
        if (pixels.GetPixelSpan().SequenceEqual(before)) invisibleParts.Add(part);
    }

    public void Dispose() => surface.Dispose();
}
