namespace Toybox.Engine;

/// <summary>How finely meshes are built. The window chooses by what it finds; without one everything is coarse.</summary>
public sealed class Detail
{
    public static Detail Current => GameContext.Current.Get<Detail>();

    /// <summary>For figures and for everything else that moves.</summary>
    public float Figures { get; set; } = .34f;
    public float Scenery { get; set; } = .6f;

    /// <summary>Smooth edges in the world.</summary>
    public bool Smooth { get; set; }
}
