using Main;

namespace Toybox.Client;

/// <summary>Shows a hero's model on the screens about heroes.</summary>
internal static class HeroModel
{
    /// <summary>The greatest height of a model on these screens, in units of the scene.</summary>
    private const float MaxHeight = 13;
    /// <summary>The share of the free area that a model may fill. The rest is for its outline and for the idle animation.</summary>
    private const float FilledShare = .96f;

    /// <summary>When several heroes are requested, the last one is shown.</summary>
    /// <param name="area">The free area above the feet: the model is scaled to fit into it, and dragging over it rotates the model.</param>
    public static async Task<RenderImage> Show(RoleProperties row, UiGraph graph, UiObject area)
    {
        var image = await UIMgr.Ins.CreateModel3D(row.mod, graph, offset: Vector3.Zero);
        if (image.IsGone || image.model.IsNullOrDestroyed()) return image;
        // "height_role" is the model's own height, "height_ui" the one for screens.
        float wantedScale = MathF.Min(row.height_ui, MaxHeight) / row.height_role;
        float shrinking = MathF.Min(1, FilledShare * FittingFactor(image, wantedScale, area));
        image.model.Scale = new(wantedScale * shrinking);
        if (image.model.Get<TouchMoveGraph>() == null) image.model.Add<TouchMoveGraph>().gg = area;
        return image;
    }

    /// <summary>
    /// The largest factor for the scale with which the whole model, with hat, weapon and flag, fits into the area. Above 1 when there is
    /// room left.
    /// </summary>
    private static float FittingFactor(RenderImage image, float scale, UiObject area)
    {
        float factor = float.MaxValue;
        if (image.model!.Find("Body") is not { } body || body.Get<FigureRenderer>() is not { } figure) return factor;
        var toParent = image.Projection();
        var feet = toParent(Vector3.Zero);
        foreach (var corner in figure.CornersAtRest())
        {
            // The model grows from its feet. So for each side of the area, compare the free distance with the distance of the corner.
            // Y grows downwards. Below the feet, nothing limits the model.
            var distance = toParent(corner * body.Scale * scale) - feet;
            if (distance.Y < 0) factor = MathF.Min(factor, (area.y - feet.Y) / distance.Y);
            if (distance.X < 0) factor = MathF.Min(factor, (area.x - feet.X) / distance.X);
            if (distance.X > 0) factor = MathF.Min(factor, (area.x + area.width - feet.X) / distance.X);
        }
        return factor;
    }
}
