namespace Toybox.Server;

/// <summary>
/// The player's progress in the story, and his idle income: gold, experience and drops that his heroes earn in the current stage, also
/// while he is away.
/// </summary>
public sealed class StoryModule : Module
{
    /// <summary>A quick claim gives the income of this time at once.</summary>
    private const int QuickMinutes = 120;

    /// <summary>The idle income includes a reward box for each full half hour.</summary>
    private const int MinutesPerDrop = 30;

    private const long MinuteMs = 60_000, HeadStartMs = 5 * MinuteMs;

    public override void NewAccount(Player player)
    {
        player.Part<Story>().stage = Tables.mapCfg.cfgData.Min(row => row.id);
        // The tutorial claims idle rewards, so a newcomer has some from the start.
        player.Part<Story>().idleSince = World.Clock.Now - HeadStartMs;
    }

    public override void NewDay(Player player) => player.Part<Story>().quickClaims = 0;

    [Call("hangon.CheckMyRewardList")]
    private HttpAfkReward DescribeIncome(Player player)
    {
        var story = player.ReadOnly<Story>();
        // If the clock was set back, idle income must not stop until the clock has caught up.
        if (story.idleSince > World.Clock.Now) player.Part<Story>().idleSince = World.Clock.Now;
        int maxSeconds = PubUtils.ToInt(Tables.globalParCfg[(int)E_GLOBALPAR.主线挂机时长限制_小时].parameter) * 3600;
        int seconds = (int)Math.Clamp((World.Clock.Now - story.idleSince) / 1000, 0, maxSeconds);
        return new()
        {
            duration = seconds, maxHangOnTime = maxSeconds, stageId = story.stage, finished = IsOver(story),
            quickWithdrawCount = story.quickClaims, quickWithdrawMaxCount = QuickClaimPrices.Length, quickWithdrawCostItemCount = QuickClaimPrices,
            rewards = [.. player.Preview(IdleRewards(story, seconds))],
        };
    }

    [Call("hangon.WithdrawReward")]
    private HttpAfkReward Claim(Player player)
    {
        var income = DescribeIncome(player);
        Refusal.If(income.rewards.Length == 0, "还没有可以领取的收益");
        var story = player.Part<Story>();
        income.rewards = [.. player.GiveUpToCap(IdleRewards(story, income.duration))];
        // The seconds after the last full minute, and the minutes after the last full half hour, count towards the next claim.
        bool isMaximum = income.duration >= income.maxHangOnTime;
        int fullMinutes = income.duration / 60;
        story.minutesSinceDrop = DropMinutes(story, income.duration) % MinutesPerDrop;
        story.idleSince = isMaximum ? World.Clock.Now : story.idleSince + fullMinutes * MinuteMs;
        player.CountForTasks(E_TASK_TARGET.ClaimIdle);
        return income;
    }

    /// <summary>The price in diamonds of each quick claim on the same day.</summary>
    private int[] QuickClaimPrices => Tables.Numbers(E_GLOBALPAR.快速挂机价格);

    [Call("hangon.QuickWithdrawReward", Feature = E_SYSTEM_TYPE.AfkQuick)]
    private HttpQuickReward QuickClaim(Player player)
    {
        int[] prices = QuickClaimPrices;
        var story = player.Part<Story>();
        Refusal.If(story.quickClaims >= prices.Length, "今天的快速挂机次数已用完");
        player.Pay(E_ITEM_EASY.gem, prices[story.quickClaims]);
        story.quickClaims++;
        player.CountForTasks(E_TASK_TARGET.QuickIdle);
        var rewards = IdleIncome(story.stage, QuickMinutes).Concat(Drops(story.stage, QuickMinutes, World.Dice));
        return new() { quickWithdrawCount = story.quickClaims, quickWithdrawMaxCount = prices.Length, rewards = [.. player.Give(rewards)] };
    }

    [Call("hangon.FinishStage")]
    private List<HttpResultItem> FinishStage(Player player, StageResult request)
    {
        var story = player.Part<Story>();
        Refusal.If(!request.success || request.stageId != story.stage, "这一关不是当前关卡");
        // The last stage can be fought again, but gives its reward only once.
        if (IsOver(story)) return [];
        var row = Tables.mapCfg[story.stage];
        Refusal.If(player.ReadOnly<Profile>().level < row.lv_limit, $"需要玩家等级{row.lv_limit}");
        int next = StageAfter(story.stage);
        story.finished = next == 0;
        if (next != 0) story.stage = next;
        player.CountForTasks(E_TASK_TARGET.WinStory);
        return player.Open(row.reward);
    }

    /// <summary>The id of the next stage; 0 after the last one.</summary>
    private int StageAfter(int stage) => Tables.mapCfg.cfgData.Where(row => row.id > stage).Select(row => row.id).DefaultIfEmpty(0).Min();

    /// <summary>The player has won the last stage. If a newer version adds stages, the story continues.</summary>
    private bool IsOver(Story story) => story.finished && StageAfter(story.stage) == 0;

    /// <summary>The rewards waiting to be claimed. The drops use dice of their own, so the result is the same each time the player looks.</summary>
    private IEnumerable<rewardItem> IdleRewards(Story story, int seconds) =>
        IdleIncome(story.stage, seconds / 60).Concat(Drops(story.stage, DropMinutes(story, seconds), new Dice((ulong)story.idleSince)));

    /// <summary>The minutes that count for drops, with those that were left over from the last claim.</summary>
    private static int DropMinutes(Story story, int seconds) => story.minutesSinceDrop + seconds / 60;

    /// <summary>The income of a stage for a number of minutes.</summary>
    private IEnumerable<rewardItem> IdleIncome(int stage, int minutes)
    {
        var row = Tables.mapCfg[stage];
        (int Item, int PerMinute)[] yields =
        [
            (E_ITEM_EASY.gold, row.reward_coin), (E_ITEM_EASY.playerExp, row.reward_playerexp),
            (E_ITEM_EASY.heroExp, row.reward_heroexp), (E_ITEM_EASY.lvStone, row.reward_travel),
        ];
        return yields.Where(yield => yield.PerMinute * minutes > 0)
            .Select(yield => Player.ItemReward(yield.Item, (long)yield.PerMinute * minutes));
    }

    /// <summary>The contents of the stage's reward box, once for each half hour.</summary>
    private IEnumerable<rewardItem> Drops(int stage, int minutes, Dice dice)
    {
        for (int i = 0; i < minutes / MinutesPerDrop; i++)
            foreach (var drop in RewardDraw.Draw(Tables, Tables.mapCfg[stage].reward_box, dice)) yield return drop;
    }

    private sealed record StageResult(int stageId, bool success);
}

[Part("story")]
public sealed class Story
{
    /// <summary>The stage to fight next.</summary>
    public int stage;

    /// <summary>When the idle income that can be claimed now began, in milliseconds since 1970.</summary>
    [StoredTime] public long idleSince;

    /// <summary>The minutes of the current half hour that had already passed at that time.</summary>
    public int minutesSinceDrop;

    /// <summary>The number of quick claims today.</summary>
    public int quickClaims;

    /// <summary>The story's last stage has been won.</summary>
    public bool finished;

    /// <summary>The last stage that was won; 0 at first.</summary>
    internal int PassedStage() => finished ? stage : stage - 1;
}
