using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>A text that was laid out once. It can be measured and drawn, and finds caret positions.</summary>
public sealed class TextBlock
{
    // The distance from the middle of a line to the baseline, as a share of the font size.
    private const float Baseline = .365f;

    private readonly TextStyle style;
    private readonly TextOptions options;
    private readonly TextMarkup? markup;
    private readonly TextLayout layout;
    private readonly int length;
    private readonly List<SKRect> missing = [];
    private SKTextBlob? all;
    private List<(SKColor? Color, SKTextBlob Blob)>? parts;

    private TextBlock(string text, TextStyle style, TextOptions options)
    {
        (this.style, this.options, length) = (style, options, text.Length);
        markup = options.Rich && text.AsSpan().IndexOfAny('[', '<') >= 0 ? TextMarkup.Parse(text) : null;
        var images = markup?.Images ?? [];
        for (int i = 0; i < images.Count; i++) images[i] = WithSize(images[i]);
        layout = new(markup?.Text ?? text, images, style, options);
        Size = new(layout.Width, layout.Height);
    }

    /// <summary>The size of the text; available without drawing.</summary>
    public SKSize Size { get; }
    /// <summary>How far outline and drop reach beyond the block on every side.</summary>
    public float Reach => style.Outline + style.Drop + style.Weight + style.Slant * style.Size / 2;
    /// <summary>True if the text was cut off because there was too little space.</summary>
    public bool IsCut => layout.Lines.Exists(static line => line.Cut);
    public int LineCount => layout.Lines.Count;

    public static TextBlock Make(string text, TextStyle style, TextOptions? options = null) => new(text, style, options ?? TextOptions.Default);

    /// <summary>Draws the text with its upper left corner at this position.</summary>
    public void Draw(SKCanvas canvas, float x, float y)
    {
        if (parts == null) Build();
        var paints = TextPaints.Current;
        float stroke = style.Weight * layout.Scale, outline = style.Outline * layout.Scale;
        if (all != null && outline > 0)
        {
            var edge = paints.Plain(style.EdgeColor, outline * 2 + stroke);
            if (style.Drop > 0) canvas.DrawText(all, x, y + style.Drop * layout.Scale, edge);
            canvas.DrawText(all, x, y, edge);
        }
        foreach (var (color, blob) in parts!)
            if (color == null && style.ColorBelow is { } below) DrawGradient(canvas, x, y, blob, below, stroke);
            else canvas.DrawText(blob, x, y, paints.Plain(color ?? style.Color, stroke));
        foreach (var box in missing) canvas.DrawRect(SKRect.Create(x + box.Left, y + box.Top, box.Width, box.Height), paints.Plain(style.Color, 0));
        if (markup is { Images.Count: > 0 }) DrawImages(canvas, x, y);
    }

    /// <summary>The caret index that is nearest to a point.</summary>
    public int IndexAt(SKPoint point)
    {
        int row = layout.Lines.FindIndex(line => point.Y < line.Top + line.Height);
        var line = layout.Lines[row < 0 ? ^1 : row];
        float x = line.X;
        for (int i = line.First; i < line.End;)
        {
            int next = i + 1;
            float width = layout.Cells[i].Advance;
            while (next < line.End && layout.Cells[next].Joined) width += layout.Cells[next++].Advance;
            if (point.X < x + width * layout.Scale / 2) return SourceOf(i);
            x += width * layout.Scale;
            i = next;
        }
        return SourceOf(line.End);
    }

    /// <summary>The place of the caret before the character at this index: a box without width.</summary>
    public SKRect CaretAt(int index)
    {
        int cell = CellOf(index);
        var line = layout.Lines[Math.Max(0, layout.Lines.FindLastIndex(line => line.First <= cell))];
        float x = XOf(line, cell);
        return new(x, line.Top, x, line.Top + line.Height);
    }

    /// <summary>The boxes that cover the characters from one index to before another, one for each line.</summary>
    public IEnumerable<SKRect> Range(int from, int to)
    {
        (int first, int end) = (CellOf(Math.Min(from, to)), CellOf(Math.Max(from, to)));
        foreach (var line in layout.Lines)
            if (first < line.End && end > line.First)
                yield return new(XOf(line, Math.Max(first, line.First)), line.Top, XOf(line, Math.Min(end, line.End)), line.Top + line.Height);
    }

