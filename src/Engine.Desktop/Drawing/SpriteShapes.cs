using static System.MathF;

namespace Toybox.Desktop.Drawing;

/// <summary>
/// The pictures of the sprites, painted by formulas into one texture. The numbers in the formulas were chosen by eye: sizes and positions in
/// a square that goes from -1 to 1.
/// </summary>
internal static class SpriteShapes
{
    /// <summary>The size of the texture, in pixels.</summary>
    public const int Width = 1024, Height = 640;

    /// <summary>Brightness and alpha at a point, both from 0 to 1. X and y go from -1 to 1, y downwards.</summary>
    private delegate (float Light, float Alpha) Formula(float x, float y);

    // The largest first, as Pack needs it.
    private static readonly (SpriteShape Shape, int Size, Formula Paint)[] All =
    [
        (SpriteShape.MagicCircle, 256, MagicCircle),
        (SpriteShape.Ring, 128, Ring),
        (SpriteShape.Crescent, 128, Crescent),
        (SpriteShape.Burst, 128, Burst),
        (SpriteShape.Bubble, 128, Bubble),
        (SpriteShape.Snow, 128, Snow),
        (SpriteShape.Star, 128, Star),
        (SpriteShape.Heart, 128, Heart),
        (SpriteShape.Note, 128, Note),
        (SpriteShape.Leaf, 128, Leaf),
        (SpriteShape.Crystal, 128, Crystal),
        (SpriteShape.Bolt, 128, Bolt),
        (SpriteShape.Stroke, 128, Stroke),
        (SpriteShape.Feather, 128, Feather),
        (SpriteShape.Glow, 64, (x, y) => (1, Pow(Max(0, 1 - Distance(x, y)), 2))),
        (SpriteShape.Spark, 64, Spark),
        (SpriteShape.Puff, 64, (x, y) => (1 - .18f * SmoothStep(-.6f, .8f, y), Inside(.86f, .97f, Distance(x, y)))),
        (SpriteShape.Ray, 64, (x, y) => (1, Pow(Max(0, 1 - Abs(x)), 1.5f) * Pow(Max(0, (1 - y) / 2), 1.2f))),
        (SpriteShape.Flame, 64, Flame),
        (SpriteShape.Disc, 64, (x, y) => (1, Inside(.80f, .95f, Distance(x, y)))),
        (SpriteShape.Chevron, 64, (x, y) => (1, Inside(.20f, .27f, Abs(y + .25f - Abs(x) * .75f)) * Inside(.78f, .86f, Abs(x)))),
        (SpriteShape.Plus, 64, Plus),
        (SpriteShape.Hexagon, 64, Hexagon),
        (SpriteShape.Drop, 64, Drop),
        (SpriteShape.Seal, 64, Seal),
        (SpriteShape.Rock, 64, Rock),
        (SpriteShape.Eye, 64, Eye),
        (SpriteShape.Zed, 64, Zed),
        (SpriteShape.Anger, 64, Anger),
    ];

    /// <summary>Left, top, right and bottom of each shape in the texture, from 0 to 1; by the shape's number.</summary>
    public static readonly Vector4[] Places = Pack();

    /// <summary>The pixels of the texture: red, green, blue, alpha.</summary>
    public static byte[] Paint()
    {
        var pixels = new byte[Width * Height * 4];
        Parallel.ForEach(All, entry =>
        {
            var place = Places[(int)entry.Shape];
            var (left, top) = ((int)(place.X * Width), (int)(place.Y * Height));
            for (int y = 0; y < entry.Size; y++)
                for (int x = 0; x < entry.Size; x++)
                {
                    var (light, alpha) = entry.Paint((x + .5f) / entry.Size * 2 - 1, (y + .5f) / entry.Size * 2 - 1);
                    int at = ((top + y) * Width + left + x) * 4;
                    pixels[at] = pixels[at + 1] = pixels[at + 2] = (byte)Math.Clamp(light * 255, 0, 255);
                    pixels[at + 3] = (byte)Math.Clamp(alpha * 255, 0, 255);
                }
        });
        return pixels;
    }

