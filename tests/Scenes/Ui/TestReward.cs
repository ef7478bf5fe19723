using Toybox.Config;
using static Toybox.Config.rewardItem.RewardType;

namespace Toybox.Tests;

/// <summary>Rewards of each kind, for scenes and tests.</summary>
public static class TestReward
{
    public static rewardItem Item(int id, long count = 1) => new((int)道具1, id, count, _value: 0);

    /// <param name="stars">With 0, the table says how many stars the hero has.</param>
    public static rewardItem Hero(int id, int stars = 0) => new((int)英雄2, id, _count: 1, stars);

    public static rewardItem Equipment(int id, long count = 1) => new((int)装备3, id, count, _value: 0);

    /// <summary>A reward box.</summary>
    public static rewardItem Box(int id) => new((int)礼包4, id, _count: 1, _value: 0);

    /// <summary>An item in a reply of the server.</summary>
    public static HttpResultItem WonItem(int id, long count = 1) => new() { itemType = (int)道具1, itemTypeId = id, count = count };

    /// <summary>A hero in a reply of the server.</summary>
    public static HttpResultItem WonHero(int id, int stars = 0) => new() { itemType = (int)英雄2, itemTypeId = id, count = 1, itemValue = stars };
}
