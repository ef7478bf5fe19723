namespace Toybox.Content.Scenes.Town;

/// <summary>Draws a building in full detail while the camera is near, for buildings that stay visible behind their screen.</summary>
internal sealed class CloseUp : SceneComponent
{
    /// <summary>The distance of the camera below which the building is drawn in full detail.</summary>
    private const float Near = 20;

    /// <summary>A factor high enough for full detail on every computer.</summary>
    private const float FullDetail = 4;

    protected override void OnFrame()
    {
        bool isNear = Camera.Main is { } eye && Vector3.Distance(eye.Object.WorldPosition, Object.WorldPosition) < Near;
        // Applies also to objects that were added to the building later, such as the leaders of the resonance.
        if (!isNear && Object.Get<MeshRenderer>()!.DetailFactor == 1) return;
        foreach (var renderer in Object.AllInChildren<MeshRenderer>()) renderer.DetailFactor = isNear ? FullDetail : 1;
    }
}
