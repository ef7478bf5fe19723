using Toybox.Content.Kit;

namespace Toybox.Content.Figures;

/// <summary>
/// The figures as templates of the catalog. The top object has the animator. Its child 0 is the body, which contains the anchors of
/// effects; its child 1, "Blood", is the place of the health bar.
/// </summary>
public static class FigureTemplates
{
    /// <summary>The label under which figures are preloaded.</summary>
    public const string Label = "Roles";

    private const float HeroHeight = 1.8f;

    // "UIShow" and "UIWait" are for screens. They have no poses of their own, so the figure only breathes, as in "Wait".
    private static readonly ClipSet Clips = new(ClipTimes.Wait,
    [
        .. ClipTimes.Fighter,
        new("UIShow", Length: 1.2) { Next = ClipTimes.Wait },
        new("UIWait", Length: 2.1, Loop: true),
    ])
    {
        // The flag starts the clip "Death" when it is switched on, and "Wait" when it is switched off.
        Flags = new() { ["Death"] = ("Death", ClipTimes.Wait) },
    };

    // The points of the body where effects appear, with the joint that each follows. Skills refer to them by their index.
    private static readonly (string Name, string Joint, Vector3 At)[] EffectPoints =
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
        foreach (var (name, joint, at) in EffectPoints)
        {
            // The points are those of a hero; for other figures they are moved up or down.
            var anchor = new SceneObject(name, body) { Position = at * new Vector3(1, figure.Height / HeroHeight, 1) };
            renderer.Carry(anchor, joint);
            anchors.Add(anchor);
        }
        new SceneObject("Blood", model) { Position = new(0, (figure.Height + .35f) * figure.Size, 0) };
        // A component of the client; the two values go into its fields with these names.
        model.Add("RoleModControl", ("renderers", new[] { body }), ("effects", anchors));
        return model;
    }
}
