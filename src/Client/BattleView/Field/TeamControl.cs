namespace Toybox.Client;

/// <summary>One side of a battlefield.</summary>
public sealed class TeamControl : SceneComponent
{
    private const float WidestNear = 5.4f;

    public TeamSide side;
    public SeatControl[] seats = [];
    public SceneObject? effectParent;

    public IEnumerable<FieldRole> Roles => seats.Select(static seat => seat.role).OfType<FieldRole>();

    /// <summary>Moves the seats as a formation wants them, and shows which ones it uses.</summary>
    public void Form(int formation)
    {
        foreach (var seat in seats)
        {
            var at = FieldPlan.Seat(side == TeamSide.OwnSide, seat.seatId) + FieldPlan.Offsets[formation][seat.seatId];
            // Nearest to the eye, the picture is narrow.
            if (side == TeamSide.OwnSide && FieldPlan.Row(seat.seatId) == 2) at.X = Math.Clamp(at.X, -WidestNear, WidestNear);
            seat.Object.Position = at;
            seat.InitGrid(FieldPlan.Formations[formation].Contains(seat.seatId + 1));
        }
    }

    /// <summary>An effect point of the whole side, or its centre.</summary>
    public SceneObject Point(int number) => Object.Find($"EP_{number}") ?? seats[4].Object;

    /// <summary>Where somebody runs who wants to strike a fighter of this side.</summary>
    public Vector3 PlaceBefore(SeatControl target, SkillFormation where)
    {
        var place = (where switch
        {
            SkillFormation.敌方范围正前 => seats[1].forward,
            SkillFormation.敌方范围正中 => seats[4].Object,
            SkillFormation.敌方队列前方 => seats[target.seatId % 3].forward,
            _ => target.forward,
        })!.WorldPosition;
        // Nobody walks into a giant.
        float wider = Math.Clamp((target.role?.Size ?? 1) - 1.2f, 0, 1.5f) * 2;
        return where == SkillFormation.敌方目标前方 ? place + Vector3.Normalize(place - target.Object.WorldPosition) * wider : place;
    }

    public void Clear()
    {
        foreach (var seat in seats) seat.Clear();
    }
}

/// <summary>The tile under a seat: it shows which seats a line-up can use, and is what a finger finds.</summary>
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

    public void Init(TeamSide side, bool isOpen)
    {
        redColor!.Active = isOpen && side != TeamSide.OwnSide;
        blueColor!.Active = isOpen && side == TeamSide.OwnSide;
        grayColor!.Active = !isOpen;
    }
}
