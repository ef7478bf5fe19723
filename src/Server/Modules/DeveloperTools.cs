namespace Toybox.Server;

/// <summary>What developers may grant themselves, and the gift codes that everybody may redeem.</summary>
public sealed class DeveloperTools : Module
{
    private const long Most = 1_000_000_000_000;
    private const int GiftCode = 1;

    [Call("wallet.updateplayeritem", Developer = true)]
    private void AddItems(Player player, Dictionary<int, long> items)
    {
        foreach (var (id, count) in items)
        {
            Refusal.If(Tables.itemCfg[id].id == 0, "没有这个道具");
            Refusal.If(count is < -Most or > Most, "数量不正确");
            if (count >= 0) player.Give(new rewardItem(1, id, count, 0));
            else player.Pay(id, Math.Min(-count, player.Items.Held(id)));
        }
    }

    [Call("hero.createhero", Developer = true)]
    private void AddHero(Player player, Hero request)
    {
        Refusal.If(Tables.roleCfg[request.heroId].id == 0, "没有这个英雄");
        player.AddHero(request.heroId);
    }

    [Call("hero.createequipment", Developer = true)]
    private void AddGear(Player player, Equipment request)
    {
        Refusal.If(Tables.equipCfg[request.equipmentId].id == 0, "没有这件装备");
        Refusal.If(request.count is < 1 or > 10_000, "数量不正确");
        player.AddGear(request.equipmentId, request.count);
    }

    /// <summary>A developer can draw from any pool. For other players the number is a gift code: only a few are valid, and each only once.</summary>
    [Call("rewardPool.Draw")]
    private void Draw(Player player, Pool request)
    {
        var row = Tables.rewardBoxCfg[request.id];
        if (!player.MayDevelop)
        {
            Refusal.If(row.type != GiftCode, "礼包码不存在");
            Refusal.If(!player.Part<GiftCodes>().used.Add(request.id), "礼包码已经使用过");
        }
        Refusal.If(row.id == 0, "没有这个礼包");
        player.SendEvent(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_REWARD, player.Open(row.id));
    }

    private sealed record Hero(int heroId);
    private sealed record Equipment(int equipmentId, int count);
    private sealed record Pool(int id);
}

[Part("giftCodes")]
public sealed class GiftCodes
{
    public HashSet<int> used = [];
}
