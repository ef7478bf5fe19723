namespace Toybox.Client;

/// <summary>
/// Where jumps to a feature lead. On a view class: the view is opened. On a public static method that takes the
/// <see cref="E_SYSTEM_TYPE"/>: it is called, for features that need more than that.
/// </summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Method)]
public sealed class FeatureAttribute(params E_SYSTEM_TYPE[] features) : Attribute
{
    public E_SYSTEM_TYPE[] Features => features;

    /// <summary>The view opens over a dim backdrop.</summary>
    public bool IsDialog { get; init; }
}
