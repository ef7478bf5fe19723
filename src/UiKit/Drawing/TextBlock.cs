using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>A text laid out once: measured, drawn, and asked for carets.</summary>
public sealed class TextBlock
{
    private static readonly SKTypeface face = SKTypeface.FromFile(
        Directory.EnumerateFiles("/usr/share/fonts", "NotoSansCJK-Bold.ttc", SearchOption.AllDirectories).FirstOrDefault() ?? "", 2) ?? SKTypeface.Default;

    private readonly TextStyle style;
    private readonly SKFont font;
    private readonly List<(int Start, string Text)> lines = [];

    private TextBlock(string text, TextStyle style, TextOptions options)
    {
        this.style = style;
        font = new SKFont(face, style.Size) { Subpixel = true };
        int start = 0;
        foreach (string line in (options.SingleLine ? text.Replace('\n', ' ') : text).Split('\n'))
        {
            string rest = line;
            while (options.Wrap && font.MeasureText(rest) > options.MaxWidth && rest.Length > 1)
            {
                int fits = Math.Max(1, font.BreakText(rest, options.MaxWidth));
                lines.Add((start, rest[..fits]));
                start += fits;
                rest = rest[fits..];
            }
            lines.Add((start, rest));
            start += rest.Length + 1;
        }
        Size = new(lines.Max(line => font.MeasureText(line.Text)), lines.Count * LineHeight);
    }

    private float LineHeight => style.Size * style.LineHeight;

    public SKSize Size { get; }
    /// <summary>How far outline and drop reach beyond the block on every side.</summary>
    public float Reach => style.Edge + style.Drop + style.Weight;

    public static TextBlock Make(string text, TextStyle style, TextOptions? options = null) => new(text, style, options ?? TextOptions.Default);

    /// <summary>Draws the text with the upper left corner of its block at this place.</summary>
    public void Draw(SKCanvas canvas, float x, float y)
    {
        using var fill = new SKPaint { IsAntialias = true, Color = style.Color };
        using var edge = new SKPaint { IsAntialias = true, Color = style.EdgeColor, Style = SKPaintStyle.StrokeAndFill, StrokeWidth = style.Edge * 2, StrokeJoin = SKStrokeJoin.Round };
        for (int i = 0; i < lines.Count; i++)
        {
            float baseline = y + (i + .5f) * LineHeight + style.Size * .365f;
            if (style.Edge > 0) canvas.DrawText(lines[i].Text, x, baseline, SKTextAlign.Left, font, edge);
            canvas.DrawText(lines[i].Text, x, baseline, SKTextAlign.Left, font, fill);
        }
    }

    /// <summary>The index in the text of the gap between characters that is nearest to a point of the block.</summary>
    public int IndexAt(SKPoint point)
    {
        var (start, text) = lines[Math.Clamp((int)(point.Y / LineHeight), 0, lines.Count - 1)];
        int i = 0;
        while (i < text.Length && font.MeasureText(text[..i]) + font.MeasureText(text[i..(i + 1)]) / 2 < point.X) i++;
        return start + i;
    }

    /// <summary>The place of the caret before the character at this index: a box without width.</summary>
    public SKRect CaretAt(int index)
    {
        int row = Math.Max(0, lines.FindLastIndex(line => line.Start <= index));
        float x = font.MeasureText(lines[row].Text[..Math.Clamp(index - lines[row].Start, 0, lines[row].Text.Length)]);
        return new(x, row * LineHeight, x, (row + 1) * LineHeight);
    }
}
