using System.Globalization;

namespace Toybox.Client;

// The progress that is stored on the server, in the form "node_step|weak$weak$".
public sealed partial class GuideManager : IStartService
{
    private const string LoadCall = "user.Guide", SaveCall = "user.SetGuide";

    private sealed record Data(string data);

    public async Task Init()
    {
        await GetGuideProgress();
        // The last node isn't resumed, because it only points at the next fight.
        if (weakGuides == null || guideNodeIndex >= LastNode) return;
        if (guideNodeIndex == NameNode) nameList = await JsonManager.LoadJsonFile<List<GuideNameInfo>>("rename") ?? [];
        isGuideForced = true;
    }

    public async Task GetGuideProgress()
    {
        var reply = Json.Read<RPCInfo<string>>((await NetworkMgr.inst.onRPC(LoadCall, "{ }")).Payload)!;
        if (reply.code != httpRes.Ok) Log.Error($"The guide's progress was not loaded: code {reply.code}, {reply.msg}");
        else if (!ReadProgress(reply.data ?? "")) Log.Warning("The guide's progress can't be read: " + reply.data);
    }

    /// <summary>Applies a stored progress text. Returns false, without any change, when the text is invalid.</summary>
    public bool ReadProgress(string text)
    {
        string[] parts = text.Split('|');
        int[]? forced = Numbers(parts[0], '_'), weak = Numbers(parts.ElementAtOrDefault(1) ?? "", '$');
        bool isNew = parts[0].Length == 0;
        if (forced == null || weak == null || !isNew && forced[0] < NameNode) return false;
        guideNodeIndex = isNew ? NameNode : forced[0];
        guideDetailsIndex = NotBegun;
        if (!isNew) serverGuideDetailsIndex = forced.Length > 1 ? forced[1] : NotBegun;
        weakGuides = [.. weak.Where(static id => id != -1)];
        return true;
    }

    public async Task SetGuideProgress()
    {
        // Never overwrite a progress that could not be loaded.
        if (weakGuides == null) return;
        string text = FormattableString.Invariant($"{guideNodeIndex}_{guideDetailsIndex}|{string.Concat(weakGuides.Select(static id => $"{id}$"))}");
        try
        {
            var reply = Json.Read<httpRes>((await NetworkMgr.inst.onRPC(SaveCall, Json.Write(new Data(text)))).Payload)!;
            if (reply.code != httpRes.Ok) Log.Error($"The guide's progress was not saved: code {reply.code}, {reply.msg}");
        }
        catch (ServerError e) when (e.IsUnanswered)
        {
            Log.Warning("The guide's progress is saved when the server is back: " + e.Message);
            NetworkMgr.inst.RepeatOnCatchUp(SetGuideProgress);
        }
    }

    private void Save() => SetGuideProgress().Forget("saving the guide's progress");

    /// <summary>An empty part becomes -1.</summary>
    private static int[]? Numbers(string text, char separator)
    {
        string[] pieces = text.Split(separator);
        int[] numbers = new int[pieces.Length];
        for (int i = 0; i < pieces.Length; i++)
            if (!int.TryParse(pieces[i].Length == 0 ? "-1" : pieces[i], CultureInfo.InvariantCulture, out numbers[i])) return null;
        return numbers;
    }
}
