using SkiaSharp;

namespace Toybox.Client;

/// <summary>
/// Moves the fighters of one team apart, as little as possible, so that no figure or health bar
/// covers another. This is only visual: the battle rules still use the rows and columns of the seats.
/// </summary>
public sealed class FieldSpacing
{
    private const float Step = .5f, Sideways = 4, Lengthways = 3, HalfCourt = 8.5f, NearestToMiddle = 4;
    private const int Rounds = 6;

    // The cost of the squared distance moved, and of each pixel outside the free area. A completely hidden figure costs 1.
    private const float StepCost = .003f, OutsideCost = .02f;

    private readonly FieldRole[] roles;
    private readonly FieldView[] views;
    private readonly Vector3[] homes, places;
    private readonly Silhouette[][] seen;

    private FieldSpacing(FieldRole[] roles, FieldView[] views)
    {
        (this.roles, this.views) = (roles, views);
        homes = [.. roles.Select(static role => FieldPlan.Seat(role.side == TeamSide.OwnSide, role.Seat.seatId))];
        places = [.. homes];
        seen = [.. roles.Select((role, i) => Look(role, homes[i]))];
    }

    /// <summary>Finds a place for each fighter that works in all of the given views.</summary>
    public static Vector3[] Of(FieldRole[] roles, params FieldView[] views)
    {
        var spacing = new FieldSpacing(roles, views);
        // Large ones first: they decide how much room is left.
        int[] order = [.. Enumerable.Range(0, roles.Length).OrderByDescending(i => roles[i].Size)];
        for (int round = 0; round < Rounds; round++)
        {
            // Short steps first, so that two overlapping figures both move a little, instead of one moving far.
            float reach = 1 + round * .5f;
            foreach (int i in order) spacing.MoveToBest(i, reach);
        }
        return spacing.places;
    }

    private void MoveToBest(int i, float reach)
    {
        var from = places[i];
        float least = Cost(i, from, seen[i]);
        if (least == 0) return;
        for (float x = -reach; x <= reach; x += Step)
            for (float z = -reach; z <= reach; z += Step)
            {
                var place = from + new Vector3(x, 0, z);
                if (!MayStand(i, place)) continue;
                var look = Look(roles[i], place);
                float cost = Cost(i, place, look);
                if (cost < least) (least, places[i], seen[i]) = (cost, place, look);
            }
    }

    private bool MayStand(int i, Vector3 place) =>
        Math.Abs(place.X - homes[i].X) <= Sideways && Math.Abs(place.Z - homes[i].Z) <= Lengthways
        && Math.Abs(place.X) <= HalfCourt && Math.Abs(place.Z) >= NearestToMiddle;

    private Silhouette[] Look(FieldRole role, Vector3 place) => Array.ConvertAll(views, view => view.Of(role, place));

    private float Cost(int i, Vector3 place, Silhouette[] look)
    {
        float cost = StepCost * Vector3.DistanceSquared(place, homes[i]);
        for (int view = 0; view < views.Length; view++)
        {
            cost += OutsideCost * views[view].Outside(look[view]);
            for (int other = 0; other < roles.Length; other++)
                if (other != i) cost += Silhouette.Hidden(look[view], seen[other][view]);
        }
        return cost;
    }
}

/// <summary>The areas of the canvas that a fighter and his health bar cover.</summary>
public readonly record struct Silhouette(SKRect Body, SKRect Bar)
{
    /// <summary>How much two fighters overlap: the largest hidden share of a body, head or health bar, from 0 to 1.</summary>
    public static float Hidden(in Silhouette a, in Silhouette b)
    {
        var rear = a.Body.Bottom < b.Body.Bottom ? a : b;
        float bodies = Shared(a.Body, b.Body) / Area(rear.Body);
        float bars = Shared(a.Bar, b.Bar) / Area(a.Bar);
        float heads = Math.Max(Shared(a.Bar, b.Head) / Area(b.Head), Shared(b.Bar, a.Head) / Area(a.Head));
        return Math.Max(bodies, Math.Max(bars, heads));
    }

    // The upper part of the body, which health bars must not cover; they may cover the feet. A small monster counts as a head completely.
    private SKRect Head => new(Body.Left, Body.Top, Body.Right, Body.Top + Math.Max(Body.Height * .7f, Math.Min(Body.Height, Body.Width * .7f)));

    private static float Area(SKRect box) => box.Width * box.Height;

    private static float Shared(SKRect a, SKRect b) =>
        Math.Max(0, Math.Min(a.Right, b.Right) - Math.Max(a.Left, b.Left)) * Math.Max(0, Math.Min(a.Bottom, b.Bottom) - Math.Max(a.Top, b.Top));
}

/// <summary>The field as seen from one camera pose, on a canvas of the lowest height.</summary>
/// <param name="top">The upper edge of the free area, below the turn order.</param>
public sealed class FieldView(Lens lens, Vector3 eye, float top)
{
    // Room for a weapon between a body and the edge.
    private const float Margin = 56;

    // A round body extends below its base point by this share of its half width.
    private const float Belly = .3f;
    private const float AirOverHead = .5f;

    public Silhouette Of(FieldRole role, Vector3 place)
    {
        float height = role.BloodPoint.Position.Y * role.roleObject.Scale.Y;
        var over = place + new Vector3(0, height, 0);
        Vector2 feet = ToCanvas(place), point = ToCanvas(over);
        float half = Math.Abs(ToCanvas(place + new Vector3(role.Width / 2, 0, 0)).X - feet.X);
        float crown = ToCanvas(over - new Vector3(0, AirOverHead, 0)).Y;
        return new(new(feet.X - half, crown, feet.X + half, feet.Y + half * Belly), Main.BloodExt.BoxAt(point, Vector3.Distance(eye, over)));
    }

    /// <summary>By how many pixels a fighter extends beyond the free area.</summary>
    public float Outside(in Silhouette seen) =>
        Math.Max(0, Margin - seen.Body.Left) + Math.Max(0, seen.Body.Right + Margin - Canvas.Width) + Math.Max(0, top - seen.Bar.Top);

    private Vector2 ToCanvas(Vector3 point)
    {
        var seen = lens.Project(point);
        return new((1 + seen.X) / 2 * Canvas.Width, (1 - seen.Y) / 2 * Canvas.LowestHeight);
    }
}
