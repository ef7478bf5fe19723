namespace Toybox.Client;

// The texts of the guides. Each text is one step; a step with an empty text only shows the hand.
public sealed partial class GuideManager
{
    public const string GoOn = "点击此处继续";

    // Texts that several steps use.
    private const string LetsBegin = "让我们开始吧", NewFriend = "让我们看看新伙伴的实力";

    /// <summary>The forced guide, by <see cref="ForcedGuide"/> and step. There is no node 0.</summary>
    public string[][] guideMessages { get; } =
    [
        [],
        ["欢迎您的到来，请问您的名号？"],
        ["尊敬的大人，这个世界正面临虚空侵蚀", "让我们一同前往战斗，探究这一切背后的真相", "点击英雄上阵", "点击开始战斗", ""],
        ["我们需要更多志同道合的英雄加入", "点击此处的召唤门", "点击此处可免费召唤", "", ""],
        [NewFriend, "", "点击上阵英雄", "可拖住英雄互换位置", GoOn, ""],
        ["让我们提升英雄实力", "选择英雄进行强化", "点击此处进行升级", "让我们再试一次"],
        ["让我们试试装备威力", "选择对应英雄进入强化", "点击此处进入装备", "点击此处快捷装备", ""],
        ["快去试试强了多少", GoOn, GoOn, ""],
        ["此次战斗获得不少碎片", GoOn, "收集到指定数量碎片便可召唤英雄", GoOn],
        [NewFriend, GoOn, "点击派出第四位英雄", GoOn, ""],
        ["大部分资源可以通过挂机获得", "点击此处查看挂机奖励", "点击“领取收益”", GoOn],
        [GoOn, "闯关冒险中每5关都会遭遇首领"],
    ];

    /// <summary>The weak guides, by <see cref="WeakGuide"/> and step.</summary>
    public IReadOnlyDictionary<int, string[]> guideMessages2 { get; } = new Dictionary<int, string[]>
    {
        [WeakGuide.QuickClaim] = ["使用快速挂机可以获得更多奖励", ""],
        [WeakGuide.Dispatch] = ["探索任务已发布", "品质越高奖励越丰厚", "需派遣满足条件的英雄"],
        [WeakGuide.Arena] = ["竞技场已开启，让我们瞧瞧去", "", "让我们选一名合适的对手", "点击此处上阵英雄", LetsBegin],
        [WeakGuide.Tower] = ["无尽塔出现，让我们瞧瞧去", "无尽塔就在这里", LetsBegin],
        [WeakGuide.Instances] = ["秘境试炼出现，让我们瞧瞧去", "秘境试炼的入口在此处", "", LetsBegin],
        [WeakGuide.Boss] = ["世界头目出现，让我们瞧瞧去", "", GoOn, LetsBegin],
        [WeakGuide.Expedition] = ["迷城探险已开启，让我们瞧瞧去", "", GoOn, "选择路径开始探险吧", "探险中会遇到各类事件"],
        [WeakGuide.Phantom] = ["虚空幻境已开启，让我们瞧瞧去", "", GoOn, "开始我们的挑战吧"],
    };
}

/// <summary>
/// The nodes of the forced guide, in their order. Each leads the player to one goal. The number of
/// the node that the player has reached is stored with the account.
/// </summary>
public static class ForcedGuide
{
    public const int Name = 1, FirstFight = 2, Summon = 3, SecondFight = 4, LevelUp = 5, Gear = 6, ThirdFight = 7, Shards = 8,
        FourthFight = 9, IdleRewards = 10, LastFight = 11;
}

/// <summary>The weak guides. Each has the id of the feature that it explains.</summary>
public static class WeakGuide
{
    public const int QuickClaim = (int)E_SYSTEM_TYPE.AfkQuick;
    public const int Dispatch = (int)E_SYSTEM_TYPE.Search;
    public const int Arena = (int)E_SYSTEM_TYPE.JJC;
    public const int Tower = (int)E_SYSTEM_TYPE.Tower;
    public const int Instances = (int)E_SYSTEM_TYPE.Stuff1;
    public const int Boss = (int)E_SYSTEM_TYPE.WorldBoss;
    public const int Expedition = (int)E_SYSTEM_TYPE.Explore;
    public const int Phantom = (int)E_SYSTEM_TYPE.Phantom;
}
