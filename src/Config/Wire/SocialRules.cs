namespace Toybox.Config;

/// <summary>What another user is to a player.</summary>
public enum FriendShipState
{
    Friends = 0,

    /// <summary>The player has asked him.</summary>
    Request = 1,

    /// <summary>He has asked the player.</summary>
    Accept = 2,

    Black = 3,
    Stranger = 4,
}

/// <summary>The rules of friends, mail and chat that both client and server apply.</summary>
public static class SocialRules
{
    /// <summary>Also the most of every other list of people.</summary>
    public const int MaxFriends = 50;

    public const int SecondsBetweenMessages = 5;
    public const string TooManyFriends = "好友数量已到达上限", TooFast = "你发送的太快了";

    /// <summary>The coins that one friend's gift brings.</summary>
    public static int CoinsOfGift(CfgMgr tables) => tables.Numbers(E_GLOBALPAR.每次领取的友情币)[0];

    public static bool HasUnclaimed(this MailInfo mail) => mail.rewarded == 0 && mail.content.rewards.Count > 0;

    /// <summary>Nothing in it is new or unclaimed, so it may be deleted.</summary>
    public static bool IsDone(this MailInfo mail) => mail.rewarded != 0 || mail.read != 0 && !mail.HasUnclaimed();
}
