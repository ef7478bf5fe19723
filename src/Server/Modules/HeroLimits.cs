namespace Toybox.Server;

/// <summary>The maximum number of heroes that a player can own.</summary>
public sealed class HeroLimits : Module
{
    public const int Most = 300, Step = 5;

    [Call("user.MaxHeroCount")]
    private HttpHeroLimit Limit(Player player) => Of(player);

    [Call("user.IncrMaxHeroCount")]
    private HttpHeroLimit More(Player player)
    {
        var limit = Of(player);
        Refusal.If(limit.playerMax >= Most, "英雄上限已经最高");
        player.Pay(E_ITEM_EASY.gem, limit.extendCost);
        player.Part<HeroLimitState>().bought++;
        return Of(player);
    }

    /// <summary>Refuses the call when there is no room for this many more heroes. Rewards ignore the limit.</summary>
    public static void RequireRoom(Player player, int heroes) =>
        Refusal.If(player.Heroes.Count + heroes > Of(player).playerMax, "英雄数量已达上限");

    public static HttpHeroLimit Of(Player player)
    {
        int bought = player.ReadOnly<HeroLimitState>().bought;
        return new() { playerMax = HeroLimitState.First + bought * Step, systemMax = Most, extendCost = 50 + bought * 10 };
    }
}

[Part("heroRoom")]
public sealed class HeroLimitState
{
    public const int First = 100;

    public int bought;
}
