namespace Toybox.Client;

/// <summary>
/// One side of a battlefield, with three rows and three columns of seats. In the scene, x goes from the left to the right, and z from the enemy
/// to the player.
/// </summary>
public sealed class TeamControl : SceneComponent
{
    /// <summary>The distance at which two tiles don't touch; a tile is 4.5 wide.</summary>
    private const float TileDistance = 4.6f;

    // The offset from the tile's centre for a hero with a neighbour in the same column.
    private const float Sideways = 1.4f, Lengthways = 1.1f;

    // Seats count from 0, row by row from the front.
    private const int FrontMiddle = 1, Centre = 4, MiddleRow = 1, LeftColumn = 0, MiddleColumn = 1, SeatsInRow = 3;

    public TeamSide side;
    public SeatControl[] seats = [];
    public SceneObject? effectParent;

    public IEnumerable<FieldRole> Roles => seats.Select(static seat => seat.role).OfType<FieldRole>();

    /// <summary>Puts all seats on their grid, and shows which ones a formation uses.</summary>
    public void Form(int formation)
    {
        // The formation counts seats from 1.
        int[] usedSeats = [.. FieldPlan.formPool[formation].Select(static number => number - 1)];
        bool isOwn = side == TeamSide.OwnSide;
        foreach (var seat in seats)
        {
            Tween.KillAll(seat);
            seat.Place(FieldPlan.Seat(isOwn, seat.seatId), isOwn ? OffsetOf(seat.seatId, usedSeats) : default);
            seat.InitGrid(usedSeats.Contains(seat.seatId));
        }
    }

    /// <summary>
    /// Heroes directly behind each other would cover each other, so they stand in a zigzag: the middle row moves outwards, the first and the
    /// last row inwards. The middle row is further from the camera than the last one, so it stays in view. Every hero is still on his tile.
    /// </summary>
    private static Vector3 OffsetOf(int seat, int[] usedSeats)
    {
        if (!usedSeats.Contains(seat)) return default;
        int row = FieldPlan.Row(seat), column = FieldPlan.Column(seat);
        bool HasNeighbour(int rowStep) => usedSeats.Any(other => FieldPlan.Column(other) == column && FieldPlan.Row(other) == row + rowStep);
        bool hasHeroAhead = HasNeighbour(-1), hasHeroBehind = HasNeighbour(1);
        if (!hasHeroAhead && !hasHeroBehind) return new(OffsetBesideMiddleHero(seat, usedSeats), 0, 0);

        int outwards = Outwards(column);
        float x = (row == MiddleRow ? outwards : -outwards) * Sideways;
        // Away from the neighbour; between two neighbours the hero stays in the middle.
        float z = 0;
        if (hasHeroAhead) z += Lengthways;
        if (hasHeroBehind) z -= Lengthways;
        return new(x, 0, z);
    }

    /// <summary>If the hero in the middle of the row moves towards this seat, its hero moves too, so that their health bars don't overlap.</summary>
    private static float OffsetBesideMiddleHero(int seat, int[] usedSeats)
    {
        int column = FieldPlan.Column(seat);
        if (column == MiddleColumn) return 0;
        int middleSeat = FieldPlan.Row(seat) * SeatsInRow + MiddleColumn;
        float middleOffset = OffsetOf(middleSeat, usedSeats).X;
        bool isTowardsThisSeat = MathF.Sign(middleOffset) == Outwards(column);
        return isTowardsThisSeat ? middleOffset : 0;
    }

    /// <summary>The sign of x towards the edge of the field. For the middle column, the right edge counts.</summary>
    private static int Outwards(int column) => column == LeftColumn ? -1 : 1;

