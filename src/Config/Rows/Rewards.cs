namespace Toybox.Config;

/// <summary>Something that is won or paid: a kind, an id of that kind, and how many.</summary>
public sealed class rewardItem
{
    /// <summary>Unknown, item, hero, equipment, box, rune property, rune.</summary>
    public enum RewardType { 未知0 = 0, 道具1 = 1, 英雄2 = 2, 装备3 = 3, 礼包4 = 4, 符文属性5 = 5, 符文6 = 6 }

    public int type;
    public int id;
    public long count;
    /// <summary>The star of a hero; 0 everywhere else.</summary>
    public int value;

    public RewardType Type => (RewardType)type;

    public rewardItem() { }

    /// <summary>From the text type:id or type:id:count.</summary>
    public rewardItem(string str)
    {
        int[] parts = [.. str.Split(':').Select(PubUtils.ToInt)];
        if (parts.Length < 2) throw new FormatException($"\"{str}\" is no reward: type:id:count was expected.");
        (type, id, count) = (parts[0], parts[1], parts.Length > 2 ? parts[2] : 0);
    }

    public rewardItem(int _type, int _id, long _count, int _value) => (type, id, count, value) = (_type, _id, _count, _value);

    public void Init(int _type, int _id, int _count, int _value) => (type, id, count, value) = (_type, _id, _count, _value);

    /// <summary>All entries of a cell, including those without a count; empty for an empty cell.</summary>
    public static List<rewardItem> Plain(string cell) => cell.Length == 0 ? [] : [.. cell.Split('|').Select(entry => new rewardItem(entry))];
}

/// <summary>Items that code names directly.</summary>
public static class E_ITEM_EASY
{
    public const int gold = 1, gem = 2, explorePoint = 3, friendPoint = 4, heroPoint = 5, jjcPoint = 6, clubPoint = 7, playerExp = 8;
    /// <summary>The points of the seven-day event, and those of the growth road.</summary>
    public const int sevenDays = 11, growScore = 12;
    /// <summary>The activity medal. It isn't kept as an item, but fills the daily or weekly chests, depending on the task.</summary>
    public const int medal = 13;
    public const int heroExp = 201, syncStone = 207, lvStone = 202;
    /// <summary>Material that gives experience to equipment: small, medium and large.</summary>
    public const int equipExp1 = 217, equipExp2 = 218, equipExp3 = 219;
    /// <summary>Each replaces the copies that equipment needs for rank 1, 2 or 3.</summary>
    public const int equipRank1 = 222, equipRank2 = 223, equipRank3 = 224;
    /// <summary>Makes equipment favour another hero: a random one, or one of the player's choice.</summary>
    public const int equipRemakeRnd = 228, equipRemakeChoose = 231;
    /// <summary>Cards that stand for a hero: of any camp with 5, 6 and 9 stars, and of one camp with 5 and 6.</summary>
    public const int all5 = 801, all6 = 802, all9 = 803;
    // The camps are 神仙 (shen), 妖魔 (mo), 名士 (shi) and 凡人 (ren).
    public const int shen5 = 804, shen6 = 805, mo5 = 806, mo6 = 807, shi5 = 808, shi6 = 809, ren5 = 810, ren6 = 811;
    /// <summary>The common talent book.</summary>
    public const int book = 213;
}

/// <summary>Table "rewardbox": the contents of reward boxes. The server draws from them; the client only shows them.</summary>
public sealed class RewardBoxCfg : ConfigData
{
    public string text = "";
    /// <summary>1: the box's id is a gift code, which each player can use once.</summary>
    public int type;
    /// <summary>Entries that are always in it.</summary>
    [Cell("reward|…")] public string reward = "";
    /// <summary>Entries that may be in it.</summary>
    [Cell("reward|…")] public string random_reward = "";
    /// <summary>One weight for each random entry.</summary>
    [Cell("int|…")] public string weight = "";
    /// <summary>How many random entries are drawn.</summary>
    [Range(0)] public int count;
    /// <summary>1: no entry is drawn twice.</summary>
    [Range(0, 1)] public int isnolike;

    /// <summary>The entries of a cell, without those that have no count.</summary>
    public static rewardItem[] ParseReward(string reward) =>
        reward.Length == 0 ? [] : [.. reward.Split('|').Select(entry => new rewardItem(entry)).Where(entry => entry.count != 0)];

    /// <summary>The fixed entries, followed by empty places that the caller fills.</summary>
    public rewardItem[] rewards(int moreItem) => WithRoom(ParseReward(reward), moreItem);
    public rewardItem[] random_rewards(int moreItem) => WithRoom(ParseReward(random_reward), moreItem);

    private static rewardItem[] WithRoom(rewardItem[] entries, int emptyPlaces)
    {
        Array.Resize(ref entries, entries.Length + emptyPlaces);
        return entries;
    }

    /// <summary>What the box shows: its fixed entries, or its random ones if it has no others.</summary>
    private string ShownEntries => string.IsNullOrEmpty(reward) ? random_reward : reward;

    /// <summary>What the box shows, with the contents of inner boxes in their place. A server passes its own tables.</summary>
    public List<rewardItem> allRewards(CfgMgr? tables = null) => Open(opened: [], tables ?? CfgMgr.inst);

    private List<rewardItem> Open(HashSet<int> opened, CfgMgr tables)
    {
        if (string.IsNullOrEmpty(ShownEntries)) return [];
        var entries = ParseReward(ShownEntries);
        List<rewardItem> all = [.. entries.Where(entry => entry.type != (int)rewardItem.RewardType.礼包4)];
        // Boxes can contain each other in a circle, so a box that is already open adds nothing.
        opened.Add(id);
        foreach (var box in entries.Where(entry => entry.type == (int)rewardItem.RewardType.礼包4 && !opened.Contains(entry.id)))
            all.AddRange(tables.rewardBoxCfg.getItem(box.id).Open(opened, tables));
        // Only circles are left out. A box that is in two others adds its contents twice.
        opened.Remove(id);
        return all;
    }

    /// <summary>The same, but an inner box is listed as many times as its count says.</summary>
    public List<rewardItem> allRewards1()
    {
        List<rewardItem> all = [];
        foreach (var entry in ShownEntries.Split('|').Select(text => new rewardItem(text)))
            if (entry.type != (int)rewardItem.RewardType.礼包4) all.Add(entry);
            else
                for (long i = 0; i < entry.count; i++) all.AddRange(UsefulStuff.toRewardBoxCfg(entry.id).allRewards());
        return all;
    }
}
