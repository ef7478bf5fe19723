namespace Toybox.Engine;

/// <summary>The level of detail of meshes; 1 is full. The window sets it according to the graphics card; without a window, everything is coarse.</summary>
public sealed class Detail
{
    public static Detail Current => GameContext.Current.Get<Detail>();

    /// <summary>For figures and for everything else that moves.</summary>
    public float Figures { get; set; } = .34f;
    public float Scenery { get; set; } = .6f;

    /// <summary>Smooth edges in the world.</summary>
    public bool Smooth { get; set; }
}
