using System.Globalization;
using System.Text;

namespace Toybox.UiKit.Drawing;

/// <summary>One character or inline image of a text.</summary>
internal struct TextCell
{
    public const int NoImage = -1;

    /// <summary>The index of the character in the text.</summary>
    public int Index;
    public int Codepoint;
    public Glyph Glyph;
    /// <summary>The width.</summary>
    public float Advance;
    /// <summary>Whether it belongs to the previous character, so that there is no caret position or line break between them.</summary>
    public bool IsJoined;
    /// <summary>The index of the inline image.</summary>
    public int Image;
}

/// <summary>The cells from First up to End (not included), and their position.</summary>
internal record struct TextLine(int First, int End, float Width)
{
    public float X;
    public float Top;
    public float Height;
    /// <summary>Whether the line was cut and ends in "…".</summary>
    public bool IsCut;
}

/// <summary>
/// Measures the characters of a text and arranges them in lines. Widths of cells are for the style's font size; those of lines include the
/// <see cref="Scale"/>.
/// </summary>
internal sealed class TextLayout
{
    private const float MinScale = .8f;
    private const float ScaleStep = .05f;
    // Sizes that differ by less are equal, in spite of rounding errors.
    private const float Tolerance = .01f;

    private readonly TextStyle style;
    private readonly TextOptions options;
    private readonly List<InlineImage> images;

    public TextLayout(string text, List<InlineImage> images, TextStyle style, TextOptions options)
    {
        (this.style, this.options, this.images) = (style, options, images);
        Ellipsis = CreateCell('…', text.Length);
        Cells = Measure(text);
        BreakIntoLines();
        if (options.Shrink) ShrinkToFit();
        AlignLines();
    }

    public TextCell[] Cells { get; }
    /// <summary>The "…" at the end of a cut line.</summary>
    public TextCell Ellipsis { get; }
    public List<TextLine> Lines { get; } = [];
    /// <summary>The factor on the style's font size, if the text was made smaller to fit.</summary>
    public float Scale { get; private set; } = 1;
    public float Width => Lines.Max(line => line.Width);
    public float Height => Lines[^1].Top + Lines[^1].Height;

    private TextCell[] Measure(string text)
    {
        var cells = new List<TextCell>(text.Length);
        // In Latin, Chinese, Japanese and Korean texts without combining marks, each char of the string is one character. Such texts can be
        // measured faster.
        bool isSimple = text.All(c => c is < (char)0x300 or >= (char)0x3000 and < (char)0xD800 and not ((char)0x3099 or (char)0x309A));
        int nextImage = 0, nextCharacter = 0;
        for (int i = 0; i < text.Length;)
        {
            bool isJoined = i < nextCharacter;
            if (!isJoined) nextCharacter = i + (isSimple ? 1 : StringInfo.GetNextTextElementLength(text, i));
            Rune.DecodeFromUtf16(text.AsSpan(i), out var rune, out int length);
            bool isSpace = rune.Value == '\t' || options.SingleLine && rune.Value == '\n';
            var cell = CreateCell(isSpace ? ' ' : rune.Value, i);
            cell.IsJoined = isJoined;
            if (rune.Value == TextMarkup.ImagePlaceholder && nextImage < images.Count)
            {
                cell.Image = nextImage;
                cell.Advance = images[nextImage].Width;
                nextImage++;
            }
            cells.Add(cell);
            i += length;
        }
        return [.. cells];
    }

    private TextCell CreateCell(int codepoint, int index)
    {
        var glyph = Fonts.Current.Find(codepoint);
        return new() { Index = index, Codepoint = codepoint, Glyph = glyph, Advance = glyph.Advance * style.Size, Image = TextCell.NoImage };
    }

    private void BreakIntoLines()
    {
        Lines.Clear();
        float maxWidth = options.Wrap ? options.MaxWidth / Scale + Tolerance : float.PositiveInfinity;
        float top = 0;
        int first = 0;
        while (true)
        {
            int end = EndOfLine(first, maxWidth);
            var line = new TextLine(first, end, WidthOf(first, end, maxWidth) * Scale) { Top = top, Height = HeightOf(first, end) * Scale };
            Lines.Add(line);
            top += line.Height;
            if (end >= Cells.Length) return;
            // A line break belongs to no line.
            bool endsWithLineBreak = Cells[end].Codepoint == '\n';
            first = endsWithLineBreak ? end + 1 : end;
        }
    }

