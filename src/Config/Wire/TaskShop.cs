namespace Toybox.Config;

/// <summary>The whole seven-day event of one player.</summary>
public class SevenDayActivity
{
    public const int Days = 7;
    /// <summary>The item that counts the points of the event.</summary>
    public const int PointsItem = 11;

    /// <summary>The end of its last day.</summary>
    public long expireAt;

    public SevenDayRewardBox sevenDayRewardBox = new();
    public List<SevenDayEntry> tasks = [];
}

/// <summary>The progress bar with the points and their boxes.</summary>
public class SevenDayRewardBox
{
    public int id;
    public int progress;
    /// <summary>Nothing reads them, nor the text.</summary>
    public int targetPre1, targetPre2;
    public string text = "";

    /// <summary>The lowest first.</summary>
    public List<RewardBox> rewardBox = [];
}

/// <summary>A box of the event, with its contents. Its "medalCount" is the number of points that it needs.</summary>
public class RewardBox : Rewards
{
    public List<HttpResultItem> rewards = [];
}

/// <summary>A task or a shop on a page of the event.</summary>
public class SevenDayEntry
{
    public const int ChallengeMode = 3, ShopMode = 4;

    public int id;

    /// <summary>Both start at 1.</summary>
    public int day, mode;

    public string titleName = "";
    /// <summary>The row of "task", or of "shop" on the shop page.</summary>
    public int activityTaskId;

    /// <summary>Contains JSON: a <see cref="TaskShop"/> on the shop page, otherwise a <see cref="TaskDetail"/>.</summary>
    public string data = "null";
}

/// <summary>The packs on sale on one day of the seven-day event.</summary>
public class TaskShop
{
    public int id;
    public string name = "", des = "";
    // These packs can't be refreshed, so the server sets no member that has to do with that.
    public int shopType, refreshTime, freeCD, refreshCostId;
    public object? refreshCostName;
    public List<object> refreshCostCount = [];
    public int expireAt;
    public List<TaskShopGoods> goods = [];
    public ShopPlayerInfo playerInfo = new();
}

/// <summary>Goods with the data from their table row.</summary>
public class TaskShopGoods : ShopGoodsInfo
{
    // Nothing reads the members that begin with "txt".
    public string name = "", txtLimitType = "", txtUnlock = "";
    public int unlock, unlockVal;

    /// <summary>The contents of the pack.</summary>
    public List<TaskShopSku> sku = [];
}

/// <summary>One kind of thing in a pack.</summary>
public class TaskShopSku
{
    public int itemType;
    public string itemTypeName = "";
    public int itemTypeId;
    public string itemName = "";
    public object? itemValue;
    public int count;
    /// <summary>Nothing reads it.</summary>
    public int sortIndex;
}
