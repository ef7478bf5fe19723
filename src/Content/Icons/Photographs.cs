using Toybox.Content.Figures;
using Toybox.Content.Kit;
using Toybox.Content.Scenes.Maze;
using Toybox.Content.Scenes.Town;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Icons;

/// <summary>
/// Describes how the interface's pictures are rendered from 3D models: objects for icons; for each figure its head (head_KEY), its upper body
/// (card_KEY), the whole figure (KEY_draw), and a larger picture of bosses (pic_KEY).
/// </summary>
public static class Photographs
{
    /// <summary>In pixels.</summary>
    private const int IconSize = 192;
    // The field of view in degrees, the number of faces relative to a portrait, and the share of the picture that the object fills.
    private const float IconLens = 21.5f, IconDetail = .9f, IconFill = .82f;

    // Ink: the width of the dark outlines, as a share of the distance to the camera.
    private static readonly SceneLook IconLook = new()
    {
        Sun = new(-.45f, .72f, .70f), SunColor = new(1.14f, 1.08f, 1.0f), ShadeColor = new(.80f, .68f, .84f), Ink = .0052f,
    };

    /// <summary>The names of all icons that show objects.</summary>
    public static IEnumerable<string> IconNames => IconBook.Models.Keys;

    public static void Register(PhotoBook book)
    {
        book.Add(IconPhoto);
        book.Add(Portrait);
        book.Add(HousePictures.Find);
        MazePictures.Register(book);
    }

    private static Photo? IconPhoto(string name)
    {
        if (!IconBook.Models.TryGetValue(name, out var add)) return null;
        return new(IconSize, IconSize, BuildModel) { Look = IconLook, FieldOfView = IconLens, Fill = IconFill };

        IReadOnlyList<PhotoPart> BuildModel()
        {
            var b = new MeshBuilder(IconDetail);
            add(b);
            return [new(b.Build(), Matrix4x4.Identity)];
        }
    }

    private static Photo? Portrait(string name)
    {
        var figures = FigureBook.Current.All;
        // The range cuts the prefix or suffix off, which leaves the key of the figure.
        if (name.StartsWith("head_") && figures.TryGetValue(name[5..], out var figure))
            return Take(figure, IconSize, IconSize, figure.Head, figure.HeadSize, "Wait", moment: 0, turn: .25f);
        if (name.StartsWith("pic_boss") && figures.TryGetValue(name[4..], out figure))
            return Take(figure, width: 360, height: 360, figure.Head - new Vector3(0, figure.HeadSize * .25f, 0), reach: figure.HeadSize * 1.25f,
                "Wait", moment: 0, turn: .2f);
        if (name.StartsWith("card_") && figures.TryGetValue(name[5..], out figure))
            return Take(figure, width: 264, height: 352, figure.Head - new Vector3(0, figure.HeadSize * .42f, 0), reach: figure.HeadSize * 1.45f,
                "Wait", moment: 0, turn: .25f);
        if (name.EndsWith("_draw") && figures.TryGetValue(name[..^5], out figure))
            return Take(figure, width: 640, height: 840, new(0, figure.Height * .5f, 0), reach: figure.Height * .72f, "Show", moment: .85,
                turn: .30f) with
            { Fill = .94f };
        if (name == "icon_hero_unknown")
            return Take(UnknownFigure, IconSize, IconSize, UnknownFigure.Head, UnknownFigure.HeadSize, "Wait", moment: 0, turn: .25f);
        return null;
    }

    /// <summary>A dark silhouette in place of a figure that the player doesn't know yet.</summary>
    private static readonly Figure UnknownFigure = new("unknown", new MeshModel("unknown", detail =>
    {
        Rgba dark = 0x5A4E88, lighter = 0x7A6EA8;
        return HeroBuilder.Build(new(new(dark, dark, dark, lighter, lighter, dark, 0xC8B8F8)) { Hair = Hair.Short, Back = Back.Cape }, detail);
    }), Limb.Rig, Poses.Book);

    /// <param name="reach">From the middle of the picture to its upper edge.</param>
    /// <param name="moment">The time in the clip, in seconds.</param>
    /// <param name="turn">In radians; the figure looks a little to the side.</param>
    private static Photo Take(Figure figure, int width, int height, Vector3 middle, float reach, string clip, double moment, float turn)
    {
        // From the camera to the figure.
        const float Distance = 12;
        float lens = 2 * MathF.Atan(reach / Distance);
        return new(width, height, () =>
        {
            var pose = new Pose();
            figure.Poses.At(clip, moment, pose);
            var joints = new Matrix4x4[Rig.MaxJoints];
            pose.Fill(figure.Rig, joints);
            return [new(figure.Model.BuildUncached(1), pose.Root() * Yaw(turn), joints)];
        })
        {
            Eye = middle + new Vector3(0, Distance * .16f, Distance), Target = middle, FieldOfView = lens * 180 / MathF.PI,
            // Outlines get thinner the closer the camera is, and in large pictures.
            Look = new SceneLook { Ink = .030f * MathF.Tan(lens / 2) * (width > 300 ? .55f : 1) },
        };
    }
}
