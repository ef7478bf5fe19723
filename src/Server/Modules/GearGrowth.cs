namespace Toybox.Server;

/// <summary>Stars, ranks and exclusive heroes of gear.</summary>
public sealed class GearGrowth : Module
{
    [Call("hero.EquipmentAddExp", Feature = E_SYSTEM_TYPE.EquipUpStar)]
    private HttpEquipInfo Feed(Player player, FeedRequest request)
    {
        var piece = player.AsSinglePiece(player.Piece(request.id));
        var level = LevelRowOf(piece);
        int starCap = level.StarCap(piece);
        Refusal.If(piece.star >= starCap, "已达到当前阶的最高星级");
        long gained = 0;
        foreach (var material in TakeMaterial(player, piece, request.costEquipment, request.costEquipmentType))
            gained += GearRules.FeedExp(Tables, material.Piece, material.Count);
        foreach (var (item, count) in request.costItem ?? [])
        {
            var row = Tables.itemCfg.getItem(item);
            Refusal.If(row.id is < E_ITEM_EASY.equipExp1 or > E_ITEM_EASY.equipExp3 || count < 1, "材料不正确");
            player.Pay(row.id, count);
            // "value1" is the experience of one stone.
            gained += row.value1 * count;
        }
        Refusal.If(gained == 0, "请先放入材料");

        player.Pay(E_ITEM_EASY.gold, level.FeedGold(gained));
        // Experience beyond the highest star is lost.
        long experience = piece.exp + Math.Min(gained, GearRules.MissingExp(Tables, piece));
        while (piece.star < starCap)
        {
            int needed = level.ExpToNextStar(piece);
            if (experience < needed) break;
            experience -= needed;
            piece.star++;
        }
        piece.exp = (int)experience;
        player.CountForTasks(E_TASK_TARGET.FeedGear);
        return piece;
    }

    [Call("hero.EquipmentUpgradeAdvance", Feature = E_SYSTEM_TYPE.EquipUpRank)]
    private HttpEquipInfo RankUp(Player player, RankUpRequest request)
    {
        var piece = player.AsSinglePiece(player.Piece(request.id));
        var level = LevelRowOf(piece);
        Refusal.If(!level.HasNextRank(piece), "已经是最高阶");
        player.Pay(E_ITEM_EASY.gold, level.RankGold(piece));
        // The player pays with a special item, or with copies of the piece.
        bool paysWithItem = request.costEquipment == null && request.costEquipmentType == null;
        if (paysWithItem) player.Pay(piece.RankItem(), 1);
        else
        {
            var copies = TakeMaterial(player, piece, request.costEquipment, request.costEquipmentType);
            Refusal.If(copies.Exists(copy => !copy.Piece.IsCopyOf(piece)), "需要相同的装备");
            Refusal.If(copies.Sum(copy => copy.Count) != level.RankCopies(piece), "材料数量不正确");
            // Pieces from stacks were never fed, so their count doesn't matter here.
            GiveBackExperience(player, level, copies.Sum(copy => GearRules.EatenExp(Tables, copy.Piece)));
        }
        piece.advance++;
        player.CountForTasks(E_TASK_TARGET.RankUpGear);
        return piece;
    }

    /// <summary>
    /// Draws another hero for an exclusive piece, which is stronger on one hero. The old hero stays until the player accepts the new one.
    /// </summary>
    [Call("hero.RebuildEquipment", Feature = E_SYSTEM_TYPE.EquipRemake)]
    private void Remake(Player player, PieceRequest request)
    {
        var piece = player.AsSinglePiece(player.Piece(request.id));
        int price = LevelRowOf(piece).RemakeStones(piece);
        Refusal.If(price < 1, "这件装备不能重铸");
        player.Pay(E_ITEM_EASY.equipRemakeRnd, price);
        piece.newExclusive = player.DrawExclusiveHero(except: piece.exclusive);
        player.CountForTasks(E_TASK_TARGET.RemakeGear);
    }

