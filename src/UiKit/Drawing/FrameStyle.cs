using System.Xml.Linq;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

public enum FrameState { Normal, Pressed, Off, Selected }

/// <summary>The room a frame keeps free between its edges and its content.</summary>
public readonly record struct Padding(float Left, float Top, float Right, float Bottom);

/// <summary>A named look of a box: panel, button, cell, bar, ...</summary>
public sealed class FrameStyle
{
    // A typical box, for values that belong to the style and not to a certain box.
    private static readonly SKRect usualBox = new(0, 0, 240, 80);
    private static readonly MeasureInput usualRoom = new(usualBox.Width, usualBox.Height, 1, 0, 0) { Frame = usualBox.Size };

    private readonly Theme theme;
    private readonly FrameSource source;
    private readonly Recipe?[] recipes = new Recipe?[4];
    private readonly TextStyle?[] captions = new TextStyle?[4];
    private readonly bool[] captionRead = new bool[4];
    private readonly SKPoint?[] shifts = new SKPoint?[4];
    private readonly bool kept;
    private readonly float stretch;
    private Padding? reach;

    internal FrameStyle(Theme theme, FrameSource source)
    {
        (this.theme, this.source) = (theme, source);
        var reader = source.Reader(FrameState.Normal);
        kept = reader.Text("keep") != "no";
        var room = usualRoom;
        stretch = reader.Text("stretch") == null ? float.PositiveInfinity : reader.Measure("stretch")(room);
        var padding = reader.Measures("padding", 4, "0");
        Padding = new(padding[0](room), padding[1](room), padding[2](room), padding[3](room));
    }

    public string Name => source.Name;
    public Padding Padding { get; }

    /// <summary>How far ink, shadow and glow reach beyond the box: this much more must be drawn again when the frame changes.</summary>
    public Padding Reach => reach ??= MeasureReach();

    /// <summary>How the text on this frame looks, where the frame decides that (buttons, tabs, ...).</summary>
    public TextStyle? Caption(FrameState state)
    {
        int i = (int)state;
        if (!captionRead[i])
            captions[i] = source.Redirect(state) is { } other ? theme.Frame(other).Caption(FrameState.Normal) : source.ReadCaption(state);
        captionRead[i] = true;
        return captions[i];
    }

    /// <summary>How far the content moves with the frame in this state, for example down with a pressed button.</summary>
    public SKPoint Shift(FrameState state) => shifts[(int)state] ??= new(0, source.ReadShift(state)(usualRoom));

    /// <summary>Draws the frame so that its solid shape fills the box; outline and shadow extend beyond it.</summary>
    /// <param name="param"> An argument that some styles need: a number such as "0.62" for a bar, a name for a round button. If there is a
    /// style named "style.param", it is drawn instead: "cell" with "q3" becomes "cell.q3". </param>
    public void Draw(SKCanvas canvas, SKRect box, FrameState state = FrameState.Normal, string? param = null)
    {
        if (box.Width <= 0 || box.Height <= 0) return;
        if (!string.IsNullOrEmpty(param) && theme.Variant(this, param) is { } variant)
        {
            variant.Draw(canvas, box, state);
            return;
        }
        var recipe = Recipe(state);
        var given = recipe.Read(param);
        if (!kept)
        {
            recipe.Draw(canvas, box, given);
            return;
        }
        for (int i = 0; i < recipe.Layers.Count; i++)
        {
            var layer = recipe.Layers[i];
            var window = recipe.VisiblePart(layer, box, given);
            if (window is { Width: <= 0 }) continue;
            int saved = window == null ? 0 : canvas.Save();
            if (window is { } part) canvas.ClipRect(part, SKClipOperation.Intersect, true);
            Picture(recipe, i, box.Size, given).Draw(canvas, box);
            if (window != null) canvas.RestoreToCount(saved);
        }
    }

    /// <summary>
    /// Draws the frame half transparent. This only works for frames that are a single picture or colour; for others it returns false.
    /// </summary>
    internal bool TryDrawFaded(SKCanvas canvas, SKRect box, FrameState state, float alpha)
    {
        var recipe = Recipe(state);
        if (box.Width <= 0 || box.Height <= 0 || recipe.Layers is not [{ To: null } layer]) return false;
        if (kept)
        {
            using var paint = new SKPaint { Color = SKColors.White.Faded(alpha) };
            Picture(recipe, 0, box.Size, recipe.Read(null)).Draw(canvas, box, paint);
        }
        else if (layer.Steps is [FillStep fill]) recipe.Draw(canvas, layer with { Steps = [fill.Faded(alpha)] }, box, recipe.Read(null));
        else return false;
        return true;
    }

    /// <summary>Whether wide boxes share one picture, whose middle is stretched.</summary>
    internal bool Stretches => float.IsFinite(stretch);

    internal Recipe Recipe(FrameState state)
    {
        ref var recipe = ref recipes[(int)state];
        if (recipe != null) return recipe;
        return recipe = source.Redirect(state) is { } other ? theme.Frame(other).Recipe(FrameState.Normal) : source.ReadRecipe(state);
    }

    internal void Check()
    {
        foreach (var state in Enum.GetValues<FrameState>())
        {
            Recipe(state);
            Caption(state);
            Shift(state);
        }
        foreach (string value in source.Unused())
            theme.Report(source.Element, $"\"{value}\" is set for \"{Name}\", but nothing uses it");
    }

    private CachedPicture Picture(Recipe recipe, int number, SKSize size, FrameArguments given)
    {
        var layer = recipe.Layers[number];
        // Whole pixels of the surface, so that both ends of every edge are sharp.
        float Whole(float length) => Math.Max(1, MathF.Round(length * theme.PixelScale)) / theme.PixelScale;
        var drawn = new SKSize(Whole(Math.Min(size.Width, stretch)), Whole(size.Height));
        var key = new PictureKey(layer, drawn.Width, drawn.Height, theme.PixelScale, layer.UsesParam ? given.Text : "");
        return PictureCache.Current.Get(key, () => recipe.Bounds(SKRect.Create(drawn), given),
            canvas => recipe.Draw(canvas, layer, SKRect.Create(drawn), given));
    }

    private Padding MeasureReach()
    {
        Padding most = default;
        foreach (var state in Enum.GetValues<FrameState>())
        {
            var bounds = Recipe(state).Bounds(usualBox, Recipe(state).Read("1 1"));
            most = new(Math.Max(most.Left, -bounds.Left), Math.Max(most.Top, -bounds.Top),
                Math.Max(most.Right, bounds.Right - usualBox.Right), Math.Max(most.Bottom, bounds.Bottom - usualBox.Bottom));
        }
        return most;
    }
}
