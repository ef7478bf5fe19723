using Toybox.Content.Figures.Heroes;
using Toybox.Content.Figures.Monsters;

namespace Toybox.Content.Figures;

/// <summary>One kind of figure (a hero, a monster): its mesh, its joints, its poses and its measures.</summary>
internal sealed record Figure(string Key, MeshModel Model, Rig Rig, PoseBook Poses)
{
    /// <summary>The size relative to a normal hero.</summary>
    public float Size { get; init; } = 1;

    /// <summary>The height of the top of its head, before <see cref="Size"/> is applied.</summary>
    public float Height { get; init; } = 1.8f;

    /// <summary>The middle of its head, for portraits.</summary>
    public Vector3 Head { get; init; } = new(0, 1.32f, 0);

    /// <summary>The distance from the centre of the head to the edge of the portrait.</summary>
    public float HeadSize { get; init; } = .80f;

    /// <summary>The radius of the shadow on the ground.</summary>
    public float Width { get; init; } = .62f;
}

/// <summary>All figures by key, made for one game.</summary>
internal sealed class FigureBook
{
    private readonly Dictionary<string, Figure> figures = [];
    private float phase;

    public FigureBook()
    {
        foreach (var (key, look) in HeroLooks.All)
            Add(new(key, new MeshModel(key, detail => HeroBuilder.Build(look, detail)), Limb.Rig, Poses.Book) { Size = look.Size });
        foreach (var monster in MonsterBook.All()) Add(monster);
    }

    public static FigureBook Current => GameContext.Current.Get<FigureBook>();

    public IReadOnlyDictionary<string, Figure> All => figures;

    /// <summary>A different start time for the breathing of each figure, in seconds.</summary>
    public float NextPhase() => phase += .7f;

    private void Add(Figure figure) => figures[figure.Key] = figure;
}
