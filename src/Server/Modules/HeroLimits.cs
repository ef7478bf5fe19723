namespace Toybox.Server;

/// <summary>The maximum number of heroes that a player can own.</summary>
public sealed class HeroLimits : Module
{
    /// <summary>The first limit, how much each extension adds, and the highest limit.</summary>
    public const int FirstLimit = 100, Extension = 5, HighestLimit = 300;

    private const int FirstExtensionGems = 50, MoreGemsEachTime = 10;

    [Call("user.MaxHeroCount")]
    private HttpHeroLimit Limit(Player player) => LimitOf(player);

    [Call("user.IncrMaxHeroCount")]
    private HttpHeroLimit Extend(Player player)
    {
        var limit = LimitOf(player);
        Refusal.If(limit.playerMax >= HighestLimit, "英雄上限已经最高");
        player.Pay(E_ITEM_EASY.gem, limit.extendCost);
        player.Part<HeroLimitState>().bought++;
        return LimitOf(player);
    }

    /// <summary>Refuses the call when there is no room for this many more heroes. Rewards ignore the limit.</summary>
    public static void RequireRoom(Player player, int heroes) =>
        Refusal.If(player.Heroes.Count + heroes > LimitOf(player).playerMax, "英雄数量已达上限");

    public static HttpHeroLimit LimitOf(Player player)
    {
        int bought = player.ReadOnly<HeroLimitState>().bought;
        return new()
        {
            playerMax = FirstLimit + bought * Extension, systemMax = HighestLimit,
            extendCost = FirstExtensionGems + bought * MoreGemsEachTime,
        };
    }
}

[Part("heroRoom")]
public sealed class HeroLimitState
{
    /// <summary>How many extensions the player has bought.</summary>
    public int bought;
}
