namespace Toybox.Client;

/// <summary>A place for one fighter. He stands on an anchor of his own, which moves when he runs.</summary>
public sealed class SeatControl : SceneComponent
{
    /// <summary>0 to 8, row by row from the front.</summary>
    public int seatId;
    public TeamSide side;
    public SceneObject? RoleParent, forward, effect, shadow;
    public TeamGirdControl? girdControl;

    private Vector3 shadowSize;
    private Quaternion turn;

    /// <summary>Who stands here.</summary>
    public FieldRole? role { get; private set; }

    /// <summary>The line-up may use the seat.</summary>
    public bool isOpen { get; private set; }

    protected override void OnWake()
    {
        girdControl!.seatControl = this;
        (shadowSize, turn) = (shadow!.Scale, RoleParent!.Rotation);
        shadow.Active = false;
    }

    protected override void OnDestroyed() => Tween.KillAll(this);

    /// <summary>Lays the tile on a place of the grid, and the seat so far from its middle.</summary>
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

    /// <summary>Lets a fighter take the seat.</summary>
    /// <param name="isNew">He comes with an entrance.</param>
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

    /// <summary>Two seats change their fighters, who stay who they are.</summary>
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
        if (shadow.IsGone()) return;
        shadow.Active = false;
        ResetPlace();
        foreach (var shown in effect!.Children.ToArray()) shown.Destroy();
    }

    /// <summary>Back from wherever the fighter has run.</summary>
    public void ResetPlace()
    {
        Tween.KillAll(RoleParent!);
        RoleParent!.Position = new(0, .1f, 0);
        RoleParent.Rotation = turn;
    }

    /// <summary>The turn in which he stands at rest.</summary>
    public Quaternion RestTurn => Quaternion.Normalize(Object.WorldRotation * turn);

    private void setRoleInfo()
    {
        ResetPlace();
        shadow!.Active = role != null;
        if (role == null) return;
        role.SitDown(this);
        shadow.Scale = shadowSize * Math.Clamp(role.Size, .8f, 2.4f);
    }
}
