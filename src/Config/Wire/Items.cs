namespace Toybox.Config;

/// <summary>How many of an item the player has.</summary>
public class HttpItemInfo
{
    public int id;
    public long count;
}

/// <summary>One line of a reward: what was given, by kind and row, with the name that notices show.</summary>
public class HttpResultItem
{
    /// <summary>1 item, 2 hero, 3 equipment, 4 gift box, 5 rune property, 6 rune.</summary>
    public int itemType;

    public string? itemTypeName;
    public int itemTypeId;
    public string? itemName;

    /// <summary>Stars, for a hero.</summary>
    public int itemValue;

    public long count;
}

/// <summary>The rewards of a claim.</summary>
public class HttpRewardItem
{
    public List<HttpResultItem> rewards = [];
}

/// <summary>A request for some items by id.</summary>
public class httpItemIds
{
    public int[] id = [];
}
