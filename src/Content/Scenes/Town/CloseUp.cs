namespace Toybox.Content.Scenes.Town;

/// <summary>A house that stays in sight behind its screen is drawn with all its detail while the camera is near.</summary>
internal sealed class CloseUp : SceneComponent
{
    private const float Near = 20, AllDetail = 4;

    protected override void OnFrame()
    {
        bool isNear = Camera.Main is { } eye && Vector3.Distance(eye.Object.WorldPosition, Object.WorldPosition) < Near;
        // What is put into the house later, like the leaders of the resonance, counts too.
        if (!isNear && Object.Get<MeshRenderer>()!.DetailFactor == 1) return;
        foreach (var renderer in Object.AllInChildren<MeshRenderer>()) renderer.DetailFactor = isNear ? AllDetail : 1;
    }
}
