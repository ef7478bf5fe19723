using static System.MathF;

namespace Toybox.Content.Scenes.Globe;

/// <summary>
/// Shows the player's progress on the globe: dots between the cities, flags on them, and rings around the current one. The state of the
/// animator on the same object says which city is current; on the way to the next one, the rings move. Cities are numbered from 1.
/// </summary>
/// <param name="cities">Their directions from the middle of the globe.</param>
/// <param name="height">The height of the land in a direction, as a share of the globe's radius.</param>
/// <param name="flags">The material of each city's flag.</param>
internal sealed class PathMarks(Vector3[] cities, Func<Vector3, float> height, Material[] flags) : SceneComponent
{
    /// <summary>The number of dots between two cities.</summary>
    private const int Dots = 7;

    // The colours of the flags on cities that the player has left behind, is in, and hasn't reached.
    private static readonly Vector4 PassedColor = new(.25f, .55f, .95f, 1), CurrentColor = new(1, .36f, .28f, 1),
        LaterColor = new(.72f, .68f, .80f, 1);

    /// <summary>The beginning of the names of all states: "MapTarget_3", and "MapTarget_3to4" for the way to the next city.</summary>
    private const string StatePrefix = "MapTarget_";

    private Animator? animator;
    /// <summary>The animator's state that the flags show.</summary>
    private string shown = "";

    /// <summary>The cities between which the rings are; both are the same while nothing moves.</summary>
    private int from = 1, to = 1;

    public static string StateAt(int city) => $"{StatePrefix}{city}";

    /// <summary>A state for each city, and one for the way from each to the next.</summary>
    public static ClipSet Clips(int cities) => new(StateAt(1),
    [
        .. Enumerable.Range(1, cities).Select(static city => new Clip(StateAt(city), Length: 1, Loop: true)),
        .. Enumerable.Range(1, cities - 1).Select(static city => new Clip($"{StateAt(city)}to{city + 1}", Length: 2) { Next = StateAt(city + 1) }),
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
        string[] ends = shown[StatePrefix.Length..].Split("to");
        (from, to) = (int.Parse(ends[0]), int.Parse(ends[^1]));
        for (int i = 0; i < flags.Length; i++)
        {
            int city = i + 1;
            var reached = city == to ? CurrentColor : PassedColor;
            flags[i].SetColor(Material.Color, city > to ? LaterColor : reached);
        }
    }

    /// <summary>The pen keeps its settings: after Light() all shapes add light, after Solid() they cover the ground.</summary>
    private void Paint(SpritePen pen, float time)
    {
        // How far the rings are on their way.
        float share = from == to ? 0 : .5f - .5f * Cos((float)animator!.NormalizedTime * PI);
        // All ways that the player has walked, and the one to the next city, if there is one.
        for (int city = 1; city <= Math.Min(to, cities.Length - 1); city++)
            for (int dot = 1; dot <= Dots; dot++)
            {
                float at = dot / (Dots + 1f);
                var direction = Vector3.Normalize(Vector3.Lerp(cities[city - 1], cities[city], at));
                bool isOnCurrentWay = city == from && to > from;
                bool isWalked = city < from || isOnCurrentWay && at < share;
                float pulse = isWalked ? 1 : 1 + .35f * Max(0, Sin(time * 4 - dot * .8f));
                DrawOnGround(pen.Solid(), SpriteShape.Disc, direction, size: .047f * pulse, isWalked ? 0x5A3A8E : 0xA83A1E, above: .013f);
                DrawOnGround(pen, SpriteShape.Disc, direction, size: .033f * pulse, isWalked ? 0xFFF6E0 : 0xFF9A4A, above: .014f);
            }
        var here = Vector3.Normalize(Vector3.Lerp(cities[from - 1], cities[to - 1], share));
        DrawOnGround(pen.Solid(), SpriteShape.Ring, here, size: .41f + .03f * Sin(time * 3), 0xE8502C, above: .016f);
        DrawOnGround(pen, SpriteShape.Ring, here, size: .375f + .03f * Sin(time * 3), 0xFFD24A, above: .018f);
        DrawOnGround(pen.Light(), SpriteShape.Glow, here, size: .62f, ((Rgba)0xFF9A3C).Fade(.5f), above: .02f);
        var ground = Ground(here, above: .03f);
        for (int i = 0; i < 10; i++)
        {
            float life = (time * .5f + i * .3f) % 1, turn = i * .628f + time * .4f;
            var aside = (Across(here) * Cos(turn) + Vector3.Cross(here, Across(here)) * Sin(turn)) * .34f;
            pen.Facing(SpriteShape.Spark, ground + aside + here * (.32f * life), size: .07f * Sin(life * PI), 0xFFE9A0);
        }
    }

    /// <summary>The point on the ground in a direction, or a little above.</summary>
    private Vector3 Ground(Vector3 direction, float above) => direction * (GlobeLand.Radius * (1 + Max(0, height(direction)) + above));

    /// <summary>A direction along the ground.</summary>
    private static Vector3 Across(Vector3 direction) => Vector3.Normalize(Vector3.Cross(direction, Vector3.UnitZ));

    private void DrawOnGround(SpritePen pen, SpriteShape shape, Vector3 direction, float size, Rgba color, float above)
    {
        var across = Across(direction) * size;
        pen.Standing(shape, Ground(direction, above), across, Vector3.Cross(direction, across), color);
    }
}