    /// <summary>The same for a hero whom the player chooses. It costs another item.</summary>
    [Call("hero.RebuildEquipmentPlus", Feature = E_SYSTEM_TYPE.EquipRemake)]
    private void RemakeForHero(Player player, PieceAndHeroRequest request)
    {
        var piece = player.AsSinglePiece(player.Piece(request.id));
        Refusal.If(LevelRowOf(piece).RemakeStones(piece) < 1, "这件装备不能重铸");
        Refusal.If(!GearRules.ExclusiveHeroes(Tables).Any(hero => hero.id == request.heroId), "不能选择这个英雄");
        Refusal.If(request.heroId == piece.exclusive, "已经是这个英雄的专属装备");
        player.Pay(E_ITEM_EASY.equipRemakeChoose, 1);
        piece.newExclusive = request.heroId;
        player.CountForTasks(E_TASK_TARGET.RemakeGear);
    }

    [Call("hero.ConfirmRebuildEquipment")]
    private void AcceptRemake(Player player, PieceRequest request)
    {
        var piece = player.Piece(request.id);
        Refusal.If(piece.newExclusive == 0, "没有可以保存的重铸结果");
        (piece.exclusive, piece.newExclusive) = (piece.newExclusive, 0);
    }

    [Call("hero.CancelRebuildEquipment")]
    private void CancelRemake(Player player, PieceRequest request) => player.Piece(request.id).newExclusive = 0;

    /// <summary>Ranking up uses up whole copies. Experience that was fed to them is returned as stones, with the gold that it had cost.</summary>
    private void GiveBackExperience(Player player, EquipLvCfg level, long experience)
    {
        if (experience == 0) return;
        int experienceOfStone = Tables.itemCfg[E_ITEM_EASY.equipExp1].value1;
        long stones = (experience + experienceOfStone - 1) / experienceOfStone;
        var lines = player.Give(
            Player.ItemReward(E_ITEM_EASY.equipExp1, stones),
            Player.ItemReward(E_ITEM_EASY.gold, level.FeedGold(experience)));
        player.SendEvent(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_REWARD, lines);
    }

    private EquipLvCfg LevelRowOf(HttpEquipInfo piece) => GearRules.LevelOf(Tables, piece);

    /// <summary>Takes the pieces that the player uses as material, and returns them. If the call is refused later, he keeps them.</summary>
    /// <param name="uids">Single pieces.</param>
    /// <param name="stacks">How many to take from each stack, by its key.</param>
    private static List<(HttpEquipInfo Piece, int Count)> TakeMaterial(Player player, HttpEquipInfo target, string[]? uids,
        Dictionary<string, int>? stacks)
    {
        List<(HttpEquipInfo, int)> taken = [];
        foreach (string uid in uids ?? [])
        {
            var piece = player.Piece(uid);
            bool isStack = piece.id.Length == 0, isWorn = piece.heroId.Length > 0;
            Refusal.If(isStack || isWorn || piece.id == target.id, "这件装备不能作为材料");
            player.Gear.Remove(uid);
            taken.Add((piece, 1));
        }
        foreach (var (key, count) in stacks ?? [])
        {
            var stack = player.Piece(key);
            bool isStack = stack.id.Length == 0;
            Refusal.If(!isStack, "这件装备不能作为材料");
            player.TakeFromStack(stack.equipmentId, count);
            taken.Add((new() { equipmentId = stack.equipmentId }, count));
        }
        return taken;
    }

    // The members "costEquipment" are uids of single pieces, "costEquipmentType" counts from stacks, and "costItem" counts by item id.
    private sealed record PieceRequest(string id);
    private sealed record PieceAndHeroRequest(string id, int heroId);
    private sealed record FeedRequest(string id, string[]? costEquipment = null, Dictionary<string, int>? costEquipmentType = null,
        Dictionary<string, long>? costItem = null);
    private sealed record RankUpRequest(string id, string[]? costEquipment = null, Dictionary<string, int>? costEquipmentType = null);
}
