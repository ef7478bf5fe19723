using Toybox.Content.Kit;

namespace Toybox.Content.Figures;

/// <summary>
/// The figures as templates of the catalog. A model has the animator at its top; child 0 is the body with the anchors of
/// effects in it, child 1 the place of the health bar.
/// </summary>
public static class FigureTemplates
{
    /// <summary>The label under which figures are preloaded.</summary>
    public const string Label = "Roles";

    private static readonly ClipSet Clips = new(ClipTimes.Wait,
    [
        .. ClipTimes.Fighter,
        new("UIShow", 1.2) { Next = ClipTimes.Wait },
        new("UIWait", 2.1, Loop: true),
    ])
    {
        Flags = new() { ["Death"] = ("Death", ClipTimes.Wait) },
    };

    // Above the body, chest, weapon, feet, head. Skills refer to these points by their index.
    private static readonly (string Name, string Joint, Vector3 At)[] Points =
    [
        ("Above", "Torso", new(0, 1.1f, 0)), ("Chest", "Torso", new(0, .65f, .15f)), ("Weapon", "Weapon", new(-.60f, 1.05f, .35f)),
        ("Feet", "Root", new(0, .05f, 0)), ("Head", "Head", new(0, 1.9f, 0)),
    ];

    public static IEnumerable<MeshModel> Models => FigureBook.Current.All.Values.Select(figure => figure.Model);

    public static void Register(AssetCatalog catalog)
    {
        foreach (var figure in FigureBook.Current.All.Values) catalog.AddTemplate(figure.Key, () => Make(figure), Label);
        catalog.AddTemplate("RenderTexture/RenderImageCamera", HeroStage.MakeView);
        // An empty object: every view now has its own light, but screens still add this one to their heroes.
        catalog.AddTemplate("heroLight", () => new SceneObject("heroLight"));
    }

    private static SceneObject Make(Figure figure)
    {
        var model = new SceneObject(figure.Key);
        model.Add(new Animator(Clips));
        var body = new SceneObject("Body", model) { Scale = new(figure.Size) };
        // Each figure gets its own phase, so that figures of one kind don't breathe in sync.
        var renderer = body.Add(new FigureRenderer(figure.Model, figure.Rig, figure.Poses) { Phase = FigureBook.Current.NextPhase() });
        var anchors = new List<SceneObject>();
        foreach (var (name, joint, at) in Points)
        {
            var anchor = new SceneObject(name, body) { Position = at * new Vector3(1, figure.Height / 1.8f, 1) };
            renderer.Carry(anchor, joint);
            anchors.Add(anchor);
        }
        new SceneObject("Blood", model) { Position = new(0, (figure.Height + .35f) * figure.Size, 0) };
        model.Add("RoleModControl", ("renderers", new[] { body }), ("effects", anchors));
        return model;
    }
}
