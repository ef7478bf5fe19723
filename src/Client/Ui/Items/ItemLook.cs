using Main;

namespace Toybox.Client;

/// <summary>
/// The appearance of anything that the player can win, pay or own, whatever kind it is. All
/// cells, messages and item dialogs use this, so each kind is defined in only one place.
/// </summary>
public readonly record struct ItemLook
{
    private const int BestItemFrame = 6;
    /// <summary>The pictures of heroes: "head_" is the face, "card_" the picture from the waist up.</summary>
    private const string Head = "head_", CardPrefix = "card_";

    /// <summary>The ids of items that can't be owned: they only provide the descriptions of runes and equipment in tips.</summary>
    internal const int FirstRuneTip = 232, FirstGearTip = 237, LastGearTip = 260;

    /// <summary>
    /// One of <see cref="rewardItem.RewardType"/>: 道具 (item), 英雄 (hero), 装备 (equipment), 礼包 (reward box), 符文 (rune).
    /// </summary>
    public int Kind { get; init; }
    public int Id { get; init; }
    public long Count { get; init; }
    public string Name { get; init; }
    public string Text { get; init; }
    /// <summary>The URL of the picture.</summary>
    public string Icon { get; init; }
    /// <summary>For heroes: the picture from the waist up. In a cell, the stars would cover the face in the other picture.</summary>
    public string? Card { get; init; }
    /// <summary>For talent books: the URL of the skill's picture.</summary>
    public string? Talent { get; init; }
    /// <summary>1 to 7; 0 has a plain frame.</summary>
    public int Quality { get; init; }
    public int Star { get; init; }
    public int Camp { get; init; }
    /// <summary>For equipment: the rank, and whether it has a bonus for one hero.</summary>
    public int Rank { get; init; }
    public bool IsExclusive { get; init; }
    /// <summary>It shows a hero, but is only a shard for him.</summary>
    public bool IsShard { get; init; }

    public static ItemLook Of(int itemId, long count)
    {
        var row = UsefulStuff.toItemCfg(itemId);
        // Shards for one hero show his picture, and talent books that of their skill.
        bool isShard = row.itemType == E_ItemType.指定英雄碎片6 && row.icon.StartsWith(Head, StringComparison.Ordinal);
        string? talent = null;
        if (row.itemType == E_ItemType.天赋书9)
        {
            int skillId = CfgMgr.inst.runeSkillCfg.getItem(row.value1).skillId;
            talent = UsefulStuff.toKitUrl(CfgMgr.inst.skillCfg.getItem(skillId).icon);
        }
        return new()
        {
            Kind = (int)rewardItem.RewardType.道具1, Id = itemId, Count = count, Name = row.name, Text = row.des,
            Icon = UsefulStuff.toKitUrl(row.icon),
            Card = isShard ? UsefulStuff.toKitUrl(CardPrefix + row.icon[Head.Length..]) : null, IsShard = isShard,
            Talent = talent,
            Quality = Math.Min(row.lv, BestItemFrame), Star = row.star, Camp = row.camp,
        };
    }

    public static ItemLook Of(HttpItemInfo item) => Of(item.id, item.count);
    public static ItemLook Of(HttpResultItem line) => Of(line.itemType, line.itemTypeId, line.count, line.itemValue);
    public static ItemLook Of(rewardItem entry) => Of(entry.type, entry.id, entry.count, entry.value);

    public static ItemLook Of(HttpEquipInfo piece) => OfEquip(piece.equipmentId, piece.count) with
    {
        Star = piece.star,
        Rank = piece.advance,
        IsExclusive = piece.exclusive > 0,
    };

    public static ItemLook Of(HttpRuneInfo rune) => OfRune(rune.runeId, count: 1);

    private static ItemLook Of(int kind, int id, long count, int value) => (rewardItem.RewardType)kind switch
    {
        rewardItem.RewardType.道具1 => Of(id, count),
        rewardItem.RewardType.英雄2 => OfHero(id, count, value),
        rewardItem.RewardType.装备3 => OfEquip(id, count),
        rewardItem.RewardType.礼包4 => OfBox(id, count),
        rewardItem.RewardType.符文6 => OfRune(id, count),
        _ => new() { Kind = kind, Id = id, Count = count, Name = "", Text = "", Icon = "" },
    };

    private static ItemLook OfHero(int id, long count, int star)
    {
        var row = UsefulStuff.toRoleCfg(id);
        int stars = star > 0 ? star : row.star;
        // The colours of stars count from 0, the qualities from 1.
        return new()
        {
            Kind = (int)rewardItem.RewardType.英雄2, Id = id, Count = count, Name = row.name, Text = row.text, Icon = UsefulStuff.toKitUrl(row.icon),
            Card = UsefulStuff.toKitUrl(CardPrefix + row.mod),
            Quality = UsefulStuff.starColor(stars) + 1, Star = stars, Camp = (int)row.Camp,
        };
    }

    /// <summary>A reward box looks like the gift item that contains it, if there is one.</summary>
    private static ItemLook OfBox(int id, long count)
    {
        var gift = CfgMgr.inst.itemCfg.cfgData.Find(row => row.itemType == E_ItemType.奖励礼包4 && row.value1 == id);
        string text = UsefulStuff.toRewardBoxCfg(id).text;
        var look = gift != null ? Of(gift.id, count) : new() { Count = count, Name = text, Text = text, Icon = UsefulStuff.toKitUrl("chest") };
        return look with { Kind = (int)rewardItem.RewardType.礼包4, Id = id };
    }

    private static ItemLook OfEquip(int id, long count)
    {
        var row = UsefulStuff.toEquipCfg(id);
        return new()
        {
            Kind = (int)rewardItem.RewardType.装备3, Id = id, Count = count, Name = row.name, Text = row.des,
            Icon = UsefulStuff.toKitUrl(row.icon), Quality = row.lv
        };
    }

    private static ItemLook OfRune(int id, long count)
    {
        var row = CfgMgr.inst.runeInfoCfg.getItem(id);
        return new()
        {
            Kind = (int)rewardItem.RewardType.符文6, Id = id, Count = count, Name = row.name, Text = "",
            Icon = UsefulStuff.toKitUrl(row.icon), Quality = id
        };
    }

    /// <summary>The word for the kind on the screen.</summary>
    public string KindName => (rewardItem.RewardType)Kind switch
    {
        rewardItem.RewardType.道具1 when Id is >= FirstRuneTip and < FirstGearTip => "法宝",
        rewardItem.RewardType.道具1 when Id is >= FirstGearTip and <= LastGearTip => "装备",
        rewardItem.RewardType.道具1 => UsefulStuff.toItemCfg(Id).itemType switch
        {
            E_ItemType.货币1 => "货币",
            E_ItemType.小时礼包3 => "时光礼包",
            E_ItemType.奖励礼包4 or E_ItemType.自选礼包5 => "宝箱",
            E_ItemType.指定英雄碎片6 or E_ItemType.随机英雄碎片7 => "碎片",
            E_ItemType.镜魂8 => "镜魂",
            E_ItemType.天赋书9 => "天赋书",
            _ => "材料",
        },
        rewardItem.RewardType.英雄2 => "英雄",
        rewardItem.RewardType.装备3 => "装备",
        rewardItem.RewardType.符文6 => "法宝",
        _ => "礼包",
    };

    /// <summary>Shows the picture in a loader. A talent book also shows the skill that it teaches.</summary>
    public void ShowIcon(UiLoader loader)
    {
        if (Talent == null)
        {
            loader.Url = Card ?? Icon;
            return;
        }
        loader.Url = talentItem.URL;
        ((talentItem)loader.Component!).m_tIcon.m_icon.Url = Talent;
    }

    /// <summary>The count as shown in cells: all digits if they fit, otherwise with a unit.</summary>
    public string CountText =>
        Count is > -1_000_000 and < 1_000_000 ? Count.ToString(System.Globalization.CultureInfo.InvariantCulture) : UsefulStuff.ToUnit(Count);
}
