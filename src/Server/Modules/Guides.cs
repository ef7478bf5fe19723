namespace Toybox.Server;

/// <summary>
/// How far a player is in the tutorial. The server only stores the client's text: the current node and step of the tutorial, and the ids of
/// the hints that the player has seen.
/// </summary>
public sealed class Guides : Module
{
    /// <summary>The last node is done, and all hints were seen.</summary>
    private const string AllDone = "12_-1|4$5$60$70$90$100$111$115$";

    private const int LongestProgress = 2000;

    public override void NewAccount(Player player) => player.Part<GuideState>().progress = World.Settings.Tutorial ? "" : AllDone;

    [Call("user.Guide")]
    private string Progress(Player player) => player.ReadOnly<GuideState>().progress;

    [Call("user.SetGuide")]
    private void Save(Player player, SaveRequest request)
    {
        Refusal.If(request.data.Length > LongestProgress, "教程进度不正确");
        player.Part<GuideState>().progress = request.data;
    }

    private sealed record SaveRequest(string data);
}

[Part("guide")]
public sealed class GuideState
{
    public string progress = "";
}
