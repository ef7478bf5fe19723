namespace Toybox.Server;

/// <summary>What developers may grant themselves, and the gift codes that everybody may redeem.</summary>
public sealed class DeveloperTools : Module
{
    private const long MaxItemsAtOnce = 1_000_000_000_000;

    /// <summary>The type of the reward boxes that players get with a gift code.</summary>
    private const int GiftCodeType = 1;

    /// <summary>Gives items, or takes them when the count is negative.</summary>
    [Call("wallet.updateplayeritem", Developer = true)]
    private void ChangeItems(Player player, Dictionary<int, long> items)
    {
        foreach (var (id, count) in items)
        {
            Refusal.If(Tables.itemCfg[id].id == 0, "没有这个道具");
            Refusal.If(count is < -MaxItemsAtOnce or > MaxItemsAtOnce, "数量不正确");
            if (count >= 0) player.Give(Player.ItemReward(id, count));
            else player.Pay(id, Math.Min(-count, player.Items.Held(id)));
        }
    }

    [Call("hero.createhero", Developer = true)]
    private void AddHero(Player player, HeroRequest request)
    {
        Refusal.If(Tables.roleCfg[request.heroId].id == 0, "没有这个英雄");
        player.AddHero(request.heroId);
    }

    [Call("hero.createequipment", Developer = true)]
    private void AddGear(Player player, GearRequest request)
    {
        Refusal.If(Tables.equipCfg[request.equipmentId].id == 0, "没有这件装备");
        Refusal.If(request.count is < 1 or > 10_000, "数量不正确");
        player.AddGear(request.equipmentId, request.count);
    }

    /// <summary>
    /// Opens a reward box by its id. A developer can open any box. For other players the id is a gift code: only boxes of one type are
    /// valid, and each only once.
    /// </summary>
    [Call("rewardPool.Draw")]
    private void OpenBox(Player player, BoxRequest request)
    {
        var row = Tables.rewardBoxCfg[request.id];
        if (!player.MayDevelop)
        {
            Refusal.If(row.type != GiftCodeType, "礼包码不存在");
            Refusal.If(!player.Part<GiftCodes>().used.Add(request.id), "礼包码已经使用过");
        }
        Refusal.If(row.id == 0, "没有这个礼包");
        player.SendEvent(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_REWARD, player.Open(row.id));
    }

    private sealed record HeroRequest(int heroId);
    private sealed record GearRequest(int equipmentId, int count);
    private sealed record BoxRequest(int id);
}

[Part("giftCodes")]
public sealed class GiftCodes
{
    /// <summary>The codes that the player has already used.</summary>
    public HashSet<int> used = [];
}
