namespace Toybox.Client;

/// <summary>One side of a battlefield.</summary>
public sealed class TeamControl : SceneComponent
{
    // A tile is 4.5 wide.
    private const float TileRoom = 4.6f;

    // The offset from the tile's centre for a hero with a neighbour in the same column.
    private const float Sideways = 1.4f, Lengthways = 1.1f;

    public TeamSide side;
    public SeatControl[] seats = [];
    public SceneObject? effectParent;

    public IEnumerable<FieldRole> Roles => seats.Select(static seat => seat.role).OfType<FieldRole>();

    /// <summary>Puts all seats on their grid, and shows which ones a formation uses.</summary>
    public void Form(int formation)
    {
        int[] open = [.. FieldPlan.formPool[formation].Select(static number => number - 1)];
        bool isOwn = side == TeamSide.OwnSide;
        foreach (var seat in seats)
        {
            Tween.KillAll(seat);
            seat.Place(FieldPlan.Seat(isOwn, seat.seatId), isOwn ? Stagger(seat.seatId, open) : default);
            seat.InitGrid(open.Contains(seat.seatId));
        }
    }

    /// <summary>Heroes directly behind each other are offset in a zigzag, each still on his tile.</summary>
    private static Vector3 Stagger(int seat, int[] open)
    {
        var (row, column) = (FieldPlan.Row(seat), FieldPlan.Column(seat));
        bool IsTaken(int step) => open.Any(other => FieldPlan.Column(other) == column && FieldPlan.Row(other) == row + step);
        int ahead = IsTaken(-1) ? 1 : 0, behind = IsTaken(1) ? 1 : 0;
        if (!open.Contains(seat)) return default;
        // The middle row moves outwards: it is further from the camera than the last row, so it stays in view.
        int outwards = column == 0 ? -1 : 1;
        if (ahead + behind == 0)
        {
            // When the hero in the middle column moves towards this one, this one moves too, so that their health bars don't overlap.
            float middle = column == 1 ? 0 : Stagger(row * 3 + 1, open).X;
            return new(middle * outwards > 0 ? middle : 0, 0, 0);
        }
        return new((row == 1 ? outwards : -outwards) * Sideways, 0, (ahead - behind) * Lengthways);
    }

    /// <summary>Moves the occupied seats so that no fighter hides another. For enemies, the camera pose before the fight counts too.</summary>
    public void SpreadOut(BattleCameraControl eye, double seconds = 0)
    {
        FieldRole[] roles = [.. Roles];
        FieldView[] views = side == TeamSide.OwnSide
            ? [eye.ViewIn(BattleStatus.Battle)]
            : [eye.ViewIn(BattleStatus.Battle), eye.ViewIn(BattleStatus.Ready)];
        var places = FieldSpacing.Of(roles, views);
        foreach (var (role, to) in roles.Zip(places))
        {
            var (seat, from) = (role.Seat, role.Seat.Object.Position);
            Tween.KillAll(seat);
            if (seconds == 0) seat.Object.Position = to;
            else Tween.Run(0, 1, seconds, share => seat.Object.Position = Vector3.Lerp(from, to, share)).With(Ease.QuadInOut).On(seat);
        }
        foreach (var free in seats.Where(static seat => seat.role == null))
            if (places.Any(place => Vector3.Abs(place - free.Object.Position) is { X: < TileRoom, Z: < TileRoom })) free.girdControl!.Hide();
    }

    /// <summary>An effect point of the whole side, or its centre.</summary>
    public SceneObject Point(int number)
    {
        if (Object.Find($"EP_{number}") is { } point) return point;
        Log.Error($"找不到对应的EP点:{number}");
        return seats[4].Object;
    }

    /// <summary>The position that an attacker runs to before he hits a fighter of this side.</summary>
    public Vector3 getTargetPosition(SeatControl target, SkillFormation where)
    {
        var place = (where switch
        {
            SkillFormation.敌方范围正前 => seats[1].forward,
            SkillFormation.敌方范围正中 => seats[4].Object,
            SkillFormation.敌方队列前方 => seats[target.seatId % 3].forward,
            _ => target.forward,
        })!.WorldPosition;
        // Attackers stop further away from a large target.
        float wider = Math.Clamp((target.role?.Size ?? 1) - 1.2f, 0, 1.5f) * 2;
        return where == SkillFormation.敌方目标前方 ? place + Vector3.Normalize(place - target.Object.WorldPosition) * wider : place;
    }

    public void Clear()
    {
        foreach (var seat in seats) seat.Clear();
    }
}

/// <summary>The tile under a seat: it shows whether the line-up can use the seat, and receives touches.</summary>
public sealed class TeamGirdControl : SceneComponent
{
    public SceneObject? redColor, blueColor, grayColor;
    public SeatControl? seatControl;

    private const double FadeSeconds = .5;

    private Tween? tweener;

    private Material[] Materials => [.. new[] { redColor, blueColor, grayColor }.Select(static face => face!.Get<MeshRenderer>()!.Material)];

    /// <summary>Shows or hides all tiles of the field, at once or by fading.</summary>
    public static void onSetAlpha(bool isShow, bool isAni)
    {
        foreach (var seat in BattleControl.Inst.teams.SelectMany(static team => team.seats)) seat.girdControl!.OnSetAlpha(isShow, isAni);
    }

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
