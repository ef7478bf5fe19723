using SkiaSharp;

namespace Toybox.Client;

/// <summary>
/// Moves the fighters of one team apart, as little as possible, so that no fighter or health bar covers another. This is only visual: the
/// battle rules still use the rows and columns of the seats. It tries places around each fighter and takes the one with the lowest cost, a sum
/// of what is hidden and how far he has moved.
/// </summary>
public sealed class FieldSpacing
{
    /// <summary>The distance between two places that are tried.</summary>
    private const float Step = .5f;
    /// <summary>How far a fighter may be from his seat.</summary>
    private const float MaxSideways = 4, MaxLengthways = 3;
    /// <summary>The limits of the field: from the middle to the sides, and from the line between the teams.</summary>
    private const float HalfWidth = 8.5f, MinFromOtherTeam = 4;
    /// <summary>How often a better place is searched for each fighter.</summary>
    private const int Rounds = 6;

    // The cost of the squared distance moved, and of each pixel outside the free area. A completely hidden fighter costs 1.
    private const float DistanceCost = .003f, OutsideCost = .02f;

    private readonly FieldRole[] roles;
    private readonly FieldView[] views;
    /// <summary>By fighter: the place of his seat, and the best place so far.</summary>
    private readonly Vector3[] homes, places;
    /// <summary>What each fighter covers at his best place, by fighter and view.</summary>
    private readonly Silhouette[][] silhouettes;

    private FieldSpacing(FieldRole[] roles, FieldView[] views)
    {
        (this.roles, this.views) = (roles, views);
        homes = [.. roles.Select(static role => FieldPlan.Seat(role.side == TeamSide.OwnSide, role.Seat.seatId))];
        places = [.. homes];
        silhouettes = [.. roles.Select((role, i) => SilhouettesAt(role, homes[i]))];
    }

    /// <summary>Finds a place for each fighter that works in all of the given views.</summary>
    public static Vector3[] Of(FieldRole[] roles, params FieldView[] views)
    {
        var spacing = new FieldSpacing(roles, views);
        // Large fighters first: they decide how much room is left.
        int[] order = [.. Enumerable.Range(0, roles.Length).OrderByDescending(i => roles[i].Size)];
        for (int round = 0; round < Rounds; round++)
        {
            // Short distances first, so that two overlapping fighters both move a little, instead of one moving far.
            float reach = 1 + round * .5f;
            foreach (int i in order) spacing.MoveToBest(i, reach);
        }
        return spacing.places;
    }

    private void MoveToBest(int i, float reach)
    {
        var from = places[i];
        float lowestCost = Cost(i, from, silhouettes[i]);
        if (lowestCost == 0) return;
        for (float x = -reach; x <= reach; x += Step)
            for (float z = -reach; z <= reach; z += Step)
            {
                var place = from + new Vector3(x, 0, z);
                if (!MayStand(i, place)) continue;
                var silhouettesHere = SilhouettesAt(roles[i], place);
                float cost = Cost(i, place, silhouettesHere);
                if (cost >= lowestCost) continue;
                lowestCost = cost;
                places[i] = place;
                silhouettes[i] = silhouettesHere;
            }
    }

    private bool MayStand(int i, Vector3 place) =>
        Math.Abs(place.X - homes[i].X) <= MaxSideways && Math.Abs(place.Z - homes[i].Z) <= MaxLengthways
        && Math.Abs(place.X) <= HalfWidth && Math.Abs(place.Z) >= MinFromOtherTeam;

    /// <summary>What the fighter would cover at this place, in each view.</summary>
    private Silhouette[] SilhouettesAt(FieldRole role, Vector3 place) => Array.ConvertAll(views, view => view.Of(role, place));

