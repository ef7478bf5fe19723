namespace Toybox.Content.Scenes;

/// <summary>Helpers for building the large scenes.</summary>
internal static class SceneParts
{
    /// <summary>Builds a mesh now, while the loading screen is visible, instead of when it is first seen.</summary>
    public static MeshModel BuildNow(string name, Func<float, MeshData> build)
    {
        var model = new MeshModel(name, build);
        model.At(Detail.Current.Scenery);
        return model;
    }
}

/// <summary>Shows another object while its own object is switched off.</summary>
internal sealed class InactiveReplacement(SceneObject replacement) : SceneComponent
{
    protected override void OnEnabled() => replacement.Active = false;
    // Also called when its object is destroyed; then there is nothing to replace.
    protected override void OnDisabled() => replacement.Active = !Object.IsDestroyed;
}
