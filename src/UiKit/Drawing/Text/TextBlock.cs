using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>
/// A text whose characters have been arranged in lines. It can be measured and drawn, and finds positions for a caret. Its layout consists of
/// cells, one for each character or image.
/// </summary>
public sealed class TextBlock
{
    // The distance from the middle of a line to its baseline, relative to the font size.
    private const float BaselineOffset = .365f;

    private readonly TextStyle style;
    private readonly TextOptions options;
    private readonly TextMarkup? markup;
    private readonly TextLayout layout;
    /// <summary>The length of the text with its markup.</summary>
    private readonly int sourceLength;
    /// <summary>Boxes that are drawn for characters that no font has.</summary>
    private readonly List<SKRect> missingCharacters = [];
    // Created when the text is first drawn: all letters, for the outline, and the letters of each colour; null = the colour of the style.
    private SKTextBlob? allLetters;
    private List<(SKColor? Color, SKTextBlob Letters)>? coloredParts;

    private TextBlock(string text, TextStyle style, TextOptions options)
    {
        (this.style, this.options, sourceLength) = (style, options, text.Length);
        bool mayHaveMarkup = options.Rich && text.AsSpan().IndexOfAny('[', '<') >= 0;
        markup = mayHaveMarkup ? TextMarkup.Parse(text) : null;
        var images = markup?.Images ?? [];
        // Changes the markup's own list, from which DrawImages takes the sizes later.
        for (int i = 0; i < images.Count; i++) images[i] = WithSize(images[i]);
        layout = new(markup?.Text ?? text, images, style, options);
        Size = new(layout.Width, layout.Height);
    }

    public SKSize Size { get; }
    /// <summary>How far the outline and the shadow can extend beyond the block on each side.</summary>
    public float Reach => style.Outline + style.Drop + style.Weight + style.Slant * style.Size / 2;
    /// <summary>Whether a part of the text is missing because there was too little space.</summary>
    public bool IsCut => layout.Lines.Exists(static line => line.IsCut);
    public int LineCount => layout.Lines.Count;

    public static TextBlock Make(string text, TextStyle style, TextOptions? options = null) => new(text, style, options ?? TextOptions.Default);

    /// <summary>Draws the text with its upper left corner at this position.</summary>
    public void Draw(SKCanvas canvas, float x, float y)
    {
        if (coloredParts == null) CreateLetters();
        var paints = TextPaints.Current;
        float stroke = style.Weight * layout.Scale, outline = style.Outline * layout.Scale;
        if (allLetters != null && outline > 0)
        {
            // A stroke extends half of its width to each side.
            var edge = paints.Plain(style.EdgeColor, outline * 2 + stroke);
            if (style.Drop > 0) canvas.DrawText(allLetters, x, y + style.Drop * layout.Scale, edge);
            canvas.DrawText(allLetters, x, y, edge);
        }
        foreach (var (color, letters) in coloredParts!)
            if (color == null && style.ColorBelow is { } colorBelow) DrawGradient(canvas, x, y, letters, colorBelow, stroke);
            else canvas.DrawText(letters, x, y, paints.Plain(color ?? style.Color, stroke));
        foreach (var box in missingCharacters)
            canvas.DrawRect(SKRect.Create(x + box.Left, y + box.Top, box.Width, box.Height), paints.Plain(style.Color, stroke: 0));
        if (markup is { Images.Count: > 0 }) DrawImages(canvas, x, y);
    }

    // ---- the caret: its index counts the characters of the text with markup ----

    /// <summary>The caret index that is nearest to a point.</summary>
    public int IndexAt(SKPoint point)
    {
        int lineIndex = layout.Lines.FindIndex(line => point.Y < line.Top + line.Height);
        var line = layout.Lines[lineIndex < 0 ? ^1 : lineIndex];
        float x = line.X;
        for (int i = line.First; i < line.End;)
        {
            int next = i + 1;
            float width = layout.Cells[i].Advance;
            while (next < line.End && layout.Cells[next].IsJoined) width += layout.Cells[next++].Advance;
            // On the left half of a character, the caret goes before it.
            if (point.X < x + width * layout.Scale / 2) return IndexOfCell(i);
            x += width * layout.Scale;
            i = next;
        }
        return IndexOfCell(line.End);
    }

