namespace Toybox.Config;

/// <summary>
/// The positions of fighters on the field. The scene is built from them, and the rules use them for the flight time of shots. On the screen,
/// the client moves fighters a little further apart. Seats are numbered 0 to 8, row by row from the front; the lists of a formation count
/// them from 1.
/// </summary>
public static class FieldPlan
{
    /// <summary>The seats on each side of the field, and the fighters of a line-up, who take five of them.</summary>
    public const int Seats = 9, Positions = 5;

    /// <summary>The six formations: the seat of each of the five positions of a line-up.</summary>
    public static readonly int[][] formPool =
    [
        [1, 3, 5, 7, 9], [2, 4, 6, 7, 9], [2, 4, 5, 6, 8], [2, 5, 7, 8, 9], [1, 3, 4, 6, 8], [1, 2, 3, 5, 8],
    ];

    /// <summary>For each formation and seat, the offset from the seat's normal place that the rules use.</summary>
    public static readonly Vector3[][] formOffSet =
    [
        Moved((3, .5f, 0), (5, .5f, 0), (7, -1, 0), (9, 1, 0)),
        Moved((2, 0, -1), (4, 0, -1), (6, 0, -1.5f), (7, -1, 0), (9, .7f, 0)),
        Moved((2, 0, -1), (4, 0, -1), (5, 0, -.5f), (6, 0, -1.5f)),
        Moved((2, 0, -.5f), (5, 0, -.5f), (7, -.5f, -2), (9, 0, -1)),
        Moved((1, 0, -1), (3, .5f, -1), (4, 0, 1.3f), (6, .2f, 1.3f)),
        Moved((1, 0, -.5f), (2, 0, -.5f), (3, 0, -.5f)),
    ];

    // X of the columns and Z of the rows, in metres from the centre of the field.
    private static readonly float[] Columns = [-5.3f, 0, 5.3f], OwnRows = [5.2f, 10.4f, 15.6f], FoeRows = [-5.6f, -11, -16.4f];

    public static int Row(int seat) => seat / 3;
    public static int Column(int seat) => seat % 3;

    /// <summary>The place of a seat without a formation's offset.</summary>
    public static Vector3 Seat(bool own, int seat) => new(Columns[Column(seat)], 0, (own ? OwnRows : FoeRows)[Row(seat)]);

    /// <summary>
    /// The place of an attacker in front of this seat. It is shifted towards the middle and to the side, so that the camera sees both
    /// fighters.
    /// </summary>
    public static Vector3 Forward(bool own, int seat) =>
        Seat(own, seat) + new Vector3(Column(seat) == RightColumn ? -2.5f : 2.5f, 0, own ? -3.2f : 3.2f);

    /// <summary>Effect points for a whole side, relative to its centre seat. The scene has an object such as "EP_100" for each.</summary>
    public static readonly IReadOnlyDictionary<int, Vector3> SidePoints = new Dictionary<int, Vector3>
    {
        // On the ground, and high above it.
        [100] = Vector3.Zero,
        [101] = new(0, 12, 0),
    };

    private const int RightColumn = 2;

    /// <summary>Offsets for all seats, of which only these are moved. The seats count from 1.</summary>
    private static Vector3[] Moved(params (int Seat, float X, float Z)[] moves)
    {
        var offsets = new Vector3[Seats];
        foreach (var (seat, x, z) in moves) offsets[seat - 1] = new(x, 0, z);
        return offsets;
    }
}

/// <summary>The anchors that every fighter's model has, in the order of its effect list.</summary>
public enum BodyPoint { Ghost = 0, Chest = 1, Weapon = 2, Feet = 3, Head = 4 }
