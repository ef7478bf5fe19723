namespace Toybox.Content.Figures;

/// <summary>The view in which screens show a hero. Sky and dais are drawn by the screen behind it.</summary>
internal static class HeroStage
{
    /// <summary>Takes pictures of what hangs under "RenderImage/model_root".</summary>
    public static SceneObject MakeView()
    {
        var camera = new SceneObject("RenderImageCamera");
        camera.Add(new RenderView
        {
            UnitsAcross = 7, LowestUnit = -1.15f,
            Look = new SceneLook { Ink = .00095f, SunColor = new(1.10f, 1.05f, .98f), ShadeColor = new(.82f, .70f, .82f) },
        });
        new SceneObject("model_root", new SceneObject("RenderImage", camera));
        return camera;
    }
}
