using System.Globalization;

namespace Toybox.Client;

/// <summary>The player's gear and runes. With isCache, the methods return what was loaded before, without a request.</summary>
public sealed partial class NetworkMgr
{
    public async Task<List<HttpEquipInfo>?> getEquipList(bool isCache)
    {
        if (!isCache) StoreEquips(await Fetch<List<HttpEquipInfo>>("hero.PlayerEquipment"));
        return m_httpEquipInfo;
    }

    public async Task<List<HttpRuneInfo>?> getRuneList(bool isCache)
    {
        if (isCache) return m_httpRuneInfo;
        var runes = await Fetch<List<HttpRuneInfo>>("rune.PlayerRune");
        Log.Info("获取符文列表" + runes.Count);
        m_httpRuneInfo = runes;
        m_httpRuneInfoDic = runes.ToDictionary(rune => rune.id);
        Send(E_HttpEvent.REFRESH_ALL_RUNE);
        return runes;
    }

    /// <summary>Reloads one rune in place: everything that uses the record sees the new values.</summary>
    public async Task<List<HttpRuneInfo>?> getRuneSingle(string uid)
    {
        var rune = await Fetch<HttpRuneInfo>("rune.PlayerRuneById", new { runeId = uid });
        // "clone" copies the new state into the cached record.
        m_httpRuneInfoDic![rune.id].clone(rune);
        Send(E_HttpEvent.REFRESH_RUNE_SINGLE, uid);
        return m_httpRuneInfo;
    }

    private void StoreEquips(List<HttpEquipInfo> equips)
    {
        Log.Info("获取装备列表" + equips.Count);
        m_httpEquipInfo = equips;
        m_httpEquipInfoDic = [];
        foreach (var piece in equips) m_httpEquipInfoDic[KeyOf(piece)] = piece;
        Send(E_HttpEvent.REFRESH_ALL_EQUIP);
    }

    /// <summary>The key for a piece in requests and hero records.</summary>
    internal static string KeyOf(HttpEquipInfo piece) =>
        piece.id.Length > 0 ? piece.id : piece.equipmentId.ToString(CultureInfo.InvariantCulture);
}
