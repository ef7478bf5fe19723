using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Scenes.Town.Details;

namespace Toybox.Content.Scenes.Town;

/// <summary>Five pillars round a floating crystal.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a person is 1 unit high. The points of a lathe are (radius, height). A gloss holds for
/// all following solids, until the next one is set. From a gloss of 2 on, parts glow. Solids without ink have no dark outline.
/// </remarks>
internal static class ResonanceHall
{
    private static readonly Rgba[] Gems = [0xFF6A5A, 0xFFC23C, 0x6AD86A, 0x4AB4F8, 0xB86AF8];

    public static void Add(MeshBuilder b)
    {
        b.Gloss = .1f;
        // Two round steps with a ring of light.
        b.Drum(default, radius: 2.15f, topRadius: 2.05f, height: .24f, 0xB8D8F0, sides: 28, bevel: .05f);
        b.Drum(new(0, .24f, 0), radius: 1.15f, topRadius: 1.08f, height: .22f, 0xEDF6FF, sides: 22, bevel: .05f);
        b.Gloss = 2;
        b.WithoutInk(() => b.Ring(new(0, .25f, 0), radius: 1.62f, tubeRadius: .045f, 0x8AF6E8, faces: (30, 4), flatness: .3f));
        for (int i = 0; i < 5; i++)
        {
            // A pillar with a golden ring and a gem on top.
            var at = OnCircle(PI / 2 + (i + .5f) * 2 * PI / 5, 1.65f, .24f);
            b.Gloss = .1f;
            b.Drum(at, radius: .26f, topRadius: .19f, height: 1.05f, Cream, sides: 10);
            b.Gloss = .8f;
            b.Ring(at + new Vector3(0, 1.05f, 0), radius: .20f, tubeRadius: .06f, Paint.Gold, faces: (12, 5));
            b.Gloss = 1;
            b.Ball(at + new Vector3(0, 1.36f, 0), radius: new(.25f), Gems[i], faces: (12, 8), shade: .1f);
        }
    }

    /// <summary>The crystal in its tilted ring; its middle is the origin.</summary>
    public static MeshData Crystal(float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = 1 };
        b.Lathe(default, top: 0xF0FFFF, bottom: 0x3FB8D8, sides: 6, (0, -1.15f), (.52f, -.15f), (.52f, .25f), (0, 1.35f));
        b.Gloss = .8f;
        b.At(Place.Pitch(.35f) * Place.Roll(.2f), () => b.Ring(new(0, .05f, 0), radius: .92f, tubeRadius: .05f, Paint.Gold, faces: (28, 5)));
        return b.Build();
    }
}
