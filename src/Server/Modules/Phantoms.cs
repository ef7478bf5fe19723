namespace Toybox.Server;

/// <summary>
/// The phantom realms (幻境). Each has stages, which are won one after the other, and each stage has twelve waves of enemies. The realm 0 is
/// always open. The realms 1 to 4 belong to the camps, and one of them is open each day. All calls have the same request,
/// <see cref="PhantomTypes"/>, and each uses some of its members.
/// </summary>
public sealed class Phantoms : Module
{
    private const int MainRealm = 0, Camps = 4;

    /// <summary>A player who was arranging the line-up at midnight may still start in yesterday's realm for this long.</summary>
    private const long GraceMs = 30 * TimeSpan.MillisecondsPerMinute;

    [Call("samsaraChallenge.OpenChallenge")]
    private int[] OpenRealms(Player player) => [MainRealm, CampRealmOn(player.Today)];

    [Call("samsaraChallenge.CurPlayerInfo")]
    private List<HttpPhantomInfo> Stages(Player player, PhantomTypes request)
    {
        // Without realms in the request, it means all of them.
        var rows = Tables.phantomCfg.cfgData.Where(row => request.types == null || request.types.Contains(row.type));
        return [.. rows.OrderBy(row => row.id).Select(row => DescribeStage(player, row))];
    }

    [Call("samsaraChallenge.StartFight", Feature = E_SYSTEM_TYPE.Phantom)]
    private void Start(Player player, PhantomTypes request)
    {
        var row = Stage(request.stageId);
        if (row.type != MainRealm) player.RequireOpen(E_SYSTEM_TYPE.PhantomOther);
        Refusal.If(!IsRealmOpen(player, row.type), "这座幻境今天没有开放");
        var stage = DescribeStage(player, row);
        Refusal.If(!stage.preStagePassed, "请先通过上一层");
        Refusal.If(stage.passed, "这一层已经通关了");
        player.Part<PhantomState>().fight = new() { stageId = row.id };
    }

    /// <summary>A wave that was won counts immediately, however the fight ends.</summary>
    [Call("samsaraChallenge.FinishWave", Feature = E_SYSTEM_TYPE.Phantom)]
    private void FinishWave(Player player, PhantomTypes request)
    {
        var (row, fight) = RunningFight(player, request);
        // The client only reports every third wave.
        Refusal.If(request.wave % PhantomInfo.WavesPerChoice != 0, "波数不正确");
        var stage = SaveWave(player, row, request.wave);
        if (request.wave < PhantomInfo.Waves || stage.passed) return;
        stage.passed = true;
        player.CountForTasks(E_TASK_TARGET.FightPhantom);
        fight.rewards = player.Give(rewardItem.Plain(row.time_reward));
    }

    /// <summary>Reports the wave in which the fight ended, won or lost. Only the waves before it are certainly won.</summary>
    [Call("samsaraChallenge.FinishFight", Feature = E_SYSTEM_TYPE.Phantom)]
    private List<HttpPhantomInfo> FinishFight(Player player, PhantomTypes request)
    {
        var (row, fight) = RunningFight(player, request);
        SaveWave(player, row, request.wave - 1);
        player.Part<PhantomState>().fight = null;
        // A fight that was won has already been counted with its last wave, because the player may leave before he reports its end.
        if (!StoredStage(player, row).passed) player.CountForTasks(E_TASK_TARGET.FightPhantom);
        var stage = DescribeStage(player, row);
        stage.rewards = fight.rewards;
        var nextRow = StageAtLevel(row.type, row.lv + 1);
        return nextRow == null ? [stage] : [stage, DescribeStage(player, nextRow)];
    }

