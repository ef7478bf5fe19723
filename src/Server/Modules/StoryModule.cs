namespace Toybox.Server;

/// <summary>The player's progress in the story, and the idle income.</summary>
public sealed class StoryModule : Module
{
    public override void NewAccount(Player player)
    {
        player.Part<Story>().stage = Tables.mapCfg.cfgData.Min(row => row.id);
        // The tutorial claims idle rewards, so a newcomer has some from the start.
        player.Part<Story>().idleSince = World.Clock.Now - HeadStart;
    }

    public override void NewDay(Player player) => player.Part<Story>().quickClaims = 0;

    [Call("hangon.CheckMyRewardList")]
    private HttpAfkReward Check(Player player)
    {
        var story = player.ReadOnly<Story>();
        // If the clock was set back, idle income must not stop until the clock has caught up.
        if (story.idleSince > World.Clock.Now) player.Part<Story>().idleSince = World.Clock.Now;
        // The price in diamonds of each quick claim on the same day.
        int[] prices = Tables.Numbers(E_GLOBALPAR.快速挂机价格);
        int cap = PubUtils.ToInt(Tables.globalParCfg[(int)E_GLOBALPAR.主线挂机时长限制_小时].parameter) * 3600;
        int seconds = (int)Math.Clamp((World.Clock.Now - story.idleSince) / 1000, 0, cap);
        return new()
        {
            duration = seconds, maxHangOnTime = cap, stageId = story.stage, finished = IsOver(story), quickWithdrawCount = story.quickClaims,
            quickWithdrawMaxCount = prices.Length, quickWithdrawCostItemCount = prices,
            rewards = [.. player.Preview(IdleRewards(story, seconds))],
        };
    }

    [Call("hangon.WithdrawReward")]
    private HttpAfkReward Withdraw(Player player)
    {
        var claimed = Check(player);
        Refusal.If(claimed.rewards.Length == 0, "还没有可以领取的收益");
        var story = player.Part<Story>();
        claimed.rewards = [.. player.Fill(IdleRewards(story, claimed.duration))];
        // Started minutes and half hours count towards the next claim.
        bool isFull = claimed.duration >= claimed.maxHangOnTime;
        story.idleSince = isFull ? World.Clock.Now : story.idleSince + claimed.duration / 60 * Minute;
        story.minutesSinceDrop = DropMinutes(story, claimed.duration) % MinutesForDrop;
        player.CountForTasks(E_TASK_TARGET.ClaimIdle);
        return claimed;
    }

    [Call("hangon.QuickWithdrawReward", Feature = E_SYSTEM_TYPE.AfkQuick)]
    private HttpQuickReward QuickWithdraw(Player player)
    {
        int[] prices = Tables.Numbers(E_GLOBALPAR.快速挂机价格);
        var story = player.Part<Story>();
        Refusal.If(story.quickClaims >= prices.Length, "今天的快速挂机次数已用完");
        player.Pay(E_ITEM_EASY.gem, prices[story.quickClaims++]);
        player.CountForTasks(E_TASK_TARGET.QuickIdle);
        var rewards = IdleIncome(story.stage, QuickMinutes).Concat(Drops(story.stage, QuickMinutes, World.Dice));
        return new() { quickWithdrawCount = story.quickClaims, quickWithdrawMaxCount = prices.Length, rewards = [.. player.Give(rewards)] };
    }

    [Call("hangon.FinishStage")]
    private List<HttpResultItem> Finish(Player player, Result request)
    {
        var story = player.Part<Story>();
        Refusal.If(!request.success || request.stageId != story.stage, "这一关不是当前关卡");
        // The last stage can be fought again, but gives its reward only once.
        if (IsOver(story)) return [];
        var row = Tables.mapCfg[story.stage];
        Refusal.If(player.Profile.level < row.lv_limit, $"需要玩家等级{row.lv_limit}");
        int next = StageAfter(story.stage);
        story.finished = next == 0;
        if (next != 0) story.stage = next;
        player.CountForTasks(E_TASK_TARGET.WinStory);
        return player.Open(row.reward);
    }

    /// <summary>The id of the next stage; 0 after the last one.</summary>
    private int StageAfter(int stage) => Tables.mapCfg.cfgData.Where(row => row.id > stage).Select(row => row.id).DefaultIfEmpty(0).Min();

    /// <summary>If a newer version adds stages, the story continues.</summary>
    private bool IsOver(Story story) => story.finished && StageAfter(story.stage) == 0;

    /// <summary>The rewards waiting to be claimed. The drops use dice of their own, so the result is the same each time the player looks.</summary>
    private IEnumerable<rewardItem> IdleRewards(Story story, int seconds) =>
        IdleIncome(story.stage, seconds / 60).Concat(Drops(story.stage, DropMinutes(story, seconds), new Dice((ulong)story.idleSince)));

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
            .Select(yield => new rewardItem(1, yield.Item, (long)yield.PerMinute * minutes, 0));
    }

    private IEnumerable<rewardItem> Drops(int stage, int minutes, Dice dice)
    {
        for (int i = 0; i < minutes / MinutesForDrop; i++)
            foreach (var drop in RewardDraw.Draw(Tables, Tables.mapCfg[stage].reward_box, dice)) yield return drop;
    }

    private const int QuickMinutes = 120, MinutesForDrop = 30;
    private const long Minute = 60_000, HeadStart = 5 * Minute;

    private sealed record Result(int stageId, bool success);
}

[Part("story")]
public sealed class Story
{
    /// <summary>The stage to fight next.</summary>
    public int stage;

    [StoredTime] public long idleSince;

    /// <summary>The minutes of the current half hour that had already passed at that time.</summary>
    public int minutesSinceDrop;

    public int quickClaims;

    /// <summary>The last stage has been won.</summary>
    public bool finished;
}
