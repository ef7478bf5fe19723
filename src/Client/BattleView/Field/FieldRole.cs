using Main;

namespace Toybox.Client;

/// <summary>A fighter as he is shown on the field: his model, his health bar and his seat.</summary>
public sealed class FieldRole
{
    /// <summary>The height of an average hero's health bar above his feet, in units of his model.</summary>
    private const float AverageHeight = 2.15f;
    private const float DefaultScale = 2.3f;

    public readonly FighterBuild build;
    public readonly SceneObject roleObject;
    public readonly RoleModControl roleModControl;
    public readonly RoleSkinControl roleSkinControl;

    /// <summary>The point above the head for the health bar.</summary>
    public readonly SceneObject BloodPoint;

    /// <summary>The effects that stay as long as a buff lasts.</summary>
    private readonly Dictionary<BuffNode, List<SceneObject>> buffEffects = [];

    public FieldRole(FighterBuild build, SeatControl seat)
    {
        this.build = build;
        Seat = seat;
        var row = build.Info?.cfg;
        roleObject = MakeModel(row?.mod ?? "", seat.RoleParent!);
        roleObject.Scale = new(row is { fight_sale: > 0 } ? row.fight_sale : DefaultScale);
        roleModControl = roleObject.Get<RoleModControl>() ?? roleObject.Add<RoleModControl>();
        roleSkinControl = roleObject.Add<RoleSkinControl>();
        roleSkinControl.Init(roleModControl.renderers);
        roleModControl.role = this;
        BloodPoint = roleObject.Find("Blood") ?? roleObject;
        // Last, because the health bar reads the fields above.
        if (BattleControl.battleUIExt is { } screen) blood = screen.CreateBlood(this);
    }

    public SeatControl Seat { get; private set; }

    /// <summary>The fighter in the battle rules; null while the line-up is arranged.</summary>
    public BattleProperties? prop { get; set; }

    /// <summary>The health bar; null while no battle screen is open.</summary>
    public BloodExt? blood { get; private set; }
    public TeamSide side => Seat.side;
    /// <summary>Whether he is shown as dead. In the rules, where <see cref="prop"/> is the fighter, he may have died a moment earlier.</summary>
    public bool isDead { get; private set; }

    /// <summary>The height relative to an average hero.</summary>
    public float Size => BloodPoint.Position.Y / AverageHeight;

    /// <summary>The approximate width of the body, without weapons and wings. Small fighters are wider in relation to their height.</summary>
    public float Width => roleObject.Scale.X * (.45f + 1.05f * Size);

    /// <summary>What moves when the fighter runs.</summary>
    public SceneObject Anchor => Seat.RoleParent!;

    /// <summary>Moves the fighter to a seat.</summary>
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
        foreach (var effect in buffEffects.Values.SelectMany(static effects => effects)) effect.Destroy();
        buffEffects.Clear();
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

    /// <summary>Keeps an effect until <see cref="RemoveBuffEffects"/>.</summary>
    public void KeepBuffEffect(BuffNode buff, SceneObject? effect)
    {
        if (effect == null) return;
        if (!buffEffects.TryGetValue(buff, out var effects)) buffEffects[buff] = effects = [];
        effects.Add(effect);
    }

    public void RemoveBuffEffects(BuffNode buff)
    {
        if (!buffEffects.Remove(buff, out var effects)) return;
        foreach (var effect in effects) effect.Destroy();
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
