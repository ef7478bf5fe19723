namespace Toybox.Client;

/// <summary>Requests for wearing and upgrading gear.</summary>
public sealed partial class NetworkMgr
{
    /// <summary>
    /// The items that are read again after a remake: with a random new owner, and with one that the player has chosen. The table has
    /// no such items. The counts of the stones that the player really pays come with the server's notifications.
    /// </summary>
    private const int RandomRemakeItem = 703, ChosenRemakeItem = 704;

    public Task<bool> useEquip(HttpEquipInfo equipInfo, string uid) =>
        WearGear(uid, "hero.UseEquipment", new { heroUUID = uid, equipmentUUID = KeyOf(equipInfo) }, "穿装备");

    /// <summary>Puts on the gear that makes the hero strongest, from his own and all unused pieces.</summary>
    public Task<bool> okUseEquip(string uid) =>
        WearGear(uid, "hero.UseEquipmentPlus", new { heroUUID = uid, equipmentUUIDs = GearChoice.StrongestOutfit(getRoleInfo(uid)!) }, "穿装备");

    /// <summary>Takes off one piece. A piece that is worn always has an id of its own.</summary>
    public Task<bool> unwieldEquip(HttpEquipInfo equipInfo) =>
        WearGear(equipInfo.heroId, "hero.TakeoffEquipment", new { equipmentUUID = equipInfo.id }, "脱装备");

    /// <summary>Takes off all pieces of a hero.</summary>
    public Task<bool> okUnwieldEquip(string uid) => WearGear(uid, "hero.TakeoffAllEquipment", new { heroUUID = uid }, "脱装备");

    /// <summary>Gives a piece experience by using up other pieces and items.</summary>
    public Task<bool> addEquipExp(string targetUID, HttpEquipInfo[] equipInfo, HttpItemInfo[] itemInfo) => GrowGear("hero.EquipmentAddExp", new
    {
        id = targetUID, costEquipment = PiecesWithId(equipInfo), costEquipmentType = CountsOfStacks(equipInfo),
        costItem = itemInfo.ToDictionary(item => Text(item.id), item => item.count),
    }, "加经验", "equiplv");

    /// <summary>Raises the rank of a piece by using up copies of it (equipInfo), or, when that is null, the item that replaces them.</summary>
    public Task<bool> addEquipRank(string targetUID, HttpEquipInfo[]? equipInfo) => GrowGear("hero.EquipmentUpgradeAdvance",
        equipInfo == null
            ? new { id = targetUID }
            : new { id = targetUID, costEquipment = PiecesWithId(equipInfo), costEquipmentType = CountsOfStacks(equipInfo) },
        "装备升阶", "equipadvance");

    // A remake (重铸) proposes another hero who gets a bonus from the piece. The player then confirms or cancels it. Here, "uid" is the piece's id.

    public Task<bool> remakeEquip(string uid) =>
        RemakeGear(uid, "hero.RebuildEquipment", new { id = uid }, "重铸", "equipremake", RandomRemakeItem);
    public Task<bool> remakeTargetEquip(string uid, int targetRoleID) =>
        RemakeGear(uid, "hero.RebuildEquipmentPlus", new { id = uid, heroId = targetRoleID }, "自选重铸", "equipremakechoose", ChosenRemakeItem);
    public Task<bool> remakeEquipConfirm(string uid) =>
        RemakeGear(uid, "hero.ConfirmRebuildEquipment", new { id = uid }, "保存重铸", "equipremakeconfirm");
    public Task<bool> remakeEquipCancel(string uid) => RemakeGear(uid, "hero.CancelRebuildEquipment", new { id = uid }, "取消重铸");

    /// <param name="uid">The hero.</param>
    /// <param name="action">The name of the change, for the log.</param>
    private Task<bool> WearGear(string uid, string rpcID, object request, string action)
    {
        // Copied now, because the server's notifications change the record before the reply arrives.
        var before = Snapshot(uid);
        return Change(rpcID, request, action + "失败:", action + "成功", async _ =>
        {
            await GameTask.WhenAll(getRoleSingle(uid), getEquipList(isCache: false));
            calculatePropChange(before, Snapshot(uid), onlyBase: false);
            Send(E_HttpEvent.REFRESH_ROLE_SINGLE, uid);
        });
    }

    private Task<bool> GrowGear(string rpcID, object request, string action, string analytics) =>
        Change(rpcID, request, action + "失败:", action + "成功", async reply =>
    {
        // Taken from the reply, because a piece from a stack gets an id of its own only now.
        string uid = Read<HttpEquipInfo>(reply.data!.Value).id;
        await getEquipList(isCache: false);
        if (m_httpEquipInfoDic!.TryGetValue(uid, out var piece)) TrakMgr.inst.traceEvent(analytics, Text(piece.star));
        Send(E_HttpEvent.REFRESH_ALL_EQUIP);
        Send(E_HttpEvent.REFRESH_EQUIP_SINGLE, uid);
        Send(E_HttpEvent.REFRESH_ALL_ROLE);
    });

    /// <param name="costItem">0 for a confirmation, which costs nothing.</param>
    private Task<bool> RemakeGear(string uid, string rpcID, object request, string action, string? analytics = null, int costItem = 0) =>
        Change(rpcID, request, action + "失败:", action + "成功", async _ =>
        {
            await GameTask.WhenAll(getEquipList(isCache: false), costItem != 0 ? getItemsSingle(costItem) : Task.CompletedTask);
            // After a chosen remake, the screens are refreshed by the server's notification about the paid items alone.
            if (costItem == RandomRemakeItem) Send(E_HttpEvent.REFRESH_RES);
            Send(E_HttpEvent.REFRESH_EQUIP_SINGLE, uid);
            if (analytics == null || !m_httpEquipInfoDic!.TryGetValue(uid, out var piece)) return;
            // The proposed hero is in newExclusive until he is confirmed.
            int hero = costItem == 0 ? piece.exclusive : piece.newExclusive;
            TrakMgr.inst.traceEvent(analytics, Text(hero));
        });

    // Pieces that nobody has worn or improved have no id of their own. They are stored as stacks, by their row in the table.

    private static string[] PiecesWithId(HttpEquipInfo[] pieces) => [.. pieces.Where(piece => piece.id.Length > 0).Select(piece => piece.id)];

    private static Dictionary<string, int> CountsOfStacks(HttpEquipInfo[] pieces)
    {
        var stacks = pieces.Where(piece => piece.id.Length == 0).GroupBy(piece => piece.equipmentId);
        return stacks.ToDictionary(stack => Text(stack.Key), stack => stack.Sum(piece => piece.count));
    }
}
