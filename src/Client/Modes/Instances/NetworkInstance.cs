namespace Toybox.Client;

/// <summary>The material instances ("stuff"): which stages are unlocked and passed, and today's free attempts.</summary>
public sealed class NetworkInstance : IStartService
{
    /// <summary>Called when the server has sent new records.</summary>
    public readonly ActionHandler onStuffRefreshList = ActionHandler.Create();

    /// <summary>The player's records, one for each instance.</summary>
    public List<StuffInstanceTypeInfo> stuffInstanceTypeInfos = [];

    /// <summary>The stage that is fought, or swept: its rewards are then given without a fight.</summary>
    public StuffInfo? challengeStuff;

    public static NetworkInstance inst => GameContext.Current.Get<NetworkInstance>();

    /// <summary>The features Stuff1 to Stuff4 follow Stuff, in the order of <see cref="StuffType"/>.</summary>
    public static E_SYSTEM_TYPE FeatureOf(StuffType type) => E_SYSTEM_TYPE.Stuff + (int)type;

    [RedDot(Dot.Adventure, E_SYSTEM_TYPE.Adventure, E_SYSTEM_TYPE.Stuff)]
    public static bool IsFreeRed() => Enum.GetValues<StuffType>().Any(inst.HasFreeChallenge);

    public Task Init() => Requests.KeepFresh(PlayerZoneInfo);

    public StuffInstanceTypeInfo RecordOf(StuffType type) => stuffInstanceTypeInfos.Find(record => record.type == (int)type) ?? new();

    /// <summary>The free attempts of a locked instance can't be used, so they don't light the red dot.</summary>
    public bool HasFreeChallenge(StuffType type) => RecordOf(type).freeChallengeCount > 0 && UsefulStuff.checkOpen((int)FeatureOf(type));

    public Task<bool> PlayerZoneInfo() => Requests.Refresh<List<StuffInstanceTypeInfo>>("materialZone.PlayerZoneInfo", request: null, records =>
    {
        stuffInstanceTypeInfos = records;
        NotifyScreens();
    });

    /// <summary>Reports a fight or a sweep of <see cref="challengeStuff"/>. Returns its rewards; null when the server didn't accept it.</summary>
    public async Task<List<HttpResultItem>?> InstanceFight(bool isWin)
    {
        var record = await Requests.ChangeAndGet<StuffInstanceTypeInfo>("materialZone.Fight", new StageReport(challengeStuff!.id, isWin));
        if (record == null) return null;
        stuffInstanceTypeInfos.RemoveAll(old => old.type == record.type);
        stuffInstanceTypeInfos.Add(record);
        NotifyScreens();
        return record.rewards;
    }

    private void NotifyScreens()
    {
        onStuffRefreshList.Invoke();
        RedDots.Changed();
    }
}
