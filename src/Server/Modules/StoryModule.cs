namespace Toybox.Server;

/// <summary>The player's place in the story, and what the heroes bring home meanwhile.</summary>
public sealed class StoryModule : Module
{
    public override void NewAccount(Player player)
    {
        player.Part<Story>().stage = Tables.mapCfg.cfgData.Min(row => row.id);
        player.Part<Story>().idleSince = World.Clock.Now;
    }

    public override void NewDay(Player player) => player.Part<Story>().quickClaims = 0;

    [Call("hangon.CheckMyRewardList")]
    private HttpAfkReward Check(Player player)
    {
        var story = player.Look<Story>();
        // In diamonds, for each quick claim of a day.
        int[] prices = Tables.Numbers(E_GLOBALPAR.快速挂机价格);
        int cap = PubUtils.ToInt(Tables.globalParCfg[(int)E_GLOBALPAR.主线挂机时长限制_小时].parameter) * 3600;
        int seconds = (int)Math.Clamp((World.Clock.Now - story.idleSince) / 1000, 0, cap);
        return new()
        {
            duration = seconds, maxHangOnTime = cap, stageId = story.stage, quickWithdrawCount = story.quickClaims,
            quickWithdrawMaxCount = prices.Length, quickWithdrawCostItemCount = prices,
            rewards = [.. Yield(story.stage, seconds / 60).Select(player.Line)],
        };
    }

    /// <summary>What a stage yields in so many minutes.</summary>
    private IEnumerable<rewardItem> Yield(int stage, int minutes)
    {
        var row = Tables.mapCfg[stage];
        (int Item, int PerMinute)[] yields =
        [
            (E_ITEM_EASY.gold, row.reward_coin), (E_ITEM_EASY.playerExp, row.reward_playerexp),
            (E_ITEM_EASY.heroExp, row.reward_heroexp), (E_ITEM_EASY.lvStone, row.reward_travel),
        ];
        return yields.Where(yield => yield.PerMinute * minutes > 0).Select(yield => new rewardItem(1, yield.Item, (long)yield.PerMinute * minutes, 0));
    }
}

[Part("story")]
public sealed class Story
{
    /// <summary>The stage to fight next.</summary>
    public int stage;

    public long idleSince;
    public int quickClaims;
}
