namespace Toybox.Client;

/// <summary>A place for one fighter. The fighter stands on an anchor, which moves when he runs.</summary>
public sealed class SeatControl : SceneComponent
{
    /// <summary>0 to 8, row by row from the front.</summary>
    public int seatId;
    public TeamSide side;
    public SceneObject? RoleParent, forward, effect, shadow;
    public TeamGirdControl? girdControl;

    private Vector3 shadowSize;
    private Quaternion turn;

    /// <summary>The fighter on this seat, if any.</summary>
    public FieldRole? role { get; private set; }

    /// <summary>Whether the current layout uses this seat.</summary>
    public bool isOpen { get; private set; }

    protected override void OnWake()
    {
        girdControl!.seatControl = this;
        (shadowSize, turn) = (shadow!.Scale, RoleParent!.Rotation);
        shadow.Active = false;
    }

    protected override void OnDestroyed() => Tween.KillAll(this);

    /// <summary>Puts the tile at a position of the grid, and the seat at an offset from the tile's centre.</summary>
    public void Place(Vector3 place, Vector3 aside)
    {
        var tile = girdControl!.Object;
        Object.Position = place + aside;
        tile.Position = new(-aside.X, tile.Position.Y, -aside.Z);
    }

    public void InitGrid(bool open)
    {
        isOpen = open;
        girdControl!.Init(side, open);
    }

    public void OnReady() => girdControl!.Object.Active = true;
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

    /// <summary>Swaps the fighters of two seats; their figures are kept.</summary>
    public void Exchange(SeatControl other)
    {
        (role, other.role) = (other.role, role);
        setRoleInfo();
        other.setRoleInfo();
    }

    public void Clear()
    {
        role?.Clear();
        role = null;
        if (shadow.IsNullOrDestroyed()) return;
        shadow.Active = false;
        ResetPlace();
        foreach (var shown in effect!.Children.ToArray()) shown.Destroy();
    }

    /// <summary>Puts the fighter back on his seat, wherever he has run.</summary>
    public void ResetPlace()
    {
        Tween.KillAll(RoleParent!);
        RoleParent!.Position = new(0, .1f, 0);
        RoleParent.Rotation = turn;
    }

    /// <summary>The fighter's rotation at rest.</summary>
    public Quaternion DefaultRotation => Quaternion.Normalize(Object.WorldRotation * turn);

    private void setRoleInfo()
    {
        ResetPlace();
        shadow!.Active = role != null;
        if (role == null) return;
        role.SitDown(this);
        shadow.Scale = shadowSize * Math.Clamp(role.Size, .8f, 2.4f);
    }
}
