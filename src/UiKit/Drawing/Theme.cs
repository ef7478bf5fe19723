using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>All named styles of the interface.</summary>
public sealed class Theme
{
    private readonly Dictionary<string, FrameStyle> frames = [];
    private readonly Dictionary<string, TextStyle> texts = [];

    public static Theme Current => GameContext.Current.Get<Theme>();

    public FrameStyle Frame(string style) =>
        frames.TryGetValue(style, out var found) ? found : frames[style] = new(style);

    public TextStyle Text(string style) =>
        texts.TryGetValue(style, out var found) ? found : texts[style] = new() { Name = style };

    internal SKColor Translate(SKColor marked, TextGround ground) => marked;
}
