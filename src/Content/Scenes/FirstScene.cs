using Toybox.Content.Kit;

namespace Toybox.Content.Scenes;

/// <summary>What stands behind the loading screen and the login: the toy box, just opened. Its boot object starts the game.</summary>
public static class FirstScene
{
    public const string Key = "First";

    public static IEnumerable<float> Build(Scene scene)
    {
        var boot = new SceneObject("Boot");
        boot.Add("LoadingStart");
        return View(scene);
    }

    public static IEnumerable<float> View(Scene scene)
    {
        var rig = new SceneObject("Camera") { Position = new(0, 2.6f, 13) };
        rig.Angles = new(4, 180, 0);
        rig.Add(new Camera
        {
            FieldOfView = 30, Near = 1, Far = 80,
            Look = new SceneLook { Sky = [new(0, 0x4FADF0), new(.7f, 0xBDE8FF), new(1, 0xFFE9C8)], Ink = .0019f },
        });
        yield return .2f;
        var b = new MeshBuilder(Detail.Current.Scenery) { Gloss = -1 };
        b.Surface(12, 1, (u, v) => new(MathF.Cos(-u * MathF.Tau) * 9 * (1 - v), 0, MathF.Sin(-u * MathF.Tau) * 9 * (1 - v)), (_, _) => 0xF4D8A8);
        new SceneObject("Ground").Add(new MeshRenderer(b.Build()));
        yield return .4f;
        foreach (var (key, x, z) in new[] { ("hero20602", 0f, 1.2f), ("hero10402", -1.6f, .2f), ("hero10401", 1.6f, .2f) })
        {
            if (!AssetCatalog.Current.HasTemplate(key)) continue;
            var model = AssetCatalog.Current.Make(key);
            model.Position = new(x, 0, z);
            Blob.Make(model);
            yield return .5f;
        }
    }
}
