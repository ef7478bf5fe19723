namespace Toybox.Server;

/// <summary>Puts gear and runes on heroes and takes them off.</summary>
public sealed class GearWearing : Module
{
    private const int Slots = 4;

    [Call("hero.UseEquipment")]
    private void Wear(Player player, WearRequest request) => player.Wear(player.Hero(request.heroUUID), player.Piece(request.equipmentUUID));

    /// <summary>
    /// Changes all four slots at once, or none if one piece is refused. A slot stays as it is when the request names the piece it already
    /// holds, or nothing.
    /// </summary>
    [Call("hero.UseEquipmentPlus")]
    private void WearAll(Player player, WearAllRequest request)
    {
        var hero = player.Hero(request.heroUUID);
        Refusal.If(request.equipmentUUIDs.Length != Slots, "装备不正确");
        for (int slot = 1; slot <= Slots; slot++)
        {
            string key = request.equipmentUUIDs[slot - 1] ?? "";
            if (key.Length == 0 || key == hero.equipment[slot - 1]) continue;
            var piece = player.Piece(key);
            Refusal.If(piece.position != slot, "装备的部位不正确");
            // The client uses this call to choose the best free gear, which must not undress other heroes.
            Refusal.If(piece.heroId.Length > 0, "装备已被其他英雄穿戴");
            player.Wear(hero, piece);
        }
    }

    [Call("hero.TakeoffEquipment")]
    private void TakeOff(Player player, PieceRequest request)
    {
        var piece = player.Piece(request.equipmentUUID);
        Refusal.If(piece.heroId.Length == 0, "这件装备没有被穿戴");
        player.TakeOff(piece);
    }

    [Call("hero.TakeoffAllEquipment")]
    private void TakeOffAll(Player player, HeroRequest request)
    {
        var hero = player.Hero(request.heroUUID);
        // Copies of the lists, because TakeOff changes them.
        foreach (string key in hero.equipment.ToArray())
            if (player.Gear.Find(key) is { } piece) player.TakeOff(piece);
        foreach (string uid in hero.runes.ToArray())
            if (player.Runes.Find(uid) is { } rune) player.TakeOff(rune);
    }

    [Call("rune.UseRune")]
    private void WearRune(Player player, WearRuneRequest request)
    {
        var hero = player.Hero(request.heroId);
        var rune = player.Rune(request.runeId);
        Refusal.If(request.position is not (1 or 2), "没有这个法宝槽");
        // The first slot needs a level of the hero, the second one a star. 0 when the slot is open.
        int needed = Tables.RuneSlotNeed(request.position, player.GrowthOf(hero).Level, hero.star);
        Refusal.If(needed > 0, request.position == 1 ? $"英雄等级达到{needed}级后开启" : $"英雄达到{needed}星后开启");
        if (player.Runes.Find(hero.runes[request.position - 1]) is { } oldRune) player.TakeOff(oldRune);
        if (rune.heroId.Length > 0) player.TakeOff(rune);
        (rune.heroId, rune.position) = (hero.id, request.position);
        hero.runes[request.position - 1] = rune.id;
    }

    [Call("rune.TakeoffRune")]
    private void TakeOffRune(Player player, RuneRequest request)
    {
        var rune = player.Rune(request.runeId);
        Refusal.If(rune.heroId.Length == 0, "这件法宝没有被装备");
        player.TakeOff(rune);
    }

    private sealed record WearRequest(string heroUUID, string equipmentUUID);
    private sealed record WearAllRequest(string heroUUID, string[] equipmentUUIDs);
    private sealed record PieceRequest(string equipmentUUID);
    private sealed record HeroRequest(string heroUUID);

    /// <param name="position">The slot, 1 or 2.</param>
    private sealed record WearRuneRequest(string heroId, string runeId, int position);

    private sealed record RuneRequest(string runeId);
}

// Wearing gear. A piece has a uid of its own only while it is worn, or when it differs from others. All other pieces are kept in stacks.
public sealed partial class Player
{
    /// <summary>Puts a piece on a hero, and takes off the piece that was in that slot.</summary>
    internal void Wear(HttpRoleInfo hero, HttpEquipInfo piece)
    {
        if (piece.heroId == hero.id) return;
        if (Gear.Find(hero.equipment[piece.position - 1]) is { } oldPiece) TakeOff(oldPiece);
        bool isWornByOther = piece.heroId.Length > 0;
        // Not with TakeOff, which could put this piece back into its stack.
        if (isWornByOther) Hero(piece.heroId).equipment[piece.position - 1] = "";
        piece = AsSinglePiece(piece);
        piece.heroId = hero.id;
        hero.equipment[piece.position - 1] = piece.id;
    }

    /// <summary>Takes a piece with a uid of its own from a stack. Returns the piece itself if it already has one.</summary>
    internal HttpEquipInfo AsSinglePiece(HttpEquipInfo piece)
    {
        if (piece.id.Length > 0) return piece;
        TakeFromStack(piece.equipmentId, count: 1);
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
