using SkiaSharp;

namespace Toybox.Client;

/// <summary>
/// Lets the fighters of one side step out of each other's way, each as little as it takes, so that nobody and no health bar
/// hides another. Only the picture changes: rows, columns and the rules stay those of the seats.
/// </summary>
public sealed class FieldSpacing
{
    private const float Step = .5f, Sideways = 4, Lengthways = 3, HalfCourt = 8.5f, NearestToMiddle = 4;
    private const int Rounds = 6;

    // What a step of one unit costs, and each pixel outside of the free area. 1 is the cost of a wholly hidden figure.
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

    /// <summary>Where each of them stands, so that all is well in every one of these views.</summary>
    public static Vector3[] Of(FieldRole[] roles, params FieldView[] views)
    {
        var spacing = new FieldSpacing(roles, views);
        // Large ones first: they decide how much room is left.
        int[] order = [.. Enumerable.Range(0, roles.Length).OrderByDescending(i => roles[i].Size)];
        for (int round = 0; round < Rounds; round++)
        {
            // Short steps at first, so that of two figures in one line both give way, not only one.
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

/// <summary>What a fighter and his health bar take of the canvas.</summary>
public readonly record struct Silhouette(SKRect Body, SKRect Bar)
{
    /// <summary>The largest share that one of two fighters hides of the other's body, head or bar; 0 to 1.</summary>
    public static float Hidden(in Silhouette a, in Silhouette b)
    {
        var rear = a.Body.Bottom < b.Body.Bottom ? a : b;
        float bodies = Shared(a.Body, b.Body) / Area(rear.Body);
        float bars = Shared(a.Bar, b.Bar) / Area(a.Bar);
        float heads = Math.Max(Shared(a.Bar, b.Head) / Area(b.Head), Shared(b.Bar, a.Head) / Area(a.Head));
        return Math.Max(bodies, Math.Max(bars, heads));
    }

    // Only this part must stay free of health bars: a bar may cover feet. Small monsters count as head from top to bottom.
    private SKRect Head => new(Body.Left, Body.Top, Body.Right, Body.Top + Math.Max(Body.Height * .7f, Math.Min(Body.Height, Body.Width * .7f)));

    private static float Area(SKRect box) => box.Width * box.Height;

    private static float Shared(SKRect a, SKRect b) =>
        Math.Max(0, Math.Min(a.Right, b.Right) - Math.Max(a.Left, b.Left)) * Math.Max(0, Math.Min(a.Bottom, b.Bottom) - Math.Max(a.Top, b.Top));
}

/// <summary>The field as one pose of the camera shows it, on a canvas of the usual height.</summary>
/// <param name="top">Where the free area begins, below the order of turns.</param>
public sealed class FieldView(Lens lens, Vector3 eye, float top)
{
    // Room for a weapon between a body and the edge.
    private const float Margin = 56;

    // A round body reaches below the point on which it stands, by this share of its half width.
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

    /// <summary>By how many pixels a fighter leaves the free area.</summary>
    public float Outside(in Silhouette seen) =>
        Math.Max(0, Margin - seen.Body.Left) + Math.Max(0, seen.Body.Right + Margin - Canvas.Width) + Math.Max(0, top - seen.Bar.Top);

    private Vector2 ToCanvas(Vector3 point)
    {
        var seen = lens.Project(point);
        return new((1 + seen.X) / 2 * Canvas.Width, (1 - seen.Y) / 2 * Canvas.LowestHeight);
    }
}
