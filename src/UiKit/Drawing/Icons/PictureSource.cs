using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>Pictures that are made while the game runs: photographs of heroes and items, names written as pictures.</summary>
public interface IPictureSource
{
    bool Has(string name);
    SKSize SizeOf(string name);
    void Draw(SKCanvas canvas, string name, SKRect rect);
}

/// <summary>All sources of a game; what they have goes before the drawn icons of the same name.</summary>
public sealed class PictureSources
{
    private readonly List<IPictureSource> sources = [];

    public static PictureSources Current => GameContext.Current.Get<PictureSources>();

    public void Add(IPictureSource source) => sources.Add(source);

    internal IPictureSource? Having(string name)
    {
        foreach (var source in sources)
            if (source.Has(name)) return source;
        return null;
    }
}
