namespace Toybox.Client;

/// <summary>A buff from a stage's pool, and the weight with which it is drawn.</summary>
public sealed record PhantomBuffWeight(int buffId, int buffWeight, BuffInfo buffInfo);

/// <summary>
/// Today's phantom realms (幻境), the player's records in them, and the current fight. The void realm is always open; one of the four camp realms
/// is open each day. A realm is identified by its <see cref="PhantomStageType"/>, as a number. The calls share the request
/// <see cref="PhantomTypes"/>; each uses only some of its members.
/// </summary>
public sealed class NetworkPhantom : IStartService
{
    /// <summary>From how many buffs the player chooses between two waves.</summary>
    private const int BuffsOffered = 3;

    /// <summary>Called when the open realms or a record have changed.</summary>
    public readonly ActionHandler onRefresh = ActionHandler.Create();

    /// <summary>Leaderboards by realm.</summary>
    public readonly Dictionary<int, RankInfos> rankInfos = [];

    /// <summary>The realms that are open today.</summary>
    public List<int> openedType = [];
    /// <summary>The player's records in them, one for each stage.</summary>
    public List<HttpPhantomInfo> todayOpenedPhantom = [];

    /// <summary>The rewards of the last fight ("fright" means "fight"); empty unless all waves were won.</summary>
    public List<HttpResultItem> frightRewards = [];

    /// <summary>The stage that is fought.</summary>
    public PhantomInfo curFrightInfo = new();

    /// <summary>The buffs of the current fight: those that are left in the pool, and those that were chosen.</summary>
    public List<PhantomBuffWeight> unselectedWeights = [], selectedWeights = [];

    /// <summary>True after the first visit to the realms' screen. From then on, only chests light the red dot.</summary>
    public bool isEnterView;

    public static NetworkPhantom inst => GameContext.Current.Get<NetworkPhantom>();

    /// <summary>Today's camp realm; 0 when there is none.</summary>
    public int OtherRealm => openedType.Find(static realm => realm != (int)PhantomStageType.vacant);

    public static string NameOf(int realm) => (PhantomStageType)realm switch
    {
        PhantomStageType.asgard => "仙宫幻境",
        PhantomStageType.devil => "魔殿幻境",
        PhantomStageType.warrior => "武宗幻境",
        PhantomStageType.hermit => "隐门幻境",
        _ => "虚空幻境",
    };

    [RedDot(Dot.Adventure, E_SYSTEM_TYPE.Adventure, E_SYSTEM_TYPE.Phantom)]
    public static bool IsRed() => inst.todayOpenedPhantom.Exists(static record => record.HasChestDue()) || !inst.isEnterView;

    public Task Init() => Requests.KeepFresh(Read);

    public async Task Read()
    {
        if (!await OnOpenChallenge() || !await GetCurPlayerInfo()) return;
        await GameTask.WhenAll(openedType.Select(realm => GetRankInfo(Board.FirstPhantom + realm)));
        NotifyScreens();
    }

    public HttpPhantomInfo? RecordOf(int stageId) => todayOpenedPhantom.Find(record => record.stageId == stageId);

    // In log texts, Requests replaces "{0}" by the code of the server's reply.
    public Task<bool> OnOpenChallenge() => Requests.Refresh<List<int>>("samsaraChallenge.OpenChallenge", request: null,
        realms => openedType = realms, failure: "samsaraChallenge.OpenChallenge获取错误,code:{0},message:");

    public Task<bool> GetCurPlayerInfo() =>
        Requests.Refresh<List<HttpPhantomInfo>>("samsaraChallenge.CurPlayerInfo", new PhantomTypes { types = openedType },
        records => todayOpenedPhantom = records, failure: "samsaraChallenge.GetCurPlayerInfo获取错误,code:{0},message:");

    /// <param name="index">The leaderboard's id: <see cref="Board.FirstPhantom"/> plus the realm.</param>
    public Task<bool> GetRankInfo(int index) => Requests.Refresh<RankInfos>("leaderboard.LeaderboardById", new PhantomTypes { leaderboardId = index },
        board => rankInfos[index - Board.FirstPhantom] = board, failure: "leaderboard.LeaderboardById 获取错误,code:{0},message:");