    /// <summary>Moves the occupied seats so that no fighter hides another. For enemies, the camera pose before the fight counts too.</summary>
    /// <param name="seconds">How long the fighters take to move; 0 to place them at once.</param>
    public void SpreadOut(BattleCameraControl camera, double seconds = 0)
    {
        FieldRole[] roles = [.. Roles];
        FieldView[] views = side == TeamSide.OwnSide
            ? [camera.ViewIn(BattleStatus.Battle)]
            : [camera.ViewIn(BattleStatus.Battle), camera.ViewIn(BattleStatus.Ready)];
        var places = FieldSpacing.Of(roles, views);
        foreach (var (role, to) in roles.Zip(places))
        {
            var seat = role.Seat;
            var from = seat.Object.Position;
            Tween.KillAll(seat);
            if (seconds == 0) seat.Object.Position = to;
            else Tween.Run(0, 1, seconds, progress => seat.Object.Position = Vector3.Lerp(from, to, progress)).With(Ease.QuadInOut).On(seat);
        }
        // The tile of a free seat disappears if a fighter now stands on it.
        foreach (var freeSeat in seats.Where(static seat => seat.role == null))
        {
            bool IsOnTile(Vector3 place) => Vector3.Abs(place - freeSeat.Object.Position) is { X: < TileDistance, Z: < TileDistance };
            if (places.Any(IsOnTile)) freeSeat.girdControl!.Hide();
        }
    }

    /// <summary>An effect point ("EP") of the whole side; its centre if there is no such point.</summary>
    public SceneObject Point(int number)
    {
        if (Object.Find($"EP_{number}") is { } point) return point;
        Log.Error($"找不到对应的EP点:{number}");
        return seats[Centre].Object;
    }

    /// <summary>The position that an attacker runs to before he hits a fighter of this side.</summary>
    public Vector3 getTargetPosition(SeatControl target, SkillFormation where)
    {
        var stop = where switch
        {
            SkillFormation.敌方范围正前 => seats[FrontMiddle].forward, // In front of the whole side.
            SkillFormation.敌方范围正中 => seats[Centre].Object, // In the centre of the side.
            SkillFormation.敌方队列前方 => seats[FieldPlan.Column(target.seatId)].forward, // In front of the target's column.
            _ => target.forward,
        };
        var place = stop!.WorldPosition;
        if (where != SkillFormation.敌方目标前方) return place;
        // In front of the target: attackers stop further away from a large one.
        float extraDistance = Math.Clamp((target.role?.Size ?? 1) - 1.2f, 0, 1.5f) * 2;
        return place + Vector3.Normalize(place - target.Object.WorldPosition) * extraDistance;
    }

    public void Clear()
    {
        foreach (var seat in seats) seat.Clear();
    }
}

/// <summary>The tile of the grid under a seat: it shows whether the formation uses the seat, and receives touches.</summary>
public sealed class TeamGirdControl : SceneComponent
{
    /// <summary>The tile's three versions: for the enemy, for the player, and for a seat that isn't used.</summary>
    public SceneObject? redColor, blueColor, grayColor;
    public SeatControl? seatControl;

    private const double FadeSeconds = .5;

    private Tween? tweener;

    private Material[] Materials => [.. new[] { redColor, blueColor, grayColor }.Select(static face => face!.Get<MeshRenderer>()!.Material)];

    /// <summary>Shows or hides all tiles of the field.</summary>
    /// <param name="isAni">Whether they fade; otherwise they change at once.</param>
    public static void onSetAlpha(bool isShow, bool isAni)
    {
        foreach (var seat in BattleControl.Inst.teams.SelectMany(static team => team.seats)) seat.girdControl!.OnSetAlpha(isShow, isAni);
    }

    /// <summary>The same for this tile.</summary>
    public void OnSetAlpha(bool isShow, bool isAni)
    {
        tweener?.Kill();
        var materials = Materials;
        float target = isShow ? 1 : 0;
        if (isAni) tweener = Tween.Run(materials[0].GetColor(Material.Color).W, target, FadeSeconds, Set);
        else Set(target);

        void Set(float alpha)
        {
            foreach (var material in materials) material.SetColor(Material.Color, material.GetColor(Material.Color) with { W = alpha });
        }
    }

    protected override void OnDestroyed() => tweener?.Kill();

    /// <summary>Hides the tile when a neighbour has moved over it, until the next <see cref="Init"/>.</summary>
    public void Hide() => redColor!.Active = blueColor!.Active = grayColor!.Active = false;

    public void Init(TeamSide side, bool isOpen)
    {
        redColor!.Active = isOpen && side != TeamSide.OwnSide;
        blueColor!.Active = isOpen && side == TeamSide.OwnSide;
        grayColor!.Active = !isOpen;
    }
}
