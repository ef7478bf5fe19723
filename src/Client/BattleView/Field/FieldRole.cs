using Main;

namespace Toybox.Client;

/// <summary>A fighter as he is shown on the field: his model, his health bar and his seat.</summary>
public sealed class FieldRole
{
    // The height of an average hero's health bar above his feet.
    private const float UsualHeight = 2.15f;

    public readonly FighterBuild build;
    public readonly SceneObject roleObject;
    public readonly RoleModControl roleModControl;
    public readonly RoleSkinControl roleSkinControl;

    /// <summary>The point above the head for the health bar.</summary>
    public readonly SceneObject BloodPoint;

    private readonly Dictionary<BuffNode, List<SceneObject>> held = [];

    public FieldRole(FighterBuild build, SeatControl seat)
    {
        (this.build, Seat) = (build, seat);
        var row = build.Info?.cfg;
        roleObject = MakeModel(row?.mod ?? "", seat.RoleParent!);
        roleObject.Scale = new(row is { fight_sale: > 0 } ? row.fight_sale : 2.3f);
        roleModControl = roleObject.Get<RoleModControl>() ?? roleObject.Add<RoleModControl>();
        roleSkinControl = roleObject.Add<RoleSkinControl>();
        roleSkinControl.Init(roleModControl.renderers);
        roleModControl.role = this;
        BloodPoint = roleObject.Find("Blood") ?? roleObject;
        if (BattleControl.battleUIExt is { } screen) blood = screen.CreateBlood(this);
    }

    public SeatControl Seat { get; private set; }

    /// <summary>The fighter in the battle rules; null while the line-up is arranged.</summary>
    public BattleProperties? prop { get; set; }

    public BloodExt? blood { get; private set; }
    public TeamSide side => Seat.side;
    public bool isDead { get; private set; }

    /// <summary>The height relative to an average hero.</summary>
    public float Size => BloodPoint.Position.Y / UsualHeight;

    /// <summary>The approximate width of the body, without weapons and wings. Small figures are wider in relation to their height.</summary>
    public float Width => roleObject.Scale.X * (.45f + 1.05f * Size);

    public SceneObject Anchor => Seat.RoleParent!;

    public void SitDown(SeatControl seat)
    {
        Seat = seat;
        roleObject.SetParent(seat.RoleParent, keepLocalPose: true);
        roleObject.Position = default;
    }

    public void Die()
    {
        if (isDead) return;
        isDead = true;
        foreach (var shown in held.Values.SelectMany(static shown => shown)) shown.Destroy();
        held.Clear();
        roleModControl.OnDead();
        roleSkinControl.OnDead();
        blood?.OnDead();
        Seat.shadow!.Active = false;
    }

    public void Revive()
    {
        isDead = false;
        roleModControl.OnRevive();
        roleSkinControl.Reset();
        blood?.OnRevive();
        Seat.shadow!.Active = true;
    }

    /// <summary>Keeps an effect until the buff ends.</summary>
    public void Hold(BuffNode buff, SceneObject? effect)
    {
        if (effect == null) return;
        if (!held.TryGetValue(buff, out var shown)) held[buff] = shown = [];
        shown.Add(effect);
    }

    public void Release(BuffNode buff)
    {
        if (!held.Remove(buff, out var shown)) return;
        foreach (var effect in shown) effect.Destroy();
    }

    public void Clear()
    {
        blood?.Recover();
        blood = null;
        roleObject.Destroy();
    }

    /// <summary>Without a model the fighter is invisible, but the fight goes on.</summary>
    private static SceneObject MakeModel(string key, SceneObject parent)
    {
        if (AssetCatalog.Current.HasTemplate(key)) return AssetCatalog.Current.Make(key, parent);
        Log.Warning($"There is no model \"{key}\".");
        return new SceneObject(key, parent);
    }
}