    /// <summary>Every fight starts without buffs, and with the full pool of its stage.</summary>
    public void RenewBuffs()
    {
        selectedWeights = [];
        unselectedWeights = [.. GetPhantomBuffWeights(curFrightInfo)];
    }

    /// <summary>Draws three buffs from the pool, which must not be empty. The same buff may be drawn several times.</summary>
    public List<PhantomBuffWeight> GetChooseBuffs() => [.. Enumerable.Range(0, BuffsOffered).Select(_ => Draw())];

    public void Choose(PhantomBuffWeight buff)
    {
        selectedWeights.Add(buff);
        unselectedWeights.Remove(buff);
    }

    public Task<bool> OnStartFight() => Report("samsaraChallenge.StartFight", wave: 0, wait: true);

    /// <summary>Reports that the player has won this wave and all before it.</summary>
    public Task<bool> OnFinishWave(int wave) => Report("samsaraChallenge.FinishWave", wave);

    /// <summary>Reports the end of the fight, and stores its rewards. Returns false when the server didn't accept it.</summary>
    public async Task<bool> OnFinishFight(int wave)
    {
        frightRewards = [];
        var records = await Requests.ChangeAndGet<List<HttpPhantomInfo>>("samsaraChallenge.FinishFight",
            new PhantomTypes { stageId = curFrightInfo.id, wave = wave }, failure: "samsaraChallenge.FinishFight 获取错误,code:{0},message:");
        if (records == null) return false;
        // The fought stage with its rewards, and the next stage, which may be unlocked now.
        foreach (var record in records)
        {
            UpdateRecordInfo(record);
            frightRewards = record.rewards ?? frightRewards;
        }
        NotifyScreens();
        return true;
    }

    /// <summary>Opens a chest. Returns null when the server didn't accept it.</summary>
    public async Task<List<HttpResultItem>?> OnReceiveReward(int stageId, int wave)
    {
        var record = await Requests.ChangeAndGet<HttpPhantomInfo>("samsaraChallenge.ReceiveReward",
            new PhantomTypes { stageId = stageId, waves = [wave] }, failure: "samsaraChallenge.ReceiveReward 获取错误,code:{0},message:");
        if (record == null) return null;
        UpdateRecordInfo(record);
        NotifyScreens();
        return record.rewards;
    }

    private void UpdateRecordInfo(HttpPhantomInfo record)
    {
        int oldRecord = todayOpenedPhantom.FindIndex(other => other.stageId == record.stageId);
        if (oldRecord >= 0) todayOpenedPhantom[oldRecord] = record;
        // A fight that ends after midnight may belong to a realm that has closed.
        else if (openedType.Contains(record.type)) todayOpenedPhantom.Add(record);
    }

    private static IEnumerable<PhantomBuffWeight> GetPhantomBuffWeights(PhantomInfo stage)
    {
        foreach (var (id, weight) in stage.buffList.Zip(stage.buffPro))
            if (BattleTables.Current.Buff(id) is { } buff) yield return new(id, weight, buff);
    }

    /// <summary>Draws one buff at random. A buff with twice the weight is drawn about twice as often.</summary>
    private PhantomBuffWeight Draw()
    {
        int roll = Dice.Global.Range(0, unselectedWeights.Sum(static buff => buff.buffWeight));
        foreach (var buff in unselectedWeights)
        {
            roll -= buff.buffWeight;
            // Because of "<=", the first buff has one chance more than its weight, and the last one fewer. That is meant.
            if (roll <= 0) return buff;
        }
        throw new InvalidOperationException("The pool of buffs must not be empty.");
    }

    /// <summary>
    /// Reports the start of a fight (wave 0) or a won wave. Only won waves have a key, by which the server recognises a repeated request. The start
    /// has none: starting twice does no harm, and after a lost reply the second try must succeed without a message.
    /// </summary>
    /// <param name="wait">Whether the wait overlay covers the screen. During a fight it must not.</param>
    private Task<bool> Report(string call, int wave, bool wait = false) =>
        Requests.Run(call, new PhantomTypes { stageId = curFrightInfo.id, wave = wave },
        static _ => Task.CompletedTask, wait, failure: call + " 获取错误,code:{0},message:", hasKey: wave > 0);

    private void NotifyScreens()
    {
        onRefresh.Invoke();
        RedDots.Changed();
    }
}
