using System.Globalization;

namespace Toybox.Config;

/// <summary>
/// Shortcuts to table rows, parsers for packed cells, and texts for numbers and times. It isn't a static class, so that upper layers can add
/// their own helpers under the same name, with <c>extension(UsefulStuff)</c>.
/// </summary>
public abstract partial class UsefulStuff
{
    private UsefulStuff() { }

    public static RoleProperties toRoleCfg(int id) => CfgMgr.inst.roleCfg.getItem(id);
    public static EquipCfg toEquipCfg(int id) => CfgMgr.inst.equipCfg.getItem(id);
    public static EquipLvCfg toEquipLvCfg(int id) => CfgMgr.inst.equipLvCfg.getItem(id);
    public static ItemCfg toItemCfg(int id) => CfgMgr.inst.itemCfg.getItem(id);
    public static string toMsg(int id) => CfgMgr.inst.msgCfg.getItem(id).msg;
    public static RewardBoxCfg toRewardBoxCfg(int id) => CfgMgr.inst.rewardBoxCfg.getItem(id);
    public static GlobalParCfg toGlobalCfg(int globalpar) => CfgMgr.inst.globalParCfg.getItem(globalpar);
    public static int toGlobalInt(int globalpar) => PubUtils.ToInt(toGlobalCfg(globalpar).parameter);
    public static SystemCfg toSystemCfg(int type) => CfgMgr.inst.systemCfg.getItem(type);
    public static PropInfoCfg toPropCfg(int id) => CfgMgr.inst.propInfoCfg.getItem(id);

    public static bool checkOpen(int type) => CfgMgr.inst.CheckSystemOpen(type);

    /// <summary>The unit of a stat: "%" or nothing.</summary>
    public static string isPerProp(int id) => toPropCfg(id).isPercent > 0 ? "%" : "";

    /// <summary>The value of a stat as fights use it: 15 % is 0.15.</summary>
    public static float isPerProp(double value, int id) => (float)(toPropCfg(id).isPercent > 0 ? value * 0.01 : value);

    /// <summary>Experience that a piece of gear needs to reach a star.</summary>
    public static int toTotalExp(EquipLvCfg lvCfg, int star)
    {
        int sum = 0;
        for (int i = 0; i < star; i++) sum += toCfgInt(lvCfg.needExp, i, ':');
        return sum;
    }

    /// <summary>Whether a stack of this item deserves a red dot: gifts always, shards when they make a hero.</summary>
    public static bool checkItemRed(int id, long count)
    {
        var item = toItemCfg(id);
        return item.itemType switch
        {
            >= E_ItemType.小时礼包3 and <= E_ItemType.自选礼包5 => count > 0,
            E_ItemType.指定英雄碎片6 or E_ItemType.随机英雄碎片7 => count >= item.value2,
            _ => false,
        };
    }

    /// <summary>
    /// Merges rewards of the same kind, id and star, in the order of their first appearance. The counts of the given objects are changed.
    /// </summary>
    public static List<rewardItem> mergeRewards(List<rewardItem> oriList)
    {
        List<rewardItem> merged = [];
        foreach (var entry in oriList)
            if (merged.Find(kept => kept.type == entry.type && kept.id == entry.id && kept.value == entry.value) is { } same)
                same.count += entry.count;
            else merged.Add(entry);
        return merged;
    }

    // Packed cells. Empty parts are kept. A part that isn't a number throws an exception.

    /// <summary>Whether a cell has a value: it isn't null, blank or "0".</summary>
    public static bool isNotNullCfgValue(string? value) => !string.IsNullOrWhiteSpace(value) && value != "0";

    /// <summary>The part at this index, counted from 0; 0 where there is none.</summary>
    public static int toCfgInt(string? values, int index, char splitChar) =>
        isNotNullCfgValue(values) && Piece(values!, index, splitChar, out var piece)
            ? int.Parse(piece, NumberStyles.Integer, CultureInfo.InvariantCulture) : 0;

    public static string toCfgStr(string values, int index, char splitChar) => Piece(values, index, splitChar, out var piece) ? piece.ToString() : "";

    public static float toCfgFlt(string values, int index, char splitChar) =>
        Piece(values, index, splitChar, out var piece) ? float.Parse(piece, NumberStyles.Float, CultureInfo.InvariantCulture) : 0;

    /// <summary>Part y of entry x in a cell such as 1:2|3:4; 0 where there is none.</summary>
    public static int toCfgInt(string values, int x, int y) =>
        x >= 0 && y >= 0 && Piece(values, x, '|', out var entry) && Piece(entry, y, ':', out var piece)
            ? int.Parse(piece, NumberStyles.Integer, CultureInfo.InvariantCulture) : 0;

    public static int[][] toCfgIntArray(string values, char sep1, char sep2) =>
        [.. values.Split(sep1).Select(entry => entry.Split(sep2).Select(PubUtils.ToInt).ToArray())];

    public static double[][] toCfgDoubleArray(string values) =>
        [.. values.Split('|').Select(entry => entry.Split(':').Select(piece => double.Parse(piece, CultureInfo.InvariantCulture)).ToArray())];

    /// <summary>Finds the part at this index without splitting the whole cell. Returns false where there is none.</summary>
    private static bool Piece(ReadOnlySpan<char> values, int index, char separator, out ReadOnlySpan<char> piece)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(index);
        for (; index > 0; index--)
        {
            int at = values.IndexOf(separator);
            if (at < 0)
            {
                piece = default;
                return false;
            }
            values = values[(at + 1)..];
        }
        int end = values.IndexOf(separator);
        piece = end < 0 ? values : values[..end];
        return true;
    }
}
