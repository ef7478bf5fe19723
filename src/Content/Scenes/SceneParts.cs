namespace Toybox.Content.Scenes;

/// <summary>Helpers for building the large scenes.</summary>
internal static class SceneParts
{
    /// <summary>A mesh that is built now, behind the loading screen, and not when it is first seen.</summary>
    public static MeshModel BuildNow(string name, Func<float, MeshData> build)
    {
        var model = new MeshModel(name, build);
        model.At(Detail.Current.Scenery);
        return model;
    }
}

/// <summary>Shows something else while its own object is switched off.</summary>
internal sealed class InactiveReplacement(SceneObject other) : SceneComponent
{
    protected override void OnEnabled() => other.Active = false;
    protected override void OnDisabled() => other.Active = !Object.IsDestroyed;
}