    /// <summary>The position of the caret before the character at this index: a box without width.</summary>
    public SKRect CaretAt(int index)
    {
        int cell = CellOf(index);
        var line = layout.Lines[Math.Max(0, layout.Lines.FindLastIndex(line => line.First <= cell))];
        float x = XOf(line, cell);
        return new(x, line.Top, x, line.Top + line.Height);
    }

    /// <summary>The boxes around the characters between two caret indexes, one for each line.</summary>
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

    private int IndexOfCell(int cell)
    {
        if (cell >= layout.Cells.Length) return sourceLength;
        int index = layout.Cells[cell].Index;
        return markup == null ? index : markup.SourceIndexes[index];
    }

    private int CellOf(int index)
    {
        int cell = 0;
        while (cell < layout.Cells.Length && IndexOfCell(cell) < index) cell++;
        while (cell > 0 && cell < layout.Cells.Length && layout.Cells[cell].IsJoined) cell--;
        return cell;
    }

    // ---- letters and images ----

    private InlineImage WithSize(InlineImage image)
    {
        if (image.Width > 0 && image.Height > 0) return image;
        var usualSize = options.ImageSize?.Invoke(image.Address) ?? new(style.Size, style.Size);
        return image with
        {
            Width = image.Width > 0 ? image.Width : usualSize.Width,
            Height = image.Height > 0 ? image.Height : usualSize.Height,
        };
    }

    private void CreateLetters()
    {
        coloredParts = [];
        using var wholeText = new SKTextBlobBuilder();
        using var coloredPart = new SKTextBlobBuilder();
        SKColor? color = null;
        bool hasColors = markup is { Colors.Count: > 0 };
        int nextColor = 0;
        var run = new GlyphRun(Fonts.Current, style.Size * layout.Scale, style.Slant, wholeText, hasColors ? coloredPart : null);
        foreach (var line in layout.Lines)
        {
            float x = line.X, baseline = line.Top + line.Height / 2 + style.Size * layout.Scale * BaselineOffset;
            for (int i = line.First; i < line.End; i++)
            {
                var cell = layout.Cells[i];
                while (hasColors && nextColor < markup!.Colors.Count && markup.Colors[nextColor].From <= cell.Index)
                {
                    run.Flush();
                    if (coloredPart.Build() is { } letters) coloredParts.Add((color, letters));
                    var markupColor = markup.Colors[nextColor].Color;
                    color = markupColor == null ? null : Theme.Current.ReadableColor(markupColor.Value, style.Background);
                    nextColor++;
                }
                AddCell(cell);
            }
            if (line.IsCut) AddCell(layout.Ellipsis);

            void AddCell(in TextCell cell)
            {
                bool isMissing = cell.Glyph is { Face: Glyph.NoFace, Advance: > 0 };
                if (isMissing) missingCharacters.Add(BoxForMissing(cell, x, baseline));
                else if (cell.Image == TextCell.NoImage) run.Add(cell.Glyph, x, baseline);
                x += cell.Advance * layout.Scale;
            }
        }
        run.Flush();
        allLetters = wholeText.Build();
        if ((hasColors ? coloredPart.Build() : allLetters) is { } lastPart) coloredParts.Add((color, lastPart));
    }

    private SKRect BoxForMissing(in TextCell cell, float x, float baseline)
    {
        float size = style.Size * layout.Scale;
        return new(x + size * .1f, baseline - size * .7f, x + cell.Advance * layout.Scale - size * .1f, baseline);
    }

    private void DrawGradient(SKCanvas canvas, float x, float y, SKTextBlob letters, SKColor colorBelow, float stroke)
    {
        var paint = TextPaints.Current.Gradient(style.Color, colorBelow, stroke, style.Size * layout.Scale, layout.Lines[0].Height);
        int saved = canvas.Save();
        // The gradient begins at the origin of the canvas, so the canvas is moved and not the text.
        canvas.Translate(x, y);
        canvas.DrawText(letters, 0, 0, paint);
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
                if (cell.Image != TextCell.NoImage)
                {
                    var image = markup!.Images[cell.Image];
                    float height = image.Height * layout.Scale, top = y + line.Top + (line.Height - height) / 2;
                    var box = SKRect.Create(left, top, width, height);
                    if (options.DrawImage is { } draw) draw(canvas, image.Address, box);
                    else Icons.Draw(canvas, Pictures.NameOf(image.Address), box);
                }
                left += width;
            }
        }
    }
}
