using Main;

namespace Toybox.Client;

/// <summary>A hero on his stage, as the screens about heroes show him.</summary>
internal static class HeroModel
{
    private const float BackdropWidth = 11620, BackdropHeight = 18260, Tallest = 13;

    /// <summary>The last hero that was asked for is the one that stays. A drag over an area turns him.</summary>
    public static async Task<RenderImage> Show(RoleProperties row, UiGraph graph, UiObject touchArea)
    {
        var image = await UIMgr.Ins.CreateModel3D(row.mod, graph, Vector3.Zero);
        if (image.isGone || image.model.IsGone()) return image;
        float height = GameScreen.Current.Height;
        for (int i = 0; i < image.background.Children.Count; i++)
        {
            var backdrop = image.background.Children[i];
            backdrop.Active = (int)row.Camp == i + 1;
            backdrop.Scale = new(BackdropWidth / height, BackdropHeight / height, 1);
        }
        image.model.Scale = new(MathF.Min(row.height_ui, Tallest) / row.height_role);
        if (image.model.Get<TouchMoveGraph>() == null) image.model.Add<TouchMoveGraph>().gg = touchArea;
        return image;
    }
}
