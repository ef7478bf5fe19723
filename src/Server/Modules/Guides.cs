namespace Toybox.Server;

/// <summary>How far a player is in the tutorial; only the client understands the text.</summary>
public sealed class Guides : Module
{
    private const string Done = "12_-1|4$5$60$70$90$100$111$115$";

    public override void NewAccount(Player player) => player.Part<GuideState>().progress = World.Settings.Tutorial ? "" : Done;

    [Call("user.Guide")]
    private string Progress(Player player) => player.ReadOnly<GuideState>().progress;

    [Call("user.SetGuide")]
    private void Save(Player player, GuideProgress request)
    {
        Refusal.If(request.data.Length > 2000, "教程进度不正确");
        player.Part<GuideState>().progress = request.data;
    }

    private sealed record GuideProgress(string data);
}

[Part("guide")]
public sealed class GuideState
{
    public string progress = "";
}
