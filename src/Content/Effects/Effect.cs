namespace Toybox.Content.Effects;

/// <summary>One effect: a picture for each moment, and what goes with it.</summary>
/// <param name="Seconds">How long it lasts. Held effects stay until somebody takes them away.</param>
/// <param name="Paint">Sizes are those of figures: a hero is 1.8 high.</param>
internal sealed record Effect(string Key, double Seconds, SpriteRecipe Paint, string Sound = "")
{
    public const double Held = double.PositiveInfinity;

    /// <summary>Against its recipe: 100 where screens show it, whose unit is one pixel.</summary>
    public float Size { get; init; } = 1;

    /// <summary>Milliseconds at which the camera shakes, and how much.</summary>
    public int[] Shocks { get; init; } = [];
    public float Shock { get; init; } = .3f;

    /// <summary>Solid parts.</summary>
    public Action<SceneObject>? Build { get; init; }

    /// <summary>How it flies, where it does.</summary>
    public (string Curve, Vector3 Over)? Flight { get; init; }

    public SceneObject Make()
    {
        var effect = new SceneObject(Key);
        effect.Add(new SpriteEffect(Paint, Seconds) { Size = Size });
        Build?.Invoke(effect);
        bool isHeld = double.IsInfinity(Seconds);
        effect.Add("SkillEffectControl", ("ShockTime", Shocks), ("ShockLevel", Shock), ("audioClip", Sound),
            ("aliveTime", isHeld ? 0 : (int)(Seconds * 1000)), ("IsHeld", isHeld));
        if (Flight is { } flight) effect.Add("BulletControl", ("bulletType", flight.Curve), ("SetPoints", new[] { flight.Over }));
        return effect;
    }
}

/// <summary>All effects by key. Each kind has its own file.</summary>
public static class EffectBook
{
    /// <summary>The label under which effects are preloaded.</summary>
    public const string Label = "Effects";

    internal static IEnumerable<Effect> All => [.. Blows.All, .. Elements.All, .. Blessings.All, .. Conditions.All, .. OnScreens.All];

    public static IEnumerable<string> Keys => All.Select(static effect => effect.Key);

    public static void Register(AssetCatalog catalog)
    {
        foreach (var effect in All) catalog.AddTemplate(effect.Key, effect.Make, Label);
    }
}
