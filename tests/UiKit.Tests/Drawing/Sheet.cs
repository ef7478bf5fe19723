using System.Runtime.CompilerServices;
using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit.Tests.Drawing;

/// <summary>A page of drawn styles that is saved as a picture. The test fails if a part isn't visible on it.</summary>
internal sealed class Sheet : IDisposable
{
    private readonly SKSurface surface;
    private readonly SortedSet<string> unseen = new(StringComparer.Ordinal);

    public Sheet(int width = 720, int height = 1280)
    {
        float scale = Theme.Current.PixelScale;
        surface = SKSurface.Create(new SKImageInfo((int)(width * scale), (int)(height * scale)));
        surface.Canvas.Scale(scale);
    }

    public SKCanvas Canvas => surface.Canvas;

    public void Page(string title, string subtitle)
    {
        using var ground = new SKPaint
        {
            Shader = SKShader.CreateLinearGradient(new(0, 0), new(0, 1280),
            [new(0xFFFFF6E2), new(0xFFF6DFB8)], SKShaderTileMode.Clamp)
        };
        Canvas.DrawPaint(ground);
        new Theme("<theme><color name='ink' value='2B1733'/><frame name='x'><clouds color='D9A35C .20' to='260'/></frame></theme>", "sheet")
            .Frame("x").Draw(Canvas, new(0, 0, 720, 300));
        Text(title, 24, 36, "text.title", TextAlign.Left, 32);
        Text(subtitle, 696, 37, "text.note", TextAlign.Right, 22);
    }

    public void Frame(string style, float x, float y, float width, float height, FrameState state = FrameState.Normal, string? param = null) =>
        Leaves(style, () => Theme.Current.Frame(Theme.Current.HasFrame(style)
            ? style
            : throw new ArgumentException("There is no frame " + style)).Draw(Canvas, SKRect.Create(x, y, width, height), state, param));

    /// <summary>Draws a text whose line is vertically centred at y.</summary>
    public float Text(string text, float x, float y, TextStyle style, TextAlign align = TextAlign.Center)
    {
        var block = TextBlock.Make(text, style);
        Leaves(text, () => block.Draw(Canvas, x - block.Size.Width * (align == TextAlign.Center ? .5f : align == TextAlign.Right ? 1 : 0),
            y - block.Size.Height / 2));
        return block.Size.Width;
    }

    public float Text(string text, float x, float y, string style, TextAlign align = TextAlign.Center, float size = 0)
    {
        var found = Theme.Current.Text(style);
        return Text(text, x, y, size > 0 ? found with { Size = size } : found, align);
    }

    public void Label(float x, float y, string text) => Text(text, x, y, "text.note", TextAlign.Center, 22);
    public void Heading(float x, float y, string text, float width = 688) => Frame("heading.section", x, y - 20, width, 40, param: text);
    public void Icon(string name, float x, float y, float size, bool grey = false) =>
        Leaves(name, () => Icons.Draw(Canvas, name, SKRect.Create(x, y, size, size), grey: grey));
    public void Red(float x, float y, float radius = 13) => Frame("mark.red", x - radius, y - radius, radius * 2, radius * 2);

    public void Button(float x, float y, float width, float height, string style, string text, float size = 30,
        FrameState state = FrameState.Normal, string icon = "", bool red = false, string sub = "")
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
        if (red) Red(x + width - 6, y + shift.Y + 4);
    }

    public void Cell(float x, float y, float size, string quality, string icon, string count = "", params string[] over)
    {
        Frame("cell", x, y, size, size, param: quality);
        if (icon.Length > 0) Icon(icon, x + size * .15f, y + size * .13f, size * .7f);
        if (count.Length > 0) Text(count, x + size - size * .07f, y + size * .84f, "text.count", TextAlign.Right, Math.Max(21, size * .21f));
        foreach (string style in over) Frame(style, x, y, size, size);
    }

    public void Save(string name, [CallerFilePath] string here = "")
    {
        string folder = Path.Combine(Path.GetDirectoryName(here)!, "../../../artifacts/sheets");
        Directory.CreateDirectory(folder);
        using var image = surface.Snapshot();
        using var data = image.Encode(SKEncodedImageFormat.Png, 100);
        File.WriteAllBytes(Path.Combine(folder, name + ".png"), data.ToArray());
        Assert.Empty(unseen);
    }

    private void Leaves(string part, Action draw)
    {
        using var pixels = surface.PeekPixels();
        byte[] before = pixels.GetPixelSpan().ToArray();
        draw();
        if (pixels.GetPixelSpan().SequenceEqual(before)) unseen.Add(part);
    }

    public void Dispose() => surface.Dispose();
}
