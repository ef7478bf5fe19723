namespace Toybox.Server;

/// <summary>The phantom realms: one is always open, and each day one of the four camps' as well.</summary>
public sealed class Phantoms : Module
{
    private const int Camps = 4;

    /// <summary>A player who was arranging the line-up at midnight may still start in yesterday's realm for this long.</summary>
    private const long GraceMs = 30 * TimeSpan.MillisecondsPerMinute;

    [Call("samsaraChallenge.OpenChallenge")]
    private int[] Open(Player player) => [0, CampRealmOf(player.Today)];

    [Call("samsaraChallenge.CurPlayerInfo")]
    private List<HttpPhantomInfo> Stages(Player player, PhantomTypes request) =>
        [.. Tables.phantomCfg.cfgData.Where(row => request.types?.Contains(row.type) != false).OrderBy(row => row.id)
            .Select(row => Record(player, row))];

    [Call("samsaraChallenge.StartFight", Feature = E_SYSTEM_TYPE.Phantom)]
    private void Start(Player player, PhantomTypes request)
    {
        var row = Stage(request.stageId);
        if (row.type != 0) player.RequireOpen(E_SYSTEM_TYPE.PhantomOther);
        Refusal.If(!IsOpen(player, row.type), "这座幻境今天没有开放");
        var record = Record(player, row);
        Refusal.If(!record.preStagePassed, "请先通过上一层");
        Refusal.If(record.passed, "这一层已经通关了");
        player.Part<PhantomState>().fight = new() { stageId = row.id };
    }

    /// <summary>A wave that was won counts immediately, however the fight ends.</summary>
    [Call("samsaraChallenge.FinishWave", Feature = E_SYSTEM_TYPE.Phantom)]
    private void FinishWave(Player player, PhantomTypes request)
    {
        var (row, fight) = Running(player, request);
        Refusal.If(request.wave % PhantomInfo.WavesPerChoice != 0, "波数不正确");
        var record = Reach(player, row, request.wave);
        if (request.wave < PhantomInfo.Waves || record.passed) return;
        record.passed = true;
        player.CountForTasks(E_TASK_TARGET.FightPhantom);
        fight.rewards = player.Give(rewardItem.Plain(row.time_reward));
    }

    /// <summary>Reports the wave in which the fight ended, won or lost. Only the waves before it are certainly won.</summary>
    [Call("samsaraChallenge.FinishFight", Feature = E_SYSTEM_TYPE.Phantom)]
    private List<HttpPhantomInfo> FinishFight(Player player, PhantomTypes request)
    {
        var (row, fight) = Running(player, request);
        Reach(player, row, request.wave - 1);
        player.Part<PhantomState>().fight = null;
        // The last wave was already counted when it was won, since the player may leave before this is reported.
        if (!Stored(player, row).passed) player.CountForTasks(E_TASK_TARGET.FightPhantom);
        var record = Record(player, row);
        record.rewards = fight.rewards;
        return Neighbour(row, 1) is { } next ? [record, Record(player, next)] : [record];
    }

    [Call("samsaraChallenge.ReceiveReward", Feature = E_SYSTEM_TYPE.Phantom)]
    private HttpPhantomInfo Receive(Player player, PhantomTypes request)
    {
        var row = Stage(request.stageId);
        Refusal.If(request.waves is not { Count: > 0 } || !request.waves.TrueForAll(PhantomInfo.ChestWaves.Contains), "没有这个宝箱");
        var stored = Stored(player, row);
        foreach (int wave in request.waves)
        {
            Refusal.If(stored.maxWave < wave, "还没有打到这一波");
            Refusal.If(stored.IsReceived(wave), "这个宝箱已经打开了");
            stored.Receive(wave);
        }
        var record = Record(player, row);
        record.rewards = player.Give(request.waves.SelectMany(wave => rewardItem.Plain(row.ChestOf(wave))));
        return record;
    }

    private static int CampRealmOf(int day) => 1 + day % Camps;

    private bool IsOpen(Player player, int realm) =>
        realm == 0 || realm == CampRealmOf(player.Today) || realm == CampRealmOf(World.Clock.DayOf(World.Clock.Now - GraceMs));

    private PhantomInfo Stage(int id) => Tables.phantomCfg[id] is { id: > 0 } row ? row : throw new Refusal("没有这一层幻境");

    private PhantomInfo? Neighbour(PhantomInfo row, int step) =>
        Tables.phantomCfg.cfgData.FirstOrDefault(other => other.type == row.type && other.lv == row.lv + step);

    private (PhantomInfo Row, PhantomFight Fight) Running(Player player, PhantomTypes report)
    {
        var fight = player.Part<PhantomState>().fight;
        Refusal.If(fight == null || fight.stageId != report.stageId, "这场战斗没有开始");
        Refusal.If(report.wave is < 1 or > PhantomInfo.Waves, "波数不正确");
        return (Stage(fight.stageId), fight);
    }

    private static HttpPhantomInfo Reach(Player player, PhantomInfo row, int wave)
    {
        var stored = Stored(player, row);
        if (wave <= stored.maxWave) return stored;
        stored.maxWave = wave;
        // Stages are passed one after the other, so each new best wave is the best of the realm.
        player.Part<Card>().scores[Board.FirstPhantom + row.type] = Leaderboards.PhantomScore(row.id, wave);
        return stored;
    }

    private static HttpPhantomInfo Stored(Player player, PhantomInfo row)
    {
        var stages = player.Part<PhantomState>().stages;
        if (!stages.TryGetValue(row.id, out var stored)) stages[row.id] = stored = new();
        return stored;
    }

    /// <summary>A stage as the client reads it.</summary>
    private HttpPhantomInfo Record(Player player, PhantomInfo row)
    {
        var stages = player.ReadOnly<PhantomState>().stages;
        var stored = stages.GetValueOrDefault(row.id) ?? new();
        return new()
        {
            stageId = row.id, lv = row.lv, type = row.type, maxWave = stored.maxWave, passed = stored.passed,
            preStagePassed = Neighbour(row, -1) is not { } below || stages.GetValueOrDefault(below.id) is { passed: true },
            reward6Received = stored.reward6Received, reward9Received = stored.reward9Received, reward12Received = stored.reward12Received,
        };
    }
}

[Part("phantoms")]
public sealed class PhantomState
{
    /// <summary>Best wave, passing and chests, by stage.</summary>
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
