namespace Toybox.Config;

/// <summary>The relation of another user to the player.</summary>
public enum FriendShipState
{
    Friends = 0,

    /// <summary>The player has sent a friend request.</summary>
    Request = 1,

    /// <summary>The player has received a friend request.</summary>
    Accept = 2,

    Black = 3,
    Stranger = 4,
}

/// <summary>The rules of friends, mail and chat that both client and server apply.</summary>
public static class SocialRules
{
    /// <summary>Also the maximum length of all other lists of users.</summary>
    public const int MaxFriends = 50;

    public const int SecondsBetweenMessages = 5;
    public const string TooManyFriends = "好友数量已到达上限", TooFast = "你发送得太快了";

    /// <summary>The number of friendship coins in one gift.</summary>
    public static int CoinsOfGift(CfgMgr tables) => tables.Numbers(E_GLOBALPAR.每次领取的友情币)[0];

    public static bool HasUnclaimed(this MailInfo mail) => mail.rewarded == 0 && mail.content.rewards.Count > 0;

    /// <summary>Whether the mail can be deleted: it was read, and no reward is unclaimed.</summary>
    public static bool IsDone(this MailInfo mail) => mail.rewarded != 0 || mail.read != 0 && !mail.HasUnclaimed();
}