    // Places the shapes in rows; all shapes of a row have the same size.
    private static Vector4[] Pack()
    {
        var places = new Vector4[All.Length];
        int x = 0, y = 0, rowHeight = 0;
        foreach (var (shape, size, _) in All)
        {
            bool isSmaller = rowHeight != 0 && size != rowHeight;
            if (isSmaller || x + size > Width) (x, y) = (0, y + rowHeight);
            rowHeight = size;
            // Half a pixel is left out at each side, so that neighbouring shapes don't bleed in.
            places[(int)shape] = new((x + .5f) / Width, (y + .5f) / Height, (x + size - .5f) / Width, (y + size - .5f) / Height);
            x += size;
        }
        return places;
    }

    /// <summary>The distance from the middle.</summary>
    private static float Distance(float x, float y) => Sqrt(x * x + y * y);

    /// <summary>A soft edge: rises smoothly from 0 to 1 while the value goes from one limit to the other.</summary>
    private static float SmoothStep(float from, float to, float value)
    {
        float t = Math.Clamp((value - from) / (to - from), 0, 1);
        return t * t * (3 - 2 * t);
    }

    /// <summary>The opposite: 1 up to the first limit, 0 from the second one on.</summary>
    private static float Inside(float from, float to, float value) => 1 - SmoothStep(from, to, value);

    private static (float, float) Ring(float x, float y)
    {
        float distance = Distance(x, y), line = SmoothStep(.70f, .88f, distance), glow = .25f * SmoothStep(.2f, .9f, distance);
        return (1, (line + glow) * Inside(.90f, .97f, distance));
    }

    private static (float, float) Star(float x, float y)
    {
        float edge = StarEdge(Atan2(-y, x), points: 5, outer: .92f, inner: .45f);
        return (1 - .15f * SmoothStep(-.5f, .8f, y), Inside(0, .05f, Distance(x, y) - edge));
    }

    private static (float, float) Spark(float x, float y)
    {
        float rays = Max(0, 1 - Sqrt(Abs(x)) - Sqrt(Abs(y))) * 4, core = Pow(Max(0, 1 - Distance(x, y) * 1.4f), 3);
        return (1, Min(1, rays + core));
    }

    private static (float, float) Plus(float x, float y)
    {
        float across = Max(Abs(x) - .75f, Abs(y) - .26f), upright = Max(Abs(x) - .26f, Abs(y) - .75f);
        return (1, Inside(0, .07f, Min(across, upright)));
    }

    /// <summary>A faint tile with a bright border.</summary>
    private static (float, float) Hexagon(float x, float y)
    {
        float distance = Max(Abs(y), Abs(x) * .866f + Abs(y) * .5f), border = SmoothStep(.62f, .72f, distance);
        return (1, Inside(.84f, .92f, distance) * (.35f + .65f * border));
    }

    /// <summary>The sign of anger in comics: four arcs, each around a corner.</summary>
    private static (float, float) Anger(float x, float y)
    {
        if (Max(Abs(x), Abs(y)) > .97f) return (1, 0);
        float fromCorner = Distance(Abs(x) - 1, Abs(y) - 1);
        return (1, Inside(.12f, .19f, Abs(fromCorner - .68f)));
    }

    /// <summary>The letter Z of sleeping figures.</summary>
    private static (float, float) Zed(float x, float y)
    {
        float bars = Max(0, Abs(x) - .55f) + Abs(Abs(y) - .62f), diagonal = Max(0, Abs(y) - .62f) + Abs(x + y * .89f) * .75f;
        return (1, Inside(.14f, .20f, Min(bars, diagonal)));
    }

    private static (float, float) MagicCircle(float x, float y)
    {
        float distance = Distance(x, y), angle = Atan2(y, x);
        float Circle(float radius, float width) => Inside(width * .6f, width, Abs(distance - radius));
        float alpha = Circle(.95f, .025f) + Circle(.80f, .015f) + Circle(.42f, .018f);
        // The six lines of a star of two triangles.
        for (int side = 0; side < 6 && distance < .80f; side++)
        {
            float turn = side * PI / 3 + PI / 2;
            alpha += Inside(.008f, .018f, Abs(x * Cos(turn) + y * Sin(turn) - .40f));
        }
        // 24 marks between the two outer circles.
        float tick = angle / (2 * PI) * 24;
        if (distance is > .84f and < .91f && Abs(tick - Floor(tick) - .5f) < .28f) alpha += .9f;
        return (1, Min(1, alpha) + .10f * Inside(.9f, .97f, distance));
    }