    /// <summary>
    /// Opens the chests of waves that were won. Some waves of a stage have one. If one of the chests can't be opened, all stay closed.
    /// </summary>
    [Call("samsaraChallenge.ReceiveReward", Feature = E_SYSTEM_TYPE.Phantom)]
    private HttpPhantomInfo OpenChests(Player player, PhantomTypes request)
    {
        var row = Stage(request.stageId);
        Refusal.If(request.waves is not { Count: > 0 } || !request.waves.TrueForAll(PhantomInfo.ChestWaves.Contains), "没有这个宝箱");
        var stored = StoredStage(player, row);
        foreach (int wave in request.waves)
        {
            Refusal.If(stored.maxWave < wave, "还没有打到这一波");
            Refusal.If(stored.IsReceived(wave), "这个宝箱已经打开了");
            stored.Receive(wave);
        }
        var stage = DescribeStage(player, row);
        stage.rewards = player.Give(request.waves.SelectMany(wave => rewardItem.Plain(row.ChestOf(wave))));
        return stage;
    }

    private static int CampRealmOn(int day) => 1 + day % Camps;

    private bool IsRealmOpen(Player player, int realm)
    {
        int dayBeforeGrace = World.Clock.DayOf(World.Clock.Now - GraceMs);
        return realm == MainRealm || realm == CampRealmOn(player.Today) || realm == CampRealmOn(dayBeforeGrace);
    }

    private PhantomInfo Stage(int id) => Tables.phantomCfg[id] is { id: > 0 } row ? row : throw new Refusal("没有这一层幻境");

    private PhantomInfo? StageAtLevel(int realm, int level) =>
        Tables.phantomCfg.cfgData.FirstOrDefault(row => row.type == realm && row.lv == level);

    /// <summary>The fight that the player reports about, to change. Refuses the call when it isn't the one that he has begun.</summary>
    private (PhantomInfo Row, PhantomFight Fight) RunningFight(Player player, PhantomTypes report)
    {
        var fight = player.Part<PhantomState>().fight;
        Refusal.If(fight == null || fight.stageId != report.stageId, "这场战斗没有开始");
        Refusal.If(report.wave is < 1 or > PhantomInfo.Waves, "波数不正确");
        return (Stage(fight.stageId), fight);
    }

    /// <summary>Stores that the player has won this wave, unless he has already won a later one. Returns the stored stage.</summary>
    private static HttpPhantomInfo SaveWave(Player player, PhantomInfo row, int wave)
    {
        var stored = StoredStage(player, row);
        if (wave <= stored.maxWave) return stored;
        stored.maxWave = wave;
        // Stages are passed one after the other, so each new best wave is the best of the realm.
        player.Part<Card>().scores[Board.FirstPhantom + row.type] = Leaderboards.PhantomScore(row.id, wave);
        return stored;
    }

    /// <summary>What the account stores about a stage, to change.</summary>
    private static HttpPhantomInfo StoredStage(Player player, PhantomInfo row)
    {
        var stages = player.Part<PhantomState>().stages;
        if (!stages.TryGetValue(row.id, out var stored)) stages[row.id] = stored = new();
        return stored;
    }

    /// <summary>A stage as the client reads it.</summary>
    private HttpPhantomInfo DescribeStage(Player player, PhantomInfo row)
    {
        var stages = player.ReadOnly<PhantomState>().stages;
        var stored = stages.GetValueOrDefault(row.id) ?? new();
        var previousRow = StageAtLevel(row.type, row.lv - 1);
        return new()
        {
            stageId = row.id, lv = row.lv, type = row.type, maxWave = stored.maxWave, passed = stored.passed,
            preStagePassed = previousRow == null || stages.GetValueOrDefault(previousRow.id) is { passed: true },
            reward6Received = stored.reward6Received, reward9Received = stored.reward9Received, reward12Received = stored.reward12Received,
        };
    }
}

[Part("phantoms")]
public sealed class PhantomState
{
    /// <summary>The best wave and the opened chests of each stage, by the id of its row.</summary>
    public Dictionary<int, HttpPhantomInfo> stages = [];

    /// <summary>The fight that has begun and isn't finished.</summary>
    public PhantomFight? fight;
}

public sealed class PhantomFight
{
    public int stageId;

    /// <summary>The rewards for passing the stage, to be shown at the end of the fight.</summary>
    public List<HttpResultItem> rewards = [];
}
