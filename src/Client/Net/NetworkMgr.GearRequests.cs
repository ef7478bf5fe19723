namespace Toybox.Client;

/// <summary>Requests for wearing and upgrading gear.</summary>
public sealed partial class NetworkMgr
{
    public Task<bool> useEquip(HttpEquipInfo equipInfo, string uid) =>
        WearGear(uid, "hero.UseEquipment", new { heroUUID = uid, equipmentUUID = KeyOf(equipInfo) }, "穿装备");

    /// <summary>Puts on the gear that makes the hero strongest, from his own and all unused pieces.</summary>
    public Task<bool> okUseEquip(string uid) =>
        WearGear(uid, "hero.UseEquipmentPlus", new { heroUUID = uid, equipmentUUIDs = GearChoice.Best(getRoleInfo(uid)!) }, "穿装备");

    public Task<bool> unwieldEquip(HttpEquipInfo equipInfo) =>
        WearGear(equipInfo.heroId, "hero.TakeoffEquipment", new { equipmentUUID = equipInfo.id }, "脱装备");

    public Task<bool> okUnwieldEquip(string uid) => WearGear(uid, "hero.TakeoffAllEquipment", new { heroUUID = uid }, "脱装备");

    public Task<bool> addEquipExp(string targetUID, HttpEquipInfo[] equipInfo, HttpItemInfo[] itemInfo) => GrowGear("hero.EquipmentAddExp", new
    {
        id = targetUID, costEquipment = Single(equipInfo), costEquipmentType = Stacked(equipInfo),
        costItem = itemInfo.ToDictionary(item => Text(item.id), item => item.count),
    }, "加经验", "equiplv");

    /// <summary>Without copies, the rank is paid with the item that replaces them.</summary>
    public Task<bool> addEquipRank(string targetUID, HttpEquipInfo[]? equipInfo) => GrowGear("hero.EquipmentUpgradeAdvance",
        equipInfo == null
            ? new { id = targetUID }
            : new { id = targetUID, costEquipment = Single(equipInfo), costEquipmentType = Stacked(equipInfo) },
        "装备升阶", "equipadvance");

    public Task<bool> remakeEquip(string uid) => RemakeGear(uid, "hero.RebuildEquipment", new { id = uid }, "重铸", "equipremake", 703);
    public Task<bool> remakeTargetEquip(string uid, int targetRoleID) =>
        RemakeGear(uid, "hero.RebuildEquipmentPlus", new { id = uid, heroId = targetRoleID }, "自选重铸", "equipremakechoose", 704);
    public Task<bool> remakeEquipConfirm(string uid) =>
        RemakeGear(uid, "hero.ConfirmRebuildEquipment", new { id = uid }, "保存重铸", "equipremakeconfirm");
    public Task<bool> remakeEquipCancel(string uid) => RemakeGear(uid, "hero.CancelRebuildEquipment", new { id = uid }, "取消重铸");

    private Task<bool> WearGear(string uid, string rpcID, object request, string what)
    {
        var before = Snapshot(uid);
        return Change(rpcID, request, what + "失败:", what + "成功", async _ =>
        {
            await GameTask.WhenAll(getRoleSingle(uid), getEquipList(false));
            calculatePropChange(before, Snapshot(uid), false);
            Send(E_HttpEvent.REFRESH_ROLE_SINGLE, uid);
        });
    }

    private Task<bool> GrowGear(string rpcID, object request, string what, string analytics) =>
        Change(rpcID, request, what + "失败:", what + "成功", async reply =>
    {
        string uid = Read<HttpEquipInfo>(reply.data!.Value).id;
        await getEquipList(false);
        if (m_httpEquipInfoDic!.TryGetValue(uid, out var piece)) TrakMgr.inst.traceEvent(analytics, Text(piece.star));
        Send(E_HttpEvent.REFRESH_ALL_EQUIP);
        Send(E_HttpEvent.REFRESH_EQUIP_SINGLE, uid);
        Send(E_HttpEvent.REFRESH_ALL_ROLE);
    });

    private Task<bool> RemakeGear(string uid, string rpcID, object request, string what, string? analytics = null, int item = 0) =>
        Change(rpcID, request, what + "失败:", what + "成功", async _ =>
        {
            await GameTask.WhenAll(getEquipList(false), item != 0 ? getItemsSingle(item) : Task.CompletedTask);
            if (item == 703) Send(E_HttpEvent.REFRESH_RES);
            Send(E_HttpEvent.REFRESH_EQUIP_SINGLE, uid);
            if (analytics == null || !m_httpEquipInfoDic!.TryGetValue(uid, out var piece)) return;
            TrakMgr.inst.traceEvent(analytics, Text(item == 0 ? piece.exclusive : piece.newExclusive));
        });

    private static string[] Single(HttpEquipInfo[] pieces) => [.. pieces.Where(piece => piece.id.Length > 0).Select(piece => piece.id)];

    private static Dictionary<string, int> Stacked(HttpEquipInfo[] pieces) =>
        pieces.Where(piece => piece.id.Length == 0).GroupBy(piece => piece.equipmentId)
            .ToDictionary(group => Text(group.Key), group => group.Sum(piece => piece.count));
}
