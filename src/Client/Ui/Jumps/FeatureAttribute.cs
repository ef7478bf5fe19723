namespace Toybox.Client;

/// <summary>
/// The door of a feature, for jumps and for the hub's buttons. On a view class: the view is opened without data. On a public static
/// method that takes the <see cref="E_SYSTEM_TYPE"/>: it is called, for doors with data, a close callback, another backdrop or a window.
/// </summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Method)]
public sealed class FeatureAttribute(params E_SYSTEM_TYPE[] features) : Attribute
{
    public E_SYSTEM_TYPE[] Features => features;

    /// <summary>The view opens over a dim backdrop.</summary>
    public bool IsDialog { get; init; }
}