    private float XOf(TextLine line, int cell)
    {
        float width = 0;
        for (int i = line.First; i < Math.Min(cell, line.End); i++) width += layout.Cells[i].Advance;
        return line.X + width * layout.Scale;
    }

    private int SourceOf(int cell)
    {
        if (cell >= layout.Cells.Length) return length;
        return markup?.Sources[layout.Cells[cell].Index] ?? layout.Cells[cell].Index;
    }

    private int CellOf(int index)
    {
        int cell = 0;
        while (cell < layout.Cells.Length && SourceOf(cell) < index) cell++;
        while (cell > 0 && cell < layout.Cells.Length && layout.Cells[cell].Joined) cell--;
        return cell;
    }

    private InlineImage WithSize(InlineImage image)
    {
        if (image.Width > 0 && image.Height > 0) return image;
        var own = options.ImageSize?.Invoke(image.Address) ?? new(style.Size, style.Size);
        return image with { Width = image.Width > 0 ? image.Width : own.Width, Height = image.Height > 0 ? image.Height : own.Height };
    }

    private void Build()
    {
        parts = [];
        using var whole = new SKTextBlobBuilder();
        using var one = new SKTextBlobBuilder();
        SKColor? color = null;
        bool coloured = markup is { Colors.Count: > 0 };
        int nextColor = 0;
        var run = new GlyphRun(Fonts.Current, style.Size * layout.Scale, style.Slant, whole, coloured ? one : null);
        foreach (var line in layout.Lines)
        {
            float x = line.X, baseline = line.Top + line.Height / 2 + style.Size * layout.Scale * Baseline;
            for (int i = line.First; i <= line.End; i++)
            {
                if (i == line.End && !line.Cut) break;
                var cell = i == line.End ? layout.Dots : layout.Cells[i];
                while (coloured && i < line.End && nextColor < markup!.Colors.Count && markup.Colors[nextColor].From <= cell.Index)
                {
                    run.Flush();
                    if (one.Build() is { } done) parts.Add((color, done));
                    color = markup.Colors[nextColor++].Color is { } marked ? Theme.Current.Translate(marked, style.Background) : null;
                }
                if (cell.Glyph is { Face: < 0, Advance: > 0 }) missing.Add(BoxFor(cell, x, baseline));
                else if (cell.Image < 0) run.Add(cell.Glyph, x, baseline);
                x += cell.Advance * layout.Scale;
            }
        }
        run.Flush();
        all = whole.Build();
        if ((coloured ? one.Build() : all) is { } rest) parts.Add((color, rest));
    }

    /// <summary>The box that is drawn for a character that no font has.</summary>
    private SKRect BoxFor(TextCell cell, float x, float baseline)
    {
        float size = style.Size * layout.Scale;
        return new(x + size * .1f, baseline - size * .7f, x + cell.Advance * layout.Scale - size * .1f, baseline);
    }

    private void DrawGradient(SKCanvas canvas, float x, float y, SKTextBlob blob, SKColor below, float stroke)
    {
        int saved = canvas.Save();
        canvas.Translate(x, y);
        canvas.DrawText(blob, 0, 0, TextPaints.Current.Gradient(style.Color, below, stroke, style.Size * layout.Scale, layout.Lines[0].Height));
        canvas.RestoreToCount(saved);
    }

    private void DrawImages(SKCanvas canvas, float x, float y)
    {
        foreach (var line in layout.Lines)
        {
            float left = x + line.X;
            for (int i = line.First; i < line.End; i++)
            {
                var cell = layout.Cells[i];
                float width = cell.Advance * layout.Scale;
                if (cell.Image >= 0)
                {
                    var image = markup!.Images[cell.Image];
                    float top = y + line.Top + (line.Height - image.Height * layout.Scale) / 2;
                    var place = new SKRect(left, top, left + width, top + image.Height * layout.Scale);
                    if (options.DrawImage is { } draw) draw(canvas, image.Address, place);
                    else Icons.Draw(canvas, image.Address[(image.Address.LastIndexOf('/') + 1)..], place);
                }
                left += width;
            }
        }
    }
}