    private float Cost(int i, Vector3 place, Silhouette[] silhouettesHere)
    {
        float cost = DistanceCost * Vector3.DistanceSquared(place, homes[i]);
        for (int view = 0; view < views.Length; view++)
        {
            cost += OutsideCost * views[view].Outside(silhouettesHere[view]);
            for (int other = 0; other < roles.Length; other++)
                if (other != i) cost += Silhouette.Hidden(silhouettesHere[view], silhouettes[other][view]);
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
        // The fighter whose feet are higher on the screen stands behind the other, so his body is hidden.
        var rear = a.Body.Bottom < b.Body.Bottom ? a : b;
        float bodies = Shared(a.Body, b.Body) / Area(rear.Body);
        float bars = Shared(a.Bar, b.Bar) / Area(a.Bar);
        float heads = Math.Max(Shared(a.Bar, b.Head) / Area(b.Head), Shared(b.Bar, a.Head) / Area(a.Head));
        return Math.Max(bodies, Math.Max(bars, heads));
    }

    /// <summary>
    /// The upper part of the body, which health bars must not cover; they may cover the feet. A monster that is low and wide counts as a head
    /// completely.
    /// </summary>
    private SKRect Head
    {
        get
        {
            const float share = .7f;
            float height = Math.Max(Body.Height * share, Math.Min(Body.Height, Body.Width * share));
            return new(Body.Left, Body.Top, Body.Right, Body.Top + height);
        }
    }

    private static float Area(SKRect box) => box.Width * box.Height;

    /// <summary>The area that two boxes have in common.</summary>
    private static float Shared(SKRect a, SKRect b)
    {
        float width = Math.Min(a.Right, b.Right) - Math.Max(a.Left, b.Left);
        float height = Math.Min(a.Bottom, b.Bottom) - Math.Max(a.Top, b.Top);
        return Math.Max(0, width) * Math.Max(0, height);
    }
}

/// <summary>The field as seen from one camera pose, on the lowest canvas that the game can have: there is least room on it.</summary>
/// <param name="cameraPlace">The place of the camera on the field.</param>
/// <param name="top">The upper edge of the free area, below the turn order, in pixels.</param>
public sealed class FieldView(Lens lens, Vector3 cameraPlace, float top)
{
    /// <summary>Room for a weapon between a body and the edge, in pixels.</summary>
    private const float Margin = 56;

    /// <summary>A round body extends below the point between its feet, by this share of its half width.</summary>
    private const float Belly = .3f;

    /// <summary>The distance between the head and the point of the health bar, on the field.</summary>
    private const float BarAboveHead = .5f;

    /// <summary>What a fighter at this place covers.</summary>
    public Silhouette Of(FieldRole role, Vector3 place)
    {
        float barHeight = role.BloodPoint.Position.Y * role.roleObject.Scale.Y;
        var barPlace = place + new Vector3(0, barHeight, 0);
        var bar = Main.BloodExt.BoxAt(ToCanvas(barPlace), Vector3.Distance(cameraPlace, barPlace));

        var feet = ToCanvas(place);
        float halfWidth = Math.Abs(ToCanvas(place + new Vector3(role.Width / 2, 0, 0)).X - feet.X);
        float headTop = ToCanvas(barPlace - new Vector3(0, BarAboveHead, 0)).Y;
        var body = new SKRect(feet.X - halfWidth, headTop, feet.X + halfWidth, feet.Y + halfWidth * Belly);
        return new(body, bar);
    }

    /// <summary>By how many pixels a fighter extends beyond the free area.</summary>
    public float Outside(in Silhouette silhouette)
    {
        float onLeft = Math.Max(0, Margin - silhouette.Body.Left);
        float onRight = Math.Max(0, silhouette.Body.Right + Margin - Canvas.Width);
        float above = Math.Max(0, top - silhouette.Bar.Top);
        return onLeft + onRight + above;
    }

    private Vector2 ToCanvas(Vector3 point)
    {
        // From -1 to 1 on both axes, with y upwards.
        var projected = lens.Project(point);
        return new((1 + projected.X) / 2 * Canvas.Width, (1 - projected.Y) / 2 * Canvas.LowestHeight);
    }
}
