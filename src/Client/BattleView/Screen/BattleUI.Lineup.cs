using Toybox.Client;

namespace Main;

// Dragging heroes between the seats before the fight.
public partial class BattleUI
{
    private const int GroundLayer = 1 << 6, TileLayer = 1 << 7;
    private const double SettleSeconds = .2;
    private const float TileHeight = .3f, HalfWidth = .4f;

    private SeatControl? catchSeat, settleSeat;
    private Vector3 offset;
    private bool isDragging;

    private static BattleControl Field => BattleControl.Inst;

    private void OnMouseDown(UiEventArgs args)
    {
        Field.LineUp?.CloseStrips();
        catchSeat = CatchRole(args.Position);
        if (catchSeat != null) args.FollowTouch();
    }

    private void OnMouseMove(UiEventArgs args)
    {
        if (catchSeat?.role is not { } held || CatchPoint(args.Position) is not { } ground) return;
        if (!isDragging)
        {
            isDragging = true;
            offset = held.Anchor.WorldPosition - ground;
            Tween.KillAll(held.Anchor);
        }
        held.Anchor.WorldPosition = (ground + offset) with { Y = .6f };
        // The position of the hero's feet decides, not the point where the finger holds him.
        var feet = Field.battleCameraControl.ToCanvas(held.Anchor.WorldPosition with { Y = TileHeight });
        if (CatchTile(feet) is not { } over || over == settleSeat) return;
        ReturnToSeat(settleSeat);
        settleSeat = over == catchSeat ? null : over;
        // Previews the swap: the hero in the other seat slides over.
        if (settleSeat?.role is { } other) Slide(other, catchSeat.Object.WorldPosition);
    }

    private void OnMouseUp()
    {
        var (from, to) = (catchSeat, settleSeat);
        bool dragged = isDragging;
        (catchSeat, settleSeat, isDragging) = (null, null, false);
        if (!dragged || from?.role == null) return;
        if (to is { isOpen: true } && Field.LineUp is { } lineUp)
        {
            if (GuideManager.inst is { IsLeading: true } guide && guide.CheckForcedGuide(ForcedGuide.SecondFight, 3)) guide.CloseGuide();
            lineUp.ExchangeSeat(from, to);
            return;
        }
        ReturnToSeat(to);
        ReturnToSeat(from);
    }

    /// <summary>A tap on a hero takes him out of the line-up.</summary>
    private void OnMouseClick(UiEventArgs args)
    {
        if (GuideManager.inst.isGuideForced) return;
        if (CatchRole(args.Position) is { role: not null } seat) Field.LineUp?.Leave(seat);
    }

    /// <summary>The player's seat whose hero or tile is touched.</summary>
    private static SeatControl? CatchRole(Vector2 at) => FigureAt(at)?.Seat ?? CatchTile(at);

    /// <summary>The hero under the finger, checked before the tiles because his body covers them. If two overlap, the nearer one.</summary>
    private static FieldRole? FigureAt(Vector2 at)
    {
        return Field.teams[0].Roles.Where(IsTouched).MaxBy(static role => role.Anchor.WorldPosition.Z);
        bool IsTouched(FieldRole role)
        {
            var feet = Field.battleCameraControl.ToCanvas(role.Anchor.WorldPosition);
            var head = Field.battleCameraControl.ToCanvas(role.BloodPoint.WorldPosition);
            return at.Y > head.Y && at.Y < feet.Y && MathF.Abs(at.X - feet.X) < (feet.Y - head.Y) * HalfWidth;
        }
    }

    private static SeatControl? CatchTile(Vector2 at) =>
        Hit(at, TileLayer)?.Object.Get<TeamGirdControl>()?.seatControl is { side: TeamSide.OwnSide } seat ? seat : null;

    private static Vector3? CatchPoint(Vector2 at) => Hit(at, GroundLayer)?.Point;

    private static RayHit? Hit(Vector2 at, int layers) =>
        Colliders.Current.FindHit(Field.mainCamera!.ScreenRay(new(at.X, GameScreen.Current.Height - at.Y)), layers);

    private static void ReturnToSeat(SeatControl? seat)
    {
        if (seat?.role is { } role) Slide(role, seat.Object.WorldPosition);
    }

    private static void Slide(FieldRole role, Vector3 to)
    {
        var from = role.Anchor.WorldPosition;
        to.Y = .1f;
        Tween.KillAll(role.Anchor);
        Tween.Run(0, 1, SettleSeconds, k => role.Anchor.WorldPosition = Vector3.Lerp(from, to, k)).On(role.Anchor);
    }
}
