namespace Toybox.Server;

/// <summary>Puts gear and runes on heroes and takes them off.</summary>
public sealed class GearWearing : Module
{
    private const int Slots = 4;

    [Call("hero.UseEquipment")]
    private void Wear(Player player, Piece request) => player.Wear(player.Hero(request.heroUUID), player.Piece(request.equipmentUUID));

    /// <summary>Changes all four slots at once. A slot stays as it is when the request names the piece it already holds, or nothing.</summary>
    [Call("hero.UseEquipmentPlus")]
    private void WearAll(Player player, Pieces request)
    {
        var hero = player.Hero(request.heroUUID);
        Refusal.If(request.equipmentUUIDs.Length != Slots, "装备不正确");
        for (int slot = 1; slot <= Slots; slot++)
        {
            string key = request.equipmentUUIDs[slot - 1] ?? "";
            if (key.Length == 0 || key == hero.equipment[slot - 1]) continue;
            var piece = player.Piece(key);
            Refusal.If(piece.position != slot, "装备的部位不正确");
            Refusal.If(piece.heroId.Length > 0, "装备已被其他英雄穿戴");
            player.Wear(hero, piece);
        }
    }

    [Call("hero.TakeoffEquipment")]
    private void TakeOff(Player player, Worn request)
    {
        var piece = player.Piece(request.equipmentUUID);
        Refusal.If(piece.heroId.Length == 0, "这件装备没有被穿戴");
        player.TakeOff(piece);
    }

    [Call("hero.TakeoffAllEquipment")]
    private void TakeOffAll(Player player, Wearer request)
    {
        var hero = player.Hero(request.heroUUID);
        foreach (string key in hero.equipment.ToArray())
            if (player.Gear.Find(key) is { } piece) player.TakeOff(piece);
        foreach (string uid in hero.runes.ToArray())
            if (player.Runes.Find(uid) is { } rune) player.TakeOff(rune);
    }

    [Call("rune.UseRune")]
    private void UseRune(Player player, Inlay request)
    {
        var hero = player.Hero(request.heroId);
        var rune = player.Rune(request.runeId);
        Refusal.If(request.position is not (1 or 2), "没有这个法宝槽");
        int needed = Tables.RuneSlotNeed(request.position, player.GrowthOf(hero).Level, hero.star);
        Refusal.If(needed > 0, request.position == 1 ? $"英雄等级达到{needed}级后开启" : $"英雄达到{needed}星后开启");
        if (player.Runes.Find(hero.runes[request.position - 1]) is { } before) player.TakeOff(before);
        if (rune.heroId.Length > 0) player.TakeOff(rune);
        (rune.heroId, rune.position) = (hero.id, request.position);
        hero.runes[request.position - 1] = rune.id;
    }

    [Call("rune.TakeoffRune")]
    private void TakeOffRune(Player player, RuneId request)
    {
        var rune = player.Rune(request.runeId);
        Refusal.If(rune.heroId.Length == 0, "这件法宝没有被装备");
        player.TakeOff(rune);
    }

    private sealed record Piece(string heroUUID, string equipmentUUID);
    private sealed record Pieces(string heroUUID, string[] equipmentUUIDs);
    private sealed record Worn(string equipmentUUID);
    private sealed record Wearer(string heroUUID);
    private sealed record Inlay(string heroId, string runeId, int position);
    private sealed record RuneId(string runeId);
}

public sealed partial class Player
{
    /// <summary>Puts a piece on a hero, and takes off the piece that was in that slot.</summary>
    internal void Wear(HttpRoleInfo hero, HttpEquipInfo piece)
    {
        if (piece.heroId == hero.id) return;
        if (Gear.Find(hero.equipment[piece.position - 1]) is { } before) TakeOff(before);
        if (piece.heroId.Length > 0) Heroes.Get(piece.heroId, "没有这个英雄").equipment[piece.position - 1] = "";
        piece = AsSinglePiece(piece);
        piece.heroId = hero.id;
        hero.equipment[piece.position - 1] = piece.id;
    }

    /// <summary>One piece with a uid: itself, or taken from its stack.</summary>
    internal HttpEquipInfo AsSinglePiece(HttpEquipInfo piece)
    {
        if (piece.id.Length > 0) return piece;
        TakeFromStack(piece.equipmentId, 1);
        var single = new HttpEquipInfo { id = NewUid(), equipmentId = piece.equipmentId, position = piece.position, count = 1 };
        Gear.Add(single.id, single);
        return single;
    }

    internal void TakeFromStack(int equipmentId, long count)
    {
        string key = equipmentId.ToString(System.Globalization.CultureInfo.InvariantCulture);
        var stack = Gear.Get(key, "没有这件装备");
        Refusal.If(count < 1 || stack.count < count, "装备数量不足");
        stack.count -= (int)count;
        if (stack.count == 0) Gear.Remove(key);
    }

    internal void TakeOff(HttpRuneInfo rune)
    {
        if (Heroes.Find(rune.heroId) is { } wearer) wearer.runes[rune.position - 1] = "";
        (rune.heroId, rune.position) = ("", 0);
    }
}
