using System.Globalization;

namespace Toybox.Client;

// The progress that is stored on the server, in the form "node_step|weak$weak$".
public sealed partial class GuideManager : IStartService
{
    private const string LoadCall = "user.Guide", SaveCall = "user.SetGuide";

    /// <summary>The request that saves the progress.</summary>
    private sealed record Data(string data);

    /// <summary>Stands for an empty number in the stored text.</summary>
    private const int EmptyNumber = -1;

    public async Task Init()
    {
        await GetGuideProgress();
        // Without the stored progress (null), no guide runs. The last node isn't resumed, because it only points at the next fight.
        if (weakGuides == null || guideNodeIndex >= ForcedGuide.LastFight) return;
        // The names that the dialog proposes.
        if (guideNodeIndex == ForcedGuide.Name) nameList = await JsonManager.LoadJsonFile<List<GuideNameInfo>>("rename") ?? [];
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
        int[]? forced = ReadNumbers(parts[0], '_'), weak = ReadNumbers(parts.ElementAtOrDefault(1) ?? "", '$');
        if (forced == null || weak == null) return false;
        bool isNew = parts[0].Length == 0;
        int node = isNew ? ForcedGuide.Name : forced[0];
        if (node < ForcedGuide.Name) return false;
        guideNodeIndex = node;
        // A node always begins again with its first step. The stored step isn't used.
        guideDetailsIndex = NotBegun;
        if (!isNew) serverGuideDetailsIndex = forced.Length > 1 ? forced[1] : NotBegun;
        weakGuides = [.. weak.Where(static id => id != EmptyNumber)];
        return true;
    }

    public async Task SetGuideProgress()
    {
        // Never overwrite a progress that could not be loaded.
        if (weakGuides == null) return;
        string weak = string.Concat(weakGuides.Select(static id => $"{id}$"));
        string text = FormattableString.Invariant($"{guideNodeIndex}_{guideDetailsIndex}|{weak}");
        try
        {
            var reply = Json.Read<httpRes>((await NetworkMgr.inst.onRPC(SaveCall, Json.Write(new Data(text)))).Payload)!;
            if (reply.code != httpRes.Ok) Log.Error($"The guide's progress was not saved: code {reply.code}, {reply.msg}");
        }
        catch (ServerError e) when (e.IsUnanswered)
        {
            Log.Warning("The guide's progress is saved when the server is back: " + e.Message);
            // It stays registered. Each later catch-up saves the current progress again, which does no harm.
            NetworkMgr.inst.RepeatOnCatchUp(SetGuideProgress);
        }
    }

    private void Save() => SetGuideProgress().Forget("saving the guide's progress");

    /// <summary>Returns null when the text contains anything but numbers.</summary>
    private static int[]? ReadNumbers(string text, char separator)
    {
        string[] pieces = text.Split(separator);
        int[] numbers = new int[pieces.Length];
        for (int i = 0; i < pieces.Length; i++)
            if (pieces[i].Length == 0) numbers[i] = EmptyNumber;
            else if (!int.TryParse(pieces[i], CultureInfo.InvariantCulture, out numbers[i])) return null;
        return numbers;
    }
}
