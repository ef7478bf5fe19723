namespace Toybox.Server;

/// <summary>Stars, ranks and exclusive heroes of gear.</summary>
public sealed class GearGrowth : Module
{
    [Call("hero.EquipmentAddExp", Feature = E_SYSTEM_TYPE.EquipUpStar)]
    private HttpEquipInfo Feed(Player player, FeedRequest request)
    {
        var piece = player.AsSinglePiece(player.Piece(request.id));
        var level = Level(piece);
        int cap = level.StarCap(piece);
        Refusal.If(piece.star >= cap, "已达到当前阶的最高星级");
        long gained = 0;
        foreach (var eaten in TakeMaterial(player, piece, request.costEquipment, request.costEquipmentType))
            gained += GearRules.FeedExp(Tables, eaten.Piece, eaten.Count);
        foreach (var (item, count) in request.costItem ?? [])
        {
            var row = Tables.itemCfg.getItem(item);
            Refusal.If(row.id is < E_ITEM_EASY.equipExp1 or > E_ITEM_EASY.equipExp3 || count < 1, "材料不正确");
            player.Pay(row.id, count);
            gained += row.value1 * count;
        }
        Refusal.If(gained == 0, "请先放入材料");

        player.Pay(E_ITEM_EASY.gold, level.FeedGold(gained));
        // Experience beyond the highest star is lost.
        long experience = piece.exp + Math.Min(gained, GearRules.MissingExp(Tables, piece));
        while (piece.star < cap && level.ExpToNextStar(piece) is var need && experience >= need)
        {
            experience -= need;
            piece.star++;
        }
        piece.exp = (int)experience;
        player.CountForTasks(E_TASK_TARGET.FeedGear);
        return piece;
    }

    [Call("hero.EquipmentUpgradeAdvance", Feature = E_SYSTEM_TYPE.EquipUpRank)]
    private HttpEquipInfo RankUp(Player player, Copies request)
    {
        var piece = player.AsSinglePiece(player.Piece(request.id));
        var level = Level(piece);
        Refusal.If(!level.HasNextRank(piece), "已经是最高阶");
        player.Pay(E_ITEM_EASY.gold, level.RankGold(piece));
        if (request.costEquipment == null && request.costEquipmentType == null) player.Pay(piece.RankItem(), 1);
        else
        {
            var eaten = TakeMaterial(player, piece, request.costEquipment, request.costEquipmentType);
            Refusal.If(eaten.Exists(copy => !copy.Piece.IsCopyOf(piece)), "需要相同的装备");
            Refusal.If(eaten.Sum(copy => copy.Count) != level.RankCopies(piece), "材料数量不正确");
            GiveBack(player, level, eaten.Sum(copy => GearRules.EatenExp(Tables, copy.Piece)));
        }
        piece.advance++;
        player.CountForTasks(E_TASK_TARGET.RankUpGear);
        return piece;
    }

    [Call("hero.RebuildEquipment", Feature = E_SYSTEM_TYPE.EquipRemake)]
    private void Remake(Player player, One request)
    {
        var piece = player.AsSinglePiece(player.Piece(request.id));
        int price = Level(piece).RemakeStones(piece);
        Refusal.If(price < 1, "这件装备不能重铸");
        player.Pay(E_ITEM_EASY.equipRemakeRnd, price);
        piece.newExclusive = player.DrawExclusiveHero(except: piece.exclusive);
        player.CountForTasks(E_TASK_TARGET.RemakeGear);
    }

    [Call("hero.RebuildEquipmentPlus", Feature = E_SYSTEM_TYPE.EquipRemake)]
    private void RemakeFor(Player player, Chosen request)
    {
        var piece = player.AsSinglePiece(player.Piece(request.id));
        Refusal.If(Level(piece).RemakeStones(piece) < 1, "这件装备不能重铸");
        Refusal.If(!GearRules.ExclusiveHeroes(Tables).Any(hero => hero.id == request.heroId), "不能选择这个英雄");
        Refusal.If(request.heroId == piece.exclusive, "已经是这个英雄的专属装备");
        player.Pay(E_ITEM_EASY.equipRemakeChoose, 1);
        piece.newExclusive = request.heroId;
        player.CountForTasks(E_TASK_TARGET.RemakeGear);
    }

    [Call("hero.ConfirmRebuildEquipment")]
    private void Confirm(Player player, One request)
    {
        var piece = player.Piece(request.id);
        Refusal.If(piece.newExclusive == 0, "没有可以保存的重铸结果");
        (piece.exclusive, piece.newExclusive) = (piece.newExclusive, 0);
    }

    [Call("hero.CancelRebuildEquipment")]
    private void Cancel(Player player, One request) => player.Piece(request.id).newExclusive = 0;

    /// <summary>Merging for a rank uses up whole copies. Experience that was fed to them is returned as stones, with the gold it had cost.</summary>
    private void GiveBack(Player player, EquipLvCfg level, long experience)
    {
        if (experience == 0) return;
        int each = Tables.itemCfg[E_ITEM_EASY.equipExp1].value1;
        player.SendEvent(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_REWARD, player.Give(
            new rewardItem(1, E_ITEM_EASY.equipExp1, (experience + each - 1) / each, 0),
            new rewardItem(1, E_ITEM_EASY.gold, level.FeedGold(experience), 0)));
    }

    private EquipLvCfg Level(HttpEquipInfo piece) => GearRules.LevelOf(Tables, piece);

    /// <summary>Removes the pieces that are used as material: single pieces by uid, others by their number in a stack.</summary>
    private static List<(HttpEquipInfo Piece, int Count)> TakeMaterial(Player player, HttpEquipInfo target, string[]? single,
        Dictionary<string, int>? stacked)
    {
        List<(HttpEquipInfo, int)> eaten = [];
        foreach (string uid in single ?? [])
        {
            var piece = player.Piece(uid);
            Refusal.If(piece.id.Length == 0 || piece.id == target.id || piece.heroId.Length > 0, "这件装备不能作为材料");
            player.Gear.Remove(uid);
            eaten.Add((piece, 1));
        }
        foreach (var (key, count) in stacked ?? [])
        {
            var piece = player.Piece(key);
            Refusal.If(piece.id.Length > 0, "这件装备不能作为材料");
            player.TakeFromStack(piece.equipmentId, count);
            eaten.Add((new() { equipmentId = piece.equipmentId }, count));
        }
        return eaten;
    }

    private sealed record One(string id);
    private sealed record Chosen(string id, int heroId);
    private sealed record FeedRequest(string id, string[]? costEquipment = null, Dictionary<string, int>? costEquipmentType = null,
        Dictionary<string, long>? costItem = null);
    private sealed record Copies(string id, string[]? costEquipment = null, Dictionary<string, int>? costEquipmentType = null);
}
