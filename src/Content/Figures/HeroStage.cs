using Toybox.Content.Kit;
using static System.MathF;

namespace Toybox.Content.Figures;

/// <summary>Where screens show a hero: a view with a backdrop for each camp, and the dais under its feet.</summary>
internal static class HeroStage
{
    // 神仙 妖魔 凡人 名士: sky above and below, rays, clouds.
    private static readonly (Rgba High, Rgba Low, Rgba Ray, Rgba Cloud)[] Camps =
    [
        (0x4E8EE0, 0xCDEBFF, 0x9AD0FA, 0xFFFFFF), (0x3E2468, 0xB85A9A, 0x7E3E90, 0x5A3280), (0x3F8A56, 0xC4EE9A, 0x8ACB7A, 0xEAFBD8), (0x1F6A66, 0xF2DCA8, 0x7FB89A, 0xFFF3D6),
    ];

    /// <summary>Takes pictures of what hangs under "RenderImage/model_root".</summary>
    public static SceneObject MakeView()
    {
        var camera = new SceneObject("RenderImageCamera");
        camera.Add(new RenderView
        {
            UnitsAcross = 7, LowestUnit = -1.15f,
            Look = new SceneLook { Ink = .00095f, SunColor = new(1.10f, 1.05f, .98f), ShadeColor = new(.82f, .70f, .82f) },
        });
        var root = new SceneObject("RenderImage", camera);
        new SceneObject("model_root", root);
        Dais(root);
        var background = new SceneObject("background", root) { Position = new(0, 4.35f, -4) };
        for (int i = 0; i < Camps.Length; i++)
        {
            var camp = Camps[i];
            var backdrop = new SceneObject($"camp{i + 1}", background) { Active = false };
            backdrop.Add(new MeshRenderer(new MeshModel(backdrop.Name, detail => Backdrop(camp.High, camp.Low, camp.Ray, camp.Cloud))) { Ink = false });
        }
        return camera;
    }

    // As large as heroes are shown.
    private static void Dais(SceneObject root)
    {
        var dais = new SceneObject("dais", root) { Scale = new(2.5f) };
        dais.Add(new MeshRenderer(new MeshModel("dais", detail =>
        {
            var b = new MeshBuilder(detail) { Gloss = .3f };
            b.Drum(new(0, -.17f, 0), .98f, .94f, .10f, 0x3F7A4A, 40, .03f);
            b.Drum(new(0, -.08f, 0), 1.0f, .98f, .05f, Paint.Gold, 40, .02f);
            b.Drum(new(0, -.04f, 0), .90f, .90f, .04f, 0xFFF6DC, 40, .015f);
            return b.Build();
        })));
        Blob.Make(dais, .55f);
    }

    /// <summary>A picture of one by one unit, which screens stretch to their shape.</summary>
    private static MeshData Backdrop(Rgba high, Rgba low, Rgba ray, Rgba cloud)
    {
        var b = new MeshBuilder { Gloss = 2 };
        // A little wider than needed, since the eye looks down on it.
        b.Surface(1, 8, (u, v) => new((u - .5f) * 1.3f, (v - .5f) * 1.3f, 0), (_, v) => Rgba.Mix(low, high, v * v * .4f + v * .6f));
        const float Middle = -.16f;
        for (int i = 0; i < 14; i++)
        {
            float a = i * PI / 7 + .1f, wide = .11f;
            b.Surface(1, 4, (u, v) =>
            {
                float turn = a + wide * (1 - 2 * u), far = .05f + v * .95f;
                return new(Cos(turn) * far, Middle + Sin(turn) * far * .64f, .02f);
            }, (_, v) => Rgba.Mix(ray, Rgba.Mix(low, high, .5f), v));
        }
        foreach (float radius in (float[])[.44f, .34f])
            b.Surface(48, 1, (u, v) =>
            {
                float turn = u * 2 * PI, r = radius + .008f * (1 - v);
                return new(Cos(turn) * r, Middle + Sin(turn) * r * .64f, .04f);
            }, (_, _) => Rgba.Mix(ray, cloud, .45f));
        // Scaled higher than wide, so round things are drawn flat.
        foreach (var (x, y, r) in ((float, float, float)[])[(-.50f, -.30f, .16f), (-.34f, -.34f, .12f), (-.22f, -.37f, .08f), (.50f, -.28f, .15f), (.36f, -.33f, .12f), (.24f, -.37f, .08f), (-.48f, -.14f, .07f), (-.40f, -.15f, .05f), (.46f, -.08f, .08f), (.37f, -.09f, .05f)])
            b.Surface(20, 1, (u, v) => new(x + Cos(u * 2 * PI) * r * (1 - v), y + Math.Max(-.2f, Sin(u * 2 * PI)) * r * (1 - v) * .64f, .06f), (_, _) => Rgba.Mix(cloud, low, .25f));
        return b.Build();
    }
}
