namespace Toybox.Server;

/// <summary>How many heroes fit into a player's house.</summary>
public sealed class HeroLimits : Module
{
    public const int Most = 300, Step = 5;

    [Call("user.MaxHeroCount")]
    private HttpHeroLimit Limit(Player player) => Of(player);

    public static HttpHeroLimit Of(Player player)
    {
        int bought = player.Look<HeroRoom>().bought;
        return new() { playerMax = HeroRoom.First + bought * Step, systemMax = Most, extendCost = 50 + bought * 10 };
    }
}

[Part("heroRoom")]
public sealed class HeroRoom
{
    public const int First = 100;

    public int bought;
}
