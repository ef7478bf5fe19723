namespace Toybox.Config;

/// <summary>
/// The features of the game; the values are the ids of the table "system". Some are named unlike their screens: Search is errands (探索任务),
/// Sync resonance (共鸣), JJC the arena (竞技场), Stuff the material instances (秘境试炼), and QiRi the seven-day event (七日福利).
/// </summary>
public enum E_SYSTEM_TYPE
{
    None = 0,
    Story = 1, StroyBattle = 2, Afk = 3, AfkQuick = 4, Search = 5, Customs = 6,
    Summon = 10, NormalSummon = 11, HighSummon = 12, FriendSummon = 13, CampSummon = 14, SummonSkip = 15,
    HeroDelete = 20, HeroReborn = 21, HeroRollback = 22, HeroRevive = 23,
    Shop = 30, Shop1 = 31, Shop2 = 32, Shop3 = 33, Shop4 = 34, Shop5 = 35, Shop6 = 36, Shop7 = 37, Shop8 = 38,
    Beast = 40, Sync = 50,
    JJC = 60, Tower = 70, Adventure = 80, Explore = 90, WorldBoss = 100,
    Stuff = 110, Stuff1 = 111, Stuff2 = 112, Stuff3 = 113, Stuff4 = 114, Phantom = 115, PhantomOther = 116,
    Hero = 120, HeroGrowth = 121, HeroUpgrade = 122, HeroUpStar = 123, HeroEquip = 124,
    EquipGrowth = 130, EquipUpStar = 131, EquipUpRank = 132, EquipRemake = 133,
    RuneGrowth = 140, RuneMerge = 141, RuneUpgrade = 142, RuneRemake = 143,
    HeroTalent = 150, HeroAwake = 160, HeroBook = 170, HeroForm = 171, HeroLimit = 172,
    Blog = 180, Chat = 181, Inventory = 182, BattleSpeed = 183, BattleSkip = 184,
    Task = 190, Online = 191,
    Mail = 200, Friend = 201, Rank = 202,
    Road = 210,
    Event = 220, Rent = 223, NewbeeSeven = 224, QiRi = 225, DailyGift = 226,
    Club = 300,
}

/// <summary>The features that a button such as 前往 ("go there") can open.</summary>
public static class FeatureWays
{
    /// <summary>Switches and parts of other screens, which no button opens.</summary>
    private static readonly E_SYSTEM_TYPE[] WithoutWay =
    [
        E_SYSTEM_TYPE.None, E_SYSTEM_TYPE.Search, E_SYSTEM_TYPE.Customs, E_SYSTEM_TYPE.SummonSkip, E_SYSTEM_TYPE.PhantomOther,
        E_SYSTEM_TYPE.BattleSpeed, E_SYSTEM_TYPE.BattleSkip, E_SYSTEM_TYPE.NewbeeSeven, E_SYSTEM_TYPE.QiRi, E_SYSTEM_TYPE.DailyGift,
        E_SYSTEM_TYPE.Club,
    ];

    /// <summary>Whether a button can lead to this feature.</summary>
    public static bool Exists(int system) => Enum.IsDefined((E_SYSTEM_TYPE)system) && !WithoutWay.Contains((E_SYSTEM_TYPE)system);
}
