using System.Xml.Linq;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>How a frame is drawn. Off = disabled.</summary>
public enum FrameState { Normal, Pressed, Off, Selected }

/// <summary>Distances from the four sides of a box, inwards or outwards.</summary>
public readonly record struct Padding(float Left, float Top, float Right, float Bottom);

/// <summary>A style of the theme for boxes: a panel, button, cell, bar, ...</summary>
public sealed class FrameStyle
{
    // A typical box, for values that belong to the style and not to a certain box.
    private static readonly SKRect typicalBox = new(0, 0, 240, 80);
    private static readonly MeasureInput typicalInput =
        new(typicalBox.Width, typicalBox.Height, Scale: 1, Value: 0, Second: 0) { Frame = typicalBox.Size };

    private const int StateCount = (int)FrameState.Selected + 1;

    private readonly Theme theme;
    private readonly FrameSource source;
    // By state; read when they are first needed.
    private readonly Recipe?[] recipes = new Recipe?[StateCount];
    private readonly TextStyle?[] captions = new TextStyle?[StateCount];
    private readonly bool[] isCaptionRead = new bool[StateCount];
    private readonly SKPoint?[] shifts = new SKPoint?[StateCount];
    /// <summary>Whether the frame is drawn once and then cached as a picture.</summary>
    private readonly bool isCached;
    /// <summary>Wider boxes use a picture of this width, whose middle is stretched.</summary>
    private readonly float maxPictureWidth;
    private Padding? reach;

    internal FrameStyle(Theme theme, FrameSource source)
    {
        (this.theme, this.source) = (theme, source);
        var reader = source.Reader(FrameState.Normal);
        isCached = reader.Text("keep") != "no";
        maxPictureWidth = reader.Text("stretch") == null ? float.PositiveInfinity : reader.Measure("stretch")(typicalInput);
        var padding = reader.Measures("padding", count: 4, "0").Select(static measure => measure(typicalInput)).ToArray();
        Padding = new(padding[0], padding[1], padding[2], padding[3]);
    }

    public string Name => source.Name;
    /// <summary>The space between the edges of the frame and its content.</summary>
    public Padding Padding { get; }

    /// <summary>How far the outline, shadow and glow extend beyond the box. This area must also be redrawn when the frame changes.</summary>
    public Padding Reach => reach ??= MeasureReach();

    /// <summary>The style of the text on this frame; null if the frame doesn't define it.</summary>
    public TextStyle? Caption(FrameState state)
    {
        int i = (int)state;
        if (!isCaptionRead[i])
            captions[i] = source.ReplacementFor(state) is { } other ? theme.Frame(other).Caption(FrameState.Normal) : source.ReadCaption(state);
        isCaptionRead[i] = true;
        return captions[i];
    }

    /// <summary>How far the content moves with the frame in this state, for example down with a pressed button.</summary>
    public SKPoint Shift(FrameState state) => shifts[(int)state] ??= new(0, source.ReadShift(state)(typicalInput));

    /// <summary>Draws the frame so that its shape fills the box; outline and shadow extend beyond it.</summary>
    /// <param name="param">
    /// An argument that some styles need: a number such as "0.62" for a bar, a name for a round button. If there is a style named
    /// "style.param", it is drawn instead: "cell" with "q3" becomes "cell.q3".
    /// </param>
    public void Draw(SKCanvas canvas, SKRect box, FrameState state = FrameState.Normal, string? param = null)
    {
        if (box.Width <= 0 || box.Height <= 0) return;
        if (!string.IsNullOrEmpty(param) && theme.Variant(this, param) is { } variant)
        {
            variant.Draw(canvas, box, state);
            return;
        }
        var recipe = Recipe(state);
        var arguments = recipe.ReadArguments(param);
        if (!isCached)
        {
            recipe.Draw(canvas, box, arguments);
            return;
        }
        // No foreach, because it would allocate an enumerator for each frame that is drawn.
        for (int i = 0; i < recipe.Layers.Count; i++)
        {
            var layer = recipe.Layers[i];
            var visiblePart = recipe.VisiblePart(layer, box, arguments);
            if (visiblePart is { Width: <= 0 }) continue;
            int saved = visiblePart == null ? 0 : canvas.Save();
            if (visiblePart != null) canvas.ClipRect(visiblePart.Value, SKClipOperation.Intersect, antialias: true);
            Picture(recipe, layer, box.Size, arguments).Draw(canvas, box);
            if (visiblePart != null) canvas.RestoreToCount(saved);
        }
    }

