using static System.MathF;

namespace Toybox.Content.Scenes.Globe;

/// <summary>
/// Shows the player's progress: dots between the cities, flags on them, and rings around the current one. The state of the animator on the
/// same object says which city is current; on the way to the next one, the rings move.
/// </summary>
internal sealed class PathMarks(Vector3[] cities, Func<Vector3, float> height, Material[] flags) : SceneComponent
{
    private const int Dots = 7;
    private static readonly Vector4 Passed = new(.25f, .55f, .95f, 1), Present = new(1, .36f, .28f, 1), Later = new(.72f, .68f, .80f, 1);

    private Animator? animator;
    private string shown = "";
    private int from = 1, to = 1;

    public static string StateAt(int city) => $"MapTarget_{city}";

    /// <summary>A state for each city, and one for the way from each to the next.</summary>
    public static ClipSet Clips(int cities) => new(StateAt(1),
    [
        .. Enumerable.Range(1, cities).Select(static city => new Clip(StateAt(city), 1, Loop: true)),
        .. Enumerable.Range(1, cities - 1).Select(static city => new Clip($"{StateAt(city)}to{city + 1}", 2) { Next = StateAt(city + 1) }),
    ]);

    protected override void OnWake()
    {
        animator = Object.Get<Animator>();
        UpdateFlags();
        Object.Add(new SpriteEffect(Paint));
    }

    protected override void OnFrame() => UpdateFlags();

    private void UpdateFlags()
    {
        if (animator == null || animator.State == shown) return;
        shown = animator.State;
        string[] way = shown["MapTarget_".Length..].Split("to");
        (from, to) = (int.Parse(way[0]), int.Parse(way[^1]));
        for (int i = 0; i < flags.Length; i++) flags[i].SetColor(Material.Color, i + 1 < to ? Passed : i + 1 == to ? Present : Later);
    }

    private void Paint(SpritePen pen, float time)
    {
        float k = from == to ? 0 : .5f - .5f * Cos((float)animator!.NormalizedTime * PI);
        for (int city = 0; city < Math.Min(to, cities.Length - 1); city++)
            for (int i = 1; i <= Dots; i++)
            {
                var way = Vector3.Normalize(Vector3.Lerp(cities[city], cities[city + 1], i / (Dots + 1f)));
                bool isWalked = city + 1 < from || city + 1 == from && to > from && i / (Dots + 1f) < k;
                float pulse = isWalked ? 1 : 1 + .35f * Max(0, Sin(time * 4 - i * .8f));
                DrawOnGround(pen.Solid(), SpriteShape.Disc, way, size: .047f * pulse, isWalked ? 0x5A3A8E : 0xA83A1E, above: .013f);
                DrawOnGround(pen, SpriteShape.Disc, way, size: .033f * pulse, isWalked ? 0xFFF6E0 : 0xFF9A4A, above: .014f);
            }
        var here = Vector3.Normalize(Vector3.Lerp(cities[from - 1], cities[to - 1], k));
        DrawOnGround(pen.Solid(), SpriteShape.Ring, here, size: .41f + .03f * Sin(time * 3), 0xE8502C, above: .016f);
        DrawOnGround(pen, SpriteShape.Ring, here, size: .375f + .03f * Sin(time * 3), 0xFFD24A, above: .018f);
        DrawOnGround(pen.Light(), SpriteShape.Glow, here, size: .62f, ((Rgba)0xFF9A3C).Fade(.5f), above: .02f);
        var ground = Ground(here, above: .03f);
        for (int i = 0; i < 10; i++)
        {
            float life = (time * .5f + i * .3f) % 1, turn = i * .628f + time * .4f;
            pen.Facing(SpriteShape.Spark, ground + (Across(here) * Cos(turn) + Vector3.Cross(here, Across(here)) * Sin(turn)) * .34f + here
                * (.32f * life), size: .07f * Sin(life * PI), 0xFFE9A0);
        }
    }

    private Vector3 Ground(Vector3 way, float above) => way * (GlobeLand.Radius * (1 + Max(0, height(way)) + above));

    private static Vector3 Across(Vector3 way) => Vector3.Normalize(Vector3.Cross(way, Vector3.UnitZ));

    private void DrawOnGround(SpritePen pen, SpriteShape shape, Vector3 way, float size, Rgba color, float above)
    {
        var across = Across(way) * size;
        pen.Standing(shape, Ground(way, above), across, Vector3.Cross(way, across), color);
    }
}
