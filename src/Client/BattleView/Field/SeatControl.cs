namespace Toybox.Client;

/// <summary>A seat: the place of one fighter on the battlefield. The fighter stands on an anchor, which moves when he runs.</summary>
public sealed class SeatControl : SceneComponent
{
    /// <summary>The height of a fighter's anchor above his seat.</summary>
    public const float AnchorHeight = .1f;

    /// <summary>0 to 8, row by row from the front.</summary>
    public int seatId;
    public TeamSide side;
    /// <summary>The anchor of the fighter, and the place where an attacker stops in front of him.</summary>
    public SceneObject? RoleParent, forward;
    /// <summary>The parent of the effects at his feet, and his shadow.</summary>
    public SceneObject? effect, shadow;
    /// <summary>The tile under the seat.</summary>
    public TeamGirdControl? girdControl;

    private Vector3 shadowSize;
    /// <summary>The anchor's rotation at rest: towards the other side.</summary>
    private Quaternion restRotation;

    /// <summary>The fighter on this seat, if any.</summary>
    public FieldRole? role { get; private set; }

    /// <summary>Whether the current formation uses this seat.</summary>
    public bool isOpen { get; private set; }

    protected override void OnWake()
    {
        girdControl!.seatControl = this;
        shadowSize = shadow!.Scale;
        restRotation = RoleParent!.Rotation;
        shadow.Active = false;
    }

    protected override void OnDestroyed() => Tween.KillAll(this);

    /// <summary>Puts the tile at a position of the grid, and the seat at an offset from the tile's centre.</summary>
    public void Place(Vector3 tilePlace, Vector3 offset)
    {
        var tile = girdControl!.Object;
        Object.Position = tilePlace + offset;
        // The tile moves with the seat, so the offset is taken back.
        tile.Position = new(-offset.X, tile.Position.Y, -offset.Z);
    }

    /// <summary>Shows on the tile whether the formation uses the seat.</summary>
    public void InitGrid(bool open)
    {
        isOpen = open;
        girdControl!.Init(side, open);
    }

    /// <summary>Shows the tile while the line-up is arranged.</summary>
    public void OnReady() => girdControl!.Object.Active = true;
    /// <summary>Hides the tile during the fight.</summary>
    public void OnFight() => girdControl!.Object.Active = false;

    /// <summary>Puts a fighter on the seat.</summary>
    /// <param name="isNew">Whether he plays his entrance animation.</param>
    public FieldRole Init(FighterBuild build, bool isNew)
    {
        Clear();
        role = new(build, this);
        setRoleInfo();
        if (isNew)
        {
            role.roleModControl.playAnimation("Show");
            FieldEffects.Ins.Show("Eff_Fight", effect);
        }
        return role;
    }

    /// <summary>Swaps the fighters of two seats; their models are kept.</summary>
    public void Exchange(SeatControl other)
    {
        (role, other.role) = (other.role, role);
        setRoleInfo();
        other.setRoleInfo();
    }

    /// <summary>Removes the fighter and all effects.</summary>
    public void Clear()
    {
        role?.Clear();
        role = null;
        // The battlefield may already be unloaded.
        if (shadow.IsNullOrDestroyed()) return;
        shadow.Active = false;
        ResetPlace();
        foreach (var shown in effect!.Children.ToArray()) shown.Destroy();
    }

    /// <summary>Puts the fighter back on his seat, wherever he has run.</summary>
    public void ResetPlace()
    {
        Tween.KillAll(RoleParent!);
        RoleParent!.Position = new(0, AnchorHeight, 0);
        RoleParent.Rotation = restRotation;
    }

    /// <summary>The fighter's rotation at rest.</summary>
    public Quaternion DefaultRotation => Quaternion.Normalize(Object.WorldRotation * restRotation);

    /// <summary>Places the fighter's model on this seat, with a shadow of his size.</summary>
    private void setRoleInfo()
    {
        ResetPlace();
        shadow!.Active = role != null;
        if (role == null) return;
        role.SitDown(this);
        shadow.Scale = shadowSize * Math.Clamp(role.Size, .8f, 2.4f);
    }
}