    /// <summary>
    /// Draws the frame partly transparent. This only works for frames that are a single picture or colour; for others it returns false.
    /// </summary>
    internal bool TryDrawFaded(SKCanvas canvas, SKRect box, FrameState state, float alpha)
    {
        var recipe = Recipe(state);
        // A layer with a To ends there, like the filled part of a bar; without one, it covers the whole frame.
        if (box.Width <= 0 || box.Height <= 0 || recipe.Layers is not [{ To: null } layer]) return false;
        var arguments = recipe.ReadArguments(param: null);
        if (isCached)
        {
            using var paint = new SKPaint { Color = SKColors.White.Faded(alpha) };
            Picture(recipe, layer, box.Size, arguments).Draw(canvas, box, paint);
            return true;
        }
        if (layer.Steps is not [FillStep fill]) return false;
        recipe.Draw(canvas, layer with { Steps = [fill.Faded(alpha)] }, box, arguments);
        return true;
    }

    /// <summary>Whether wide boxes share one picture, whose middle is stretched.</summary>
    internal bool Stretches => float.IsFinite(maxPictureWidth);

    internal Recipe Recipe(FrameState state)
    {
        ref var recipe = ref recipes[(int)state];
        if (recipe != null) return recipe;
        return recipe = source.ReplacementFor(state) is { } other ? theme.Frame(other).Recipe(FrameState.Normal) : source.ReadRecipe(state);
    }

    /// <summary>Reads everything that is otherwise read when it is first needed, which reports all mistakes.</summary>
    internal void Check()
    {
        foreach (var state in Enum.GetValues<FrameState>())
        {
            Recipe(state);
            Caption(state);
            Shift(state);
        }
        foreach (string value in source.UnusedValues())
            theme.Report(source.Element, $"\"{value}\" is set for \"{Name}\", but nothing uses it");
    }

    /// <summary>The cached picture of a layer.</summary>
    private CachedPicture Picture(Recipe recipe, Layer layer, SKSize size, FrameArguments arguments)
    {
        // With a whole number of screen pixels, the edges are sharp on both sides.
        float RoundToPixels(float length) => Math.Max(1, MathF.Round(length * theme.PixelScale)) / theme.PixelScale;
        var pictureSize = new SKSize(RoundToPixels(Math.Min(size.Width, maxPictureWidth)), RoundToPixels(size.Height));
        var key = new PictureKey(layer, pictureSize.Width, pictureSize.Height, theme.PixelScale, layer.UsesParam ? arguments.Text : "");
        return PictureCache.Current.Get(key, () => recipe.Bounds(SKRect.Create(pictureSize), arguments),
            canvas => recipe.Draw(canvas, layer, SKRect.Create(pictureSize), arguments));
    }

    private Padding MeasureReach()
    {
        Padding max = default;
        foreach (var state in Enum.GetValues<FrameState>())
        {
            // Bars are measured when they are full.
            var bounds = Recipe(state).Bounds(typicalBox, Recipe(state).ReadArguments("1 1"));
            max = new(Math.Max(max.Left, -bounds.Left), Math.Max(max.Top, -bounds.Top),
                Math.Max(max.Right, bounds.Right - typicalBox.Right), Math.Max(max.Bottom, bounds.Bottom - typicalBox.Bottom));
        }
        return max;
    }
}
