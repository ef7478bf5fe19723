namespace Toybox.Config;

/// <summary>Table "IntegralReward": what the places of the arena win, the first three rows being places 1, 2 and 3.</summary>
public sealed class IntegralRewardInfo
{
    public int Id;
    /// <summary>Best and worst place of the band.</summary>
    public int[] Rank = [];
    public HttpResultItem[] dailyRewards = [], seasonRewards = [];

    [Cell("int", Required = true)] public string id { set => Id = PubUtils.ToInt(value); }
    [Cell("int|int", Required = true)] public string rank { set => Rank = [.. value.Split('|').Select(PubUtils.ToInt)]; }
    [Cell("reward|…", Required = true)] public string reward1 { set => dailyRewards = Lines(value); }
    [Cell("reward|…", Required = true)] public string reward2 { set => seasonRewards = Lines(value); }

    private static HttpResultItem[] Lines(string cell) =>
        [.. rewardItem.Plain(cell).Select(entry => new HttpResultItem { itemType = entry.type, itemTypeId = entry.id, count = entry.count })];
}
