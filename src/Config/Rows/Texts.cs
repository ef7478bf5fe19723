namespace Toybox.Config;

/// <summary>Table "system": the features, by <see cref="E_SYSTEM_TYPE"/>, and when they open.</summary>
public sealed class SystemCfg : ConfigData
{
    public string name = "";
    /// <summary>0: always open. 1: open from the stage in openValue on. 2: never open.</summary>
    [Range(0, 2)] public int openType;
    public int openValue;
    public string systemDesc = "";
    /// <summary>The message when a player taps the locked feature.</summary>
    public string openDesc = "";
    /// <summary>2: opening the feature closes all screens except the town.</summary>
    public int systemType;
    /// <summary>Nothing reads it.</summary>
    public string systemValue = "";
    /// <summary>1: may be announced as the next feature to be unlocked.</summary>
    [Range(0, 1)] public int isGuide;
}

/// <summary>Table "message": help texts.</summary>
public sealed class MessageCfg : ConfigData
{
    public string msg = "";
}

/// <summary>Table "playerhead": avatars.</summary>
public sealed class PlayerHeadCfg : ConfigData
{
    public string name = "未知头像", desc = "未知头像";
    [Asset("image", Required = true)] public string url = "head_hero40401";
    /// <summary>0 from the start, 1 by owning the hero of unlockValue, 2 by reaching that player level.</summary>
    public int unlockType, unlockValue;
    /// <summary>1: listed while it is still locked.</summary>
    public int isPreview = 1;
}

/// <summary>Table "emoji": the picker shows them in order, so ids run from 1 without a gap.</summary>
public sealed class EmojiCfg : ConfigData
{
    /// <summary>The code for it in chat messages, written in square brackets.</summary>
    public string code = "";
    [Asset("image", Required = true)] public string icon = "";
    [Range(1)] public int width, height;
}

/// <summary>Table "activitySevenDay": the rows of the seven-day event.</summary>
public sealed class Activity7Cfg : ConfigData
{
    [Range(1, 7)] public int day = 1;
    /// <summary>The page of the event: 1 and 2 tasks, 3 challenges, 4 the shop.</summary>
    [Range(1)] public int mode = 1;
    public string titleName = "每日福利";
    /// <summary>The row of "task", or of "shop" on the shop page. The name is misspelt in the table, too.</summary>
    public int taksId;
    /// <summary>Nothing reads it.</summary>
    public string taskPram = "1:1";
    [Cell("reward|…", Required = true)] public string reward = "1:1";
}

/// <summary>Table "rename": halves of random names.</summary>
public sealed class GuideNameInfo
{
    public int id;
    public string name1 = "", name2 = "";
}
