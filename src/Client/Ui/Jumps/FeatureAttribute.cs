namespace Toybox.Client;

/// <summary>
/// Marks how a feature is opened, for jumps and for the hub's buttons. On a view class, the view
/// is opened without data. A public static method that takes the <see cref="E_SYSTEM_TYPE"/> is
/// called instead; use one for data, a close callback, another backdrop or a window.
/// </summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Method)]
public sealed class FeatureAttribute(params E_SYSTEM_TYPE[] features) : Attribute
{
    public E_SYSTEM_TYPE[] Features => features;

    /// <summary>Whether the view opens above a dark backdrop.</summary>
    public bool IsDialog { get; init; }
}