    private int EndOfLine(int first, float maxWidth)
    {
        float width = 0;
        int lastPossibleEnd = first;
        for (int i = first; i < Cells.Length; i++)
        {
            ref var cell = ref Cells[i];
            if (cell.Codepoint == '\n') return i;
            if (i > first && !cell.IsJoined && LineRules.MayBreak(Cells[i - 1].Codepoint, cell.Codepoint)) lastPossibleEnd = i;
            width += cell.Advance;
            if (width - LineRules.Overhang(cell.Codepoint) * cell.Advance <= maxWidth) continue;
            if (lastPossibleEnd > first) return lastPossibleEnd;
            // One word is wider than the line, so it is broken between any two characters. At least one character stays in the line.
            while (i > first && Cells[i].IsJoined) i--;
            return Math.Max(i, NextCharacter(first));
        }
        return Cells.Length;
    }

    private int NextCharacter(int cell)
    {
        do cell++;
        while (cell < Cells.Length && Cells[cell].IsJoined);
        return cell;
    }

    private float WidthOf(int first, int end, float maxWidth = float.PositiveInfinity)
    {
        float width = 0;
        for (int i = first; i < end; i++) width += Cells[i].Advance;
        // The empty part at the end of a wrapped line doesn't count. In the last line it does, unless the line only fits without it.
        bool isWrapped = end < Cells.Length || width > maxWidth;
        if (options.Wrap && end > first && isWrapped)
            width -= LineRules.Overhang(Cells[end - 1].Codepoint) * Cells[end - 1].Advance;
        return width;
    }

    private float HeightOf(int first, int end)
    {
        float height = style.Size * style.LineHeight;
        for (int i = first; i < end; i++)
            if (Cells[i].Image != TextCell.NoImage) height = Math.Max(height, images[Cells[i].Image].Height);
        return height;
    }

    /// <summary>Makes the text smaller until it fits. If it doesn't fit at the smallest size either, it is cut.</summary>
    private void ShrinkToFit()
    {
        if (!options.Wrap)
        {
            if (Width <= options.MaxWidth + Tolerance) return;
            Scale = Math.Max(MinScale, options.MaxWidth / Width);
            BreakIntoLines();
        }
        while (Height > options.MaxHeight + Tolerance && Scale > MinScale)
        {
            Scale = Math.Max(MinScale, Scale - ScaleStep);
            BreakIntoLines();
        }
        // The first line stays even if it is too high. If all lines fit, the number isn't used.
        int fittingLines = Math.Max(1, Lines.FindIndex(line => line.Top + line.Height > options.MaxHeight + Tolerance));
        bool losesLines = Height > options.MaxHeight + Tolerance && fittingLines < Lines.Count;
        if (losesLines) Lines.RemoveRange(fittingLines, Lines.Count - fittingLines);
        for (int i = 0; i < Lines.Count; i++)
        {
            bool isTooWide = Lines[i].Width > options.MaxWidth + Tolerance;
            bool isBeforeLostLines = losesLines && i == Lines.Count - 1;
            if (isTooWide || isBeforeLostLines) Lines[i] = Cut(Lines[i]);
        }
    }

    /// <summary>Replaces the end of a line by "…".</summary>
    private TextLine Cut(TextLine line)
    {
        float width = WidthOf(line.First, line.End) + Ellipsis.Advance;
        int end = line.End;
        while (end > line.First && (width * Scale > options.MaxWidth || !CanEndBefore(end)))
        {
            end--;
            width -= Cells[end].Advance;
        }
        return line with { End = end, Width = width * Scale, IsCut = true };
    }

    /// <summary>Whether "…" may replace the text from this cell on: neither after a space nor within a character.</summary>
    private bool CanEndBefore(int cell) => Cells[cell - 1].Codepoint != ' ' && (cell >= Cells.Length || !Cells[cell].IsJoined);

    private void AlignLines()
    {
        float availableWidth = float.IsFinite(options.MaxWidth) ? options.MaxWidth : Width;
        float alignment = options.Align switch { TextAlign.Center => .5f, TextAlign.Right => 1, _ => 0 };
        for (int i = 0; i < Lines.Count; i++) Lines[i] = Lines[i] with { X = (availableWidth - Lines[i].Width) * alignment };
    }
}