    /// <summary>The trace of a swung blade: an arc that is thin at its start and wide at its end.</summary>
    private static (float, float) Crescent(float x, float y)
    {
        float along = (Atan2(y, x) + 2.5f) / 4.2f;
        if (along is < 0 or > 1) return (1, 0);
        float width = Sin(along * PI * .5f) * .34f * Inside(.93f, 1, along);
        float depth = (.94f - Distance(x, y)) / Max(width, .001f);
        return (1, depth < 0 ? 0 : Inside(.55f, 1, depth) * SmoothStep(0, .06f, depth));
    }

    /// <summary>Eleven spikes of different length.</summary>
    private static (float, float) Burst(float x, float y)
    {
        float spike = Atan2(y, x) / (2 * PI) * 11, beside = Abs(spike - Floor(spike) - .5f) * 2;
        int number = ((int)Floor(spike) % 11 + 11) % 11;
        float reach = .42f + (.50f - .16f * (number % 2) - .08f * (number % 3)) * Pow(1 - beside, 1.3f);
        return (1, Inside(reach - .03f, reach + .02f, Distance(x, y)));
    }

    /// <summary>A protective bubble with a pattern of cells and a reflection.</summary>
    private static (float, float) Bubble(float x, float y)
    {
        float distance = Distance(x, y);
        float cells = Abs(Sin(x * 9) * Sin((x * .5f + y * .87f) * 9) * Sin((x * .5f - y * .87f) * 9));
        float glint = Exp(-((x + .42f) * (x + .42f) * 14 + (y + .5f) * (y + .5f) * 22));
        if (distance > .97f) return (1, 0);
        float rim = .8f * Pow(distance, 5), borders = .10f * Inside(0, .10f, cells);
        return (1, (.16f + rim + borders + .8f * glint) * Inside(.93f, .97f, distance));
    }

    private static (float, float) Flame(float x, float y)
    {
        float down = y * .5f + .5f, width = Sin(Pow(down, .7f) * PI) * .75f;
        return (1, Inside(.75f, 1, Abs(x + .12f * Sin(down * 6)) / Max(width, .01f)));
    }

    /// <summary>How far a star reaches in a direction. Its tips have the outer distance from the middle, its notches the inner one.</summary>
    private static float StarEdge(float angle, int points, float outer, float inner)
    {
        float step = PI / points, fromTip = Abs(IEEERemainder(angle - PI / 2, 2 * step));
        // The straight edge between a tip and a notch.
        return outer * inner * Sin(step) / (outer * Sin(fromTip) + inner * Sin(step - fromTip));
    }

    /// <summary>A snowflake: three lines through the middle, with branches.</summary>
    private static (float, float) Snow(float x, float y)
    {
        float alpha = 0;
        for (int arm = 0; arm < 3; arm++)
        {
            float c = Cos(arm * PI / 3), s = Sin(arm * PI / 3), along = x * c + y * s, beside = Abs(y * c - x * s);
            alpha = Max(alpha, Inside(.05f, .09f, beside) * Inside(.84f, .9f, Abs(along)));
            float branch = Min(Abs(Abs(along) - .45f - beside), Abs(Abs(along) - .20f - beside));
            alpha = Max(alpha, Inside(.05f, .09f, branch) * Inside(.22f, .28f, beside));
        }
        return (1, alpha);
    }

    private static (float, float) Heart(float x, float y)
    {
        // The curve (w² + h² - size)³ = w² h³ has the shape of a heart.
        float h = -y * 1.15f + .12f, w = x * 1.15f, a = w * w + h * h - .62f;
        return (1 - .15f * SmoothStep(-.5f, .8f, y), Inside(-.02f, .02f, a * a * a - w * w * h * h * h));
    }

    /// <summary>A musical note.</summary>
    private static (float, float) Note(float x, float y)
    {
        float head = Distance((x + .30f) / .36f, (y - .62f) / .27f) - 1;
        float stem = Max(Abs(x - .01f) - .055f, Abs(y + .12f) - .75f);
        float flag = Max(Abs(y + .62f - (x - .04f) * .75f) - .15f, Abs(x - .26f) - .26f);
        return (1, Inside(0, .06f, Min(head * .3f, Min(stem, flag))));
    }

    private static (float, float) Leaf(float x, float y)
    {
        float along = (y + .95f) / 1.9f, width = Sin(Pow(Math.Clamp(along, 0, 1), .8f) * PI) * .48f;
        return (1 - .25f * Inside(.02f, .05f, Abs(x)), along is < 0 or > 1 ? 0 : Inside(width - .05f, width, Abs(x)));
    }

