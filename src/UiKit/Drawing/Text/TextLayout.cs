using System.Globalization;
using System.Text;

namespace Toybox.UiKit.Drawing;

/// <summary>One character or inline image with its width.</summary>
internal struct TextCell
{
    public int Index;
    public int Codepoint;
    public Glyph Glyph;
    public float Advance;
    /// <summary>Belongs to the previous character, so there is no caret position or line break between them.</summary>
    public bool Joined;
    /// <summary>The number of the inline image, or -1.</summary>
    public int Image;
}

/// <summary>The cells from First up to End (not included), and their position.</summary>
internal record struct TextLine(int First, int End, float Width)
{
    public float X;
    public float Top;
    public float Height;
    /// <summary>The line was cut and ends in "…".</summary>
    public bool Cut;
}

/// <summary>Measures the characters of a text and puts them into lines.</summary>
internal sealed class TextLayout
{
    private const float SmallestShrink = .8f;
    private const float ShrinkStep = .05f;
    private const float Tolerance = .01f;

    private readonly TextStyle style;
    private readonly TextOptions options;
    private readonly List<InlineImage> images;

    public TextLayout(string text, List<InlineImage> images, TextStyle style, TextOptions options)
    {
        (this.style, this.options, this.images) = (style, options, images);
        Dots = MakeCell('…', text.Length);
        Cells = Measure(text);
        Break();
        if (options.Shrink) ShrinkToFit();
        Align();
    }

    public TextCell[] Cells { get; }
    public TextCell Dots { get; }
    public List<TextLine> Lines { get; } = [];
    /// <summary>The factor on the style's font size, if the text was made smaller to fit.</summary>
    public float Scale { get; private set; } = 1;
    public float Width => Lines.Max(line => line.Width);
    public float Height => Lines[^1].Top + Lines[^1].Height;

    private TextCell[] Measure(string text)
    {
        var cells = new List<TextCell>(text.Length);
        bool simple = text.All(c => c is < (char)0x300 or >= (char)0x3000 and < (char)0xD800 and not ((char)0x3099 or (char)0x309A));
        int image = 0, nextCluster = 0;
        for (int i = 0; i < text.Length;)
        {
            bool joined = i < nextCluster;
            if (!joined) nextCluster = i + (simple ? 1 : StringInfo.GetNextTextElementLength(text, i));
            Rune.DecodeFromUtf16(text.AsSpan(i), out var rune, out int length);
            var cell = MakeCell(rune.Value == '\t' || options.SingleLine && rune.Value == '\n' ? ' ' : rune.Value, i);
            cell.Joined = joined;
            if (rune.Value == TextMarkup.ImagePlace && image < images.Count)
            {
                cell.Image = image;
                cell.Advance = images[image++].Width;
            }
            cells.Add(cell);
            i += length;
        }
        return [.. cells];
    }

    private TextCell MakeCell(int codepoint, int index)
    {
        var glyph = Fonts.Current.Find(codepoint);
        return new() { Index = index, Codepoint = codepoint, Glyph = glyph, Advance = glyph.Advance * style.Size, Image = -1 };
    }

    private void Break()
    {
        Lines.Clear();
        float room = options.Wrap ? options.MaxWidth / Scale + Tolerance : float.PositiveInfinity;
        float top = 0;
        for (int first = 0; ;)
        {
            int end = EndOfLine(first, room);
            var line = new TextLine(first, end, WidthOf(first, end, room) * Scale) { Top = top, Height = HeightOf(first, end) * Scale };
            Lines.Add(line);
            top += line.Height;
            bool newLine = end < Cells.Length && Cells[end].Codepoint == '\n';
            if (end >= Cells.Length) return;
            first = newLine ? end + 1 : end;
        }
    }

    private int EndOfLine(int first, float room)
    {
        float width = 0;
        int lastChance = first;
        for (int i = first; i < Cells.Length; i++)
        {
            ref var cell = ref Cells[i];
            if (cell.Codepoint == '\n') return i;
            if (i > first && !cell.Joined && LineRules.MayBreak(Cells[i - 1].Codepoint, cell.Codepoint)) lastChance = i;
            width += cell.Advance;
            if (width - LineRules.Overhang(cell.Codepoint) * cell.Advance <= room) continue;
            if (lastChance > first) return lastChance;
            // One word is wider than the line, so it is broken between any two characters.
            while (i > first && Cells[i].Joined) i--;
            return Math.Max(i, NextCluster(first));
        }
        return Cells.Length;
    }

    private int NextCluster(int i)
    {
        do i++;
        while (i < Cells.Length && Cells[i].Joined);
        return i;
    }

    private float WidthOf(int first, int end, float room = float.PositiveInfinity)
    {
        float width = 0;
        for (int i = first; i < end; i++) width += Cells[i].Advance;
        // For the last line the full width counts, unless it only fits because its full stop extends beyond the end.
        if (options.Wrap && end > first && (end < Cells.Length || width > room))
            width -= LineRules.Overhang(Cells[end - 1].Codepoint) * Cells[end - 1].Advance;
        return width;
    }

    private float HeightOf(int first, int end)
    {
        float height = style.Size * style.LineHeight;
        for (int i = first; i < end; i++)
            if (Cells[i].Image >= 0) height = Math.Max(height, images[Cells[i].Image].Height);
        return height;
    }

    private void ShrinkToFit()
    {
        if (!options.Wrap)
        {
            if (Width <= options.MaxWidth + Tolerance) return;
            Scale = Math.Max(SmallestShrink, options.MaxWidth / Width);
            Break();
        }
        while (Height > options.MaxHeight + Tolerance && Scale > SmallestShrink)
        {
            Scale = Math.Max(SmallestShrink, Scale - ShrinkStep);
            Break();
        }
        int shown = Math.Max(1, Lines.FindIndex(line => line.Top + line.Height > options.MaxHeight + Tolerance));
        bool below = Height > options.MaxHeight + Tolerance && shown < Lines.Count;
        if (below) Lines.RemoveRange(shown, Lines.Count - shown);
        for (int i = 0; i < Lines.Count; i++)
            if (Lines[i].Width > options.MaxWidth + Tolerance || below && i == Lines.Count - 1)
                Lines[i] = Cut(Lines[i]);
    }

    private TextLine Cut(TextLine line)
    {
        float width = WidthOf(line.First, line.End) + Dots.Advance;
        int end = line.End;
        while (end > line.First && (width * Scale > options.MaxWidth || Cells[end - 1].Codepoint == ' ' || end < Cells.Length && Cells[end].Joined))
            width -= Cells[--end].Advance;
        return line with { End = end, Width = width * Scale, Cut = true };
    }

    private void Align()
    {
        float room = float.IsFinite(options.MaxWidth) ? options.MaxWidth : Width;
        float share = options.Align switch { TextAlign.Center => .5f, TextAlign.Right => 1, _ => 0 };
        for (int i = 0; i < Lines.Count; i++) Lines[i] = Lines[i] with { X = (room - Lines[i].Width) * share };
    }
}
