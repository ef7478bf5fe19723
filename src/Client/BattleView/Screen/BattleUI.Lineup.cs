using Toybox.Client;

namespace Main;

// Dragging heroes between the seats before the fight.
public partial class BattleUI
{
    /// <summary>The collision layers of the battlefield's ground and of the tiles under the seats.</summary>
    private const int GroundLayer = 1 << 6, TileLayer = 1 << 7;
    /// <summary>How long a hero slides to a seat.</summary>
    private const double SlideSeconds = .2;
    /// <summary>The heights of the tiles' upper side and of a dragged hero.</summary>
    private const float TileHeight = .3f, DraggedHeight = .6f;
    /// <summary>Half the width of a hero's touch area, as a share of his height on the screen.</summary>
    private const float HalfWidth = .4f;

    /// <summary>How far a finger may move for a tap on a hero, in pixels. Further away, it has dragged him.</summary>
    private const float MaxTap = 12;

    /// <summary>The step of the second fight's guide in which the player drags a hero to another seat.</summary>
    private const int GuideDragStep = 3;

    /// <summary>The seat of the touched hero, and the seat that he is held over.</summary>
    private SeatControl? catchSeat, settleSeat;
    /// <summary>Where the last touch began.</summary>
    private Vector2 touchedAt;
    /// <summary>Whether the last touch has stayed near that place. A hero who was dragged and put back isn't tapped.</summary>
    private bool isTap;
    /// <summary>From the touched point on the ground to the hero.</summary>
    private Vector3 offset;
    private bool isDragging;

    private static BattleControl Field => BattleControl.Inst;

    private void OnMouseDown(UiEventArgs args)
    {
        Field.LineUp?.CloseStrips();
        touchedAt = args.Position;
        isTap = true;
        catchSeat = CatchRole(args.Position);
        if (catchSeat != null) args.FollowTouch();
    }

    private void OnMouseMove(UiEventArgs args)
    {
        isTap &= Vector2.Distance(args.Position, touchedAt) <= MaxTap;
        if (catchSeat?.role is not { } dragged || CatchPoint(args.Position) is not { } ground) return;
        if (!isDragging)
        {
            isDragging = true;
            // Measured where the touch began. A quick finger is already far away when its first movement is reported.
            offset = dragged.Anchor.WorldPosition - (CatchPoint(touchedAt) ?? ground);
            Tween.KillAll(dragged.Anchor);
        }
        dragged.Anchor.WorldPosition = (ground + offset) with { Y = DraggedHeight };
        // The position of the hero's feet decides, not the point where the finger holds him.
        var feet = Field.battleCameraControl.ToCanvas(dragged.Anchor.WorldPosition with { Y = TileHeight });
        if (CatchTile(feet) is not { } over || over == settleSeat) return;
        ReturnToSeat(settleSeat);
        settleSeat = over == catchSeat ? null : over;
        // Previews the swap: the hero in the other seat slides over.
        if (settleSeat?.role is { } other) Slide(other, catchSeat.Object.WorldPosition);
    }

    private void OnMouseUp()
    {
        var (from, to) = (catchSeat, settleSeat);
        bool wasDragging = isDragging;
        catchSeat = settleSeat = null;
        isDragging = false;
        if (!wasDragging || from?.role == null) return;
        if (to is { isOpen: true } && Field.LineUp is { } lineUp)
        {
            if (GuideManager.inst is { IsLeading: true } guide && guide.CheckForcedGuide(ForcedGuide.SecondFight, GuideDragStep)) guide.CloseGuide();
            lineUp.ExchangeSeat(from, to);
            return;
        }
        ReturnToSeat(to);
        ReturnToSeat(from);
    }

    /// <summary>A tap on a hero takes him out of the line-up. A short drag doesn't.</summary>
    private void OnMouseClick(UiEventArgs args)
    {
        if (GuideManager.inst.isGuideForced || !isTap) return;
        if (CatchRole(args.Position) is { role: not null } seat) Field.LineUp?.RemoveHero(seat);
    }

    /// <summary>The player's seat whose hero or tile is at this point of the screen. The heroes count first, because they cover the tiles.</summary>
    private static SeatControl? CatchRole(Vector2 point) => HeroAt(point)?.Seat ?? CatchTile(point);

    /// <summary>The hero at this point of the screen; if two overlap, the one who is nearer to the camera.</summary>
    private static FieldRole? HeroAt(Vector2 point)
    {
        return Field.teams[0].Roles.Where(IsTouched).MaxBy(static role => role.Anchor.WorldPosition.Z);
        bool IsTouched(FieldRole role)
        {
            var feet = Field.battleCameraControl.ToCanvas(role.Anchor.WorldPosition);
            var head = Field.battleCameraControl.ToCanvas(role.BloodPoint.WorldPosition);
            return point.Y > head.Y && point.Y < feet.Y && MathF.Abs(point.X - feet.X) < (feet.Y - head.Y) * HalfWidth;
        }
    }

    private static SeatControl? CatchTile(Vector2 point) =>
        Hit(point, TileLayer)?.Object.Get<TeamGirdControl>()?.seatControl is { side: TeamSide.OwnSide } seat ? seat : null;

    /// <summary>The point of the ground that is at this point of the screen.</summary>
    private static Vector3? CatchPoint(Vector2 point) => Hit(point, GroundLayer)?.Point;

    /// <summary>What the camera sees at this point of the screen. The UI measures from the top, the camera from the bottom.</summary>
    private static RayHit? Hit(Vector2 point, int layers)
    {
        var ray = Field.mainCamera!.ScreenRay(new(point.X, GameScreen.Current.Height - point.Y));
        return Colliders.Current.FindHit(ray, layers);
    }

    /// <summary>Lets the hero of a seat slide back to it.</summary>
    private static void ReturnToSeat(SeatControl? seat)
    {
        if (seat?.role is { } role) Slide(role, seat.Object.WorldPosition);
    }

    private static void Slide(FieldRole role, Vector3 to)
    {
        var from = role.Anchor.WorldPosition;
        to.Y = SeatControl.AnchorHeight;
        Tween.KillAll(role.Anchor);
        Tween.Run(0, 1, SlideSeconds, progress => role.Anchor.WorldPosition = Vector3.Lerp(from, to, progress)).On(role.Anchor);
    }
}
