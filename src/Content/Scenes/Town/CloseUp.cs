namespace Toybox.Content.Scenes.Town;

/// <summary>Draws a building in full detail while the camera is near, for buildings that stay visible behind their screen.</summary>
internal sealed class CloseUp : SceneComponent
{
    private const float Near = 20, AllDetail = 4;

    protected override void OnFrame()
    {
        bool isNear = Camera.Main is { } eye && Vector3.Distance(eye.Object.WorldPosition, Object.WorldPosition) < Near;
        // Applies also to objects that were added to the building later, such as the leaders of the resonance.
        if (!isNear && Object.Get<MeshRenderer>()!.DetailFactor == 1) return;
        foreach (var renderer in Object.AllInChildren<MeshRenderer>()) renderer.DetailFactor = isNear ? AllDetail : 1;
    }
}
