using Main;

namespace Toybox.Client;

/// <summary>Shows a hero's model on the screens about heroes.</summary>
internal static class HeroModel
{
    private const float Tallest = 13;
    // A little space for the outline and for the idle animation.
    private const float Margin = .96f;

    /// <summary>When several heroes are requested, the last one is shown.</summary>
    /// <param name="room">The free area above his feet: the model is scaled to fit into it, and dragging over it rotates him.</param>
    public static async Task<RenderImage> Show(RoleProperties row, UiGraph graph, UiObject room)
    {
        var image = await UIMgr.Ins.CreateModel3D(row.mod, graph, Vector3.Zero);
        if (image.IsGone || image.model.IsNullOrDestroyed()) return image;
        float wanted = MathF.Min(row.height_ui, Tallest) / row.height_role;
        image.model.Scale = new(wanted * MathF.Min(1, Margin * FittingShare(image, wanted, room)));
        if (image.model.Get<TouchMoveGraph>() == null) image.model.Add<TouchMoveGraph>().gg = room;
        return image;
    }

    /// <summary>The factor by which the scale must shrink so that the whole model, with hat, weapon and flag, fits into the area.</summary>
    private static float FittingShare(RenderImage image, float scale, UiObject room)
    {
        float largest = float.MaxValue;
        if (image.model!.Find("Body") is not { } body || body.Get<FigureRenderer>() is not { } figure) return largest;
        var project = image.Projection();
        var feet = project(Vector3.Zero);
        foreach (var corner in figure.CornersAtRest())
        {
            var reach = project(corner * body.Scale * scale) - feet;
            if (reach.Y < 0) largest = MathF.Min(largest, (room.y - feet.Y) / reach.Y);
            if (reach.X < 0) largest = MathF.Min(largest, (room.x - feet.X) / reach.X);
            if (reach.X > 0) largest = MathF.Min(largest, (room.x + room.width - feet.X) / reach.X);
        }
        return largest;
    }
}
