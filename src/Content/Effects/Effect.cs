namespace Toybox.Content.Effects;

/// <summary>A visual effect of a fight or a screen, with its sound and other parts.</summary>
/// <param name="Seconds">The duration, or <see cref="UntilRemoved"/>.</param>
/// <param name="Paint">Draws the effect. The units are those of figures: a hero is 1.8 high.</param>
internal sealed record Effect(string Key, double Seconds, SpriteRecipe Paint, string Sound = "")
{
    public const double UntilRemoved = double.PositiveInfinity;

    /// <summary>A factor on the size in the recipe. It is 100 for effects on screens, where one unit is one pixel.</summary>
    public float Size { get; init; } = 1;

    /// <summary>The moments at which the camera shakes, in milliseconds.</summary>
    public int[] ShakeTimes { get; init; } = [];
    /// <summary>How far the camera moves, in metres.</summary>
    public float ShakeStrength { get; init; } = .3f;

    /// <summary>Adds the 3D parts of the effect.</summary>
    public Action<SceneObject>? Build { get; init; }

    /// <summary>For projectiles: the point that their way bends towards, as seen from the start.</summary>
    public Vector3? FlightBend { get; init; }

    /// <summary>Makes an object that plays the effect. The names in quotes belong to the components of the fight.</summary>
    public SceneObject Make()
    {
        var effect = new SceneObject(Key);
        effect.Add(new SpriteEffect(Paint, Seconds) { Size = Size });
        Build?.Invoke(effect);
        bool isHeld = double.IsInfinity(Seconds);
        effect.Add("SkillEffectControl", ("ShockTime", ShakeTimes), ("ShockLevel", ShakeStrength), ("audioClip", Sound),
            ("aliveTime", isHeld ? 0 : (int)(Seconds * 1000)), ("IsHeld", isHeld));
        // "Two" is the given name of a curve with one such point between its two ends.
        if (FlightBend is { } bend) effect.Add("BulletControl", ("bulletType", "Two"), ("SetPoints", new[] { bend }));
        return effect;
    }
}

/// <summary>All effects by key. Each kind has its own file.</summary>
public static class EffectBook
{
    /// <summary>The label under which effects are preloaded.</summary>
    public const string Label = "Effects";

    internal static IEnumerable<Effect> All => [.. PhysicalHits.All, .. Elements.All, .. Blessings.All, .. Conditions.All, .. OnScreens.All];

    public static IEnumerable<string> Keys => All.Select(static effect => effect.Key);

    public static void Register(AssetCatalog catalog)
    {
        foreach (var effect in All) catalog.AddTemplate(effect.Key, effect.Make, Label);
    }
}