    private static (float, float) Drop(float x, float y)
    {
        float along = (y + .95f) / 1.9f;
        float width = along < .62f ? along * along * 1.55f : Sqrt(Max(0, .36f - (along - .62f) * (along - .62f) * 2.5f));
        return (1, along is < 0 or > 1 ? 0 : Inside(width - .08f, width, Abs(x)));
    }

    /// <summary>A shard with three faces.</summary>
    private static (float, float) Crystal(float x, float y)
    {
        float width = y switch
        {
            < -.35f => .36f * (y + .96f) / .61f,
            < .6f => .36f - .06f * (y + .35f),
            _ => .30f * (.97f - y) / .37f
        };
        float light = x switch { < -.10f => .72f, < .10f => 1, _ => .86f };
        return (light, Inside(width - .04f, width, Abs(x)));
    }

    private static readonly Vector2[] BoltCorners = [new(-.02f, -.95f), new(-.50f, .16f), new(-.09f, .16f), new(-.32f, .95f),
        new(.50f, -.20f), new(.09f, -.20f), new(.44f, -.95f)];

    private static (float, float) Bolt(float x, float y) => (1, Inside(-.03f, .02f, DistanceFrom(BoltCorners, new(x, y))));

    /// <summary>Distance to the edge of a polygon; below 0 inside.</summary>
    private static float DistanceFrom(Vector2[] corners, Vector2 at)
    {
        float nearest = float.MaxValue;
        bool isInside = false;
        for (int i = 0, last = corners.Length - 1; i < corners.Length; last = i++)
        {
            Vector2 a = corners[i], side = corners[last] - a, to = at - a;
            nearest = Min(nearest, (to - side * Math.Clamp(Vector2.Dot(to, side) / side.LengthSquared(), 0, 1)).Length());
            // A point is inside if a line from it to the right crosses an odd number of sides.
            bool crossesHeight = a.Y > at.Y != corners[last].Y > at.Y;
            if (crossesHeight && at.X < side.X * to.Y / side.Y + a.X) isInside = !isInside;
        }
        return isInside ? -nearest : nearest;
    }

    /// <summary>A brush stroke that runs dry to the right.</summary>
    private static (float, float) Stroke(float x, float y)
    {
        float width = .30f * Sqrt(Max(0, 1 - x * x / .92f)) * (1 - .25f * x), hair = Sin(y * 47) * .5f + .5f;
        return (1, Inside(width - .06f, width, Abs(y - .10f * Sin(x * 2.6f))) * (1 - SmoothStep(.05f, .95f, x) * SmoothStep(.35f, .6f, hair)));
    }

    private static (float, float) Feather(float x, float y)
    {
        float along = (y + .95f) / 1.9f, width = Sin(Pow(Math.Clamp(along, 0, 1), 1.25f) * PI) * .36f, barb = (y - Abs(x) * .9f) * 3.1f;
        float cut = Abs(x) > .12f && barb - Floor(barb) < .12f ? 0 : 1;
        return (1 - .22f * Inside(.02f, .05f, Abs(x)),
            along is < 0 or > 1 ? 0 : Max(Inside(width - .05f, width, Abs(x)) * cut, Inside(.02f, .05f, Abs(x))));
    }

    /// <summary>A stamp: a square with a sign cut out of it.</summary>
    private static (float, float) Seal(float x, float y)
    {
        float outerBars = Max(Abs(x) - .5f, Abs(Abs(y) - .45f) - .08f), middleBar = Max(Abs(x) - .32f, Abs(y) - .07f);
        float upright = Max(Abs(x) - .08f, Abs(y) - .5f);
        float sign = Min(Min(outerBars, upright), middleBar);
        return (1, Inside(.80f, .90f, Max(Abs(x), Abs(y))) * SmoothStep(0, .05f, sign));
    }

    private static (float, float) Rock(float x, float y)
    {
        float angle = Atan2(y, x), edge = .78f + .10f * Sin(angle * 3 + 1) + .06f * Sin(angle * 7);
        return (1 - .38f * SmoothStep(-.25f, .15f, y * .8f + x * .4f), Inside(edge - .05f, edge, Distance(x, y)));
    }

    /// <summary>An evil eye with a slit.</summary>
    private static (float, float) Eye(float x, float y)
    {
        float lid = .52f * (1 - x * x / .9f);
        return (1 - .92f * Inside(.08f, .14f, Abs(x) + Max(0, Abs(y) - .2f)), Inside(lid - .08f, lid, Abs(y)));
    }
}
