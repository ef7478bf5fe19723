/*
 * Builds two mirrored wings whose pose is calculated anew from the time. The animator only
 * supplies the state and its progress: "Active" adds a wide spread to the steady beat, then leads
 * back to "Idle".
 */
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Scenes.Maze;

/// <summary>A pair of wings for the expedition's screen. They move as if they breathed, and spread wide when a hero comes back to life.</summary>
public static class ReviveWings
{
    public const string Key = "Wings_Eff";

    /// <summary>The length of one unit of the mesh on the screen, in pixels.</summary>
    private const float UnitPixels = 190;

    private const float SpreadSeconds = 1.5f;

    /// <summary>
    /// The idle beat doesn't read this clip, but its length of 2 seconds matches one period of
    /// Sin(time * PI).
    /// </summary>
    private static readonly ClipSet Clips = new("Idle", new Clip("Idle", Length: 2, Loop: true), new Clip("Active", SpreadSeconds) { Next = "Idle" });

    public static SceneObject Make()
    {
        var wings = new SceneObject(Key) { Scale = new(UnitPixels) };
        var animator = wings.Add(new Animator(Clips));
        foreach (int side in (int[])[-1, 1])
        {
            var wing = new SceneObject("Wing", wings).Add(new MeshRenderer(new MeshModel("wing", detail => Wing(detail, side))));
            wing.Motion = time =>
            {
                // Rises from 0 to 1 at .75 seconds and falls back to 0, so the wings enter and
                // leave the spread without a jump.
                float spread = animator.State == "Active" ? Sin((float)animator.NormalizedTime * PI) : 0;
                float beat = .08f * Sin(time * PI) + spread * (.25f + .2f * Sin(time * 14));
                // Turning comes first, while the wing's root is still at the origin. Scaling comes
                // last and so also widens the gap between the wings.
                return Roll(side * beat) * Move(side * .25f, -.3f, 0) * Size(1 + .2f * spread);
            };
        }
        return wings;
    }

    private static MeshData Wing(float detail, int side)
    {
        var b = new MeshBuilder(detail) { Gloss = .3f };
        for (int i = 0; i < 6; i++)
        {
            // From the top feather to the lowest, the angle falls from .85 to -.4 and the length
            // from 1.3 to .75.
            float angle = .85f - i * .25f, length = 1.3f - .11f * i;
            var bend = new Vector3(side * Cos(angle + .25f), Sin(angle + .25f), .1f) * length * .55f;
            var tip = new Vector3(side * Cos(angle), Sin(angle), 0) * length;
            b.Horn(default, bend, tip, radius: .11f, i % 2 == 0 ? 0xFFE9B0 : 0xD8E8FF, faces: (10, 8), flatness: 1.6f, rootExtra: .05f,
                tipColor: i % 2 == 0 ? 0xFFB84A : 0x8AC0F8);
        }
        return b.Build();
    }
}
