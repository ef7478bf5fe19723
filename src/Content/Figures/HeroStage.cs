namespace Toybox.Content.Figures;

/// <summary>The 3D view in which screens show a hero. The screen itself draws the background and the pedestal.</summary>
internal static class HeroStage
{
    /// <summary>Renders the objects under "RenderImage/model_root"; screens find that object by this path and put the hero there.</summary>
    public static SceneObject MakeView()
    {
        var camera = new SceneObject("RenderImageCamera");
        camera.Add(new RenderView
        {
            // The width of the picture and its lower edge, in units of the 3D world; a hero is 1.8 units high.
            UnitsAcross = 7, LowestUnit = -1.15f,
            // Ink: the width of the dark outlines, relative to the height of the picture.
            Look = new SceneLook { Ink = .00095f, SunColor = new(1.10f, 1.05f, .98f), ShadeColor = new(.82f, .70f, .82f) },
        });
        new SceneObject("model_root", new SceneObject("RenderImage", camera));
        return camera;
    }
}
