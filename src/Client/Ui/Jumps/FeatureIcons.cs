using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Client;

/// <summary>The icon of each feature, for rows and buttons that open it.</summary>
public static class FeatureIcons
{
    public static string Of(E_SYSTEM_TYPE feature) => UsefulStuff.toKitUrl(feature switch
    {
        // The features of a screen have consecutive ids, so a range covers all of them.
        Story or StroyBattle => "map",
        Afk => "chest",
        AfkQuick => "hourglass",
        Search or Explore => "compass",
        Customs => "medal",
        >= Summon and <= SummonSkip => "ticket",
        >= HeroDelete and <= HeroRevive => "hero",
        >= E_SYSTEM_TYPE.Shop and <= Shop8 => "shop",
        Beast => "beast",
        Sync => "crystal",
        // The arena.
        JJC => "sword2",
        Tower => "trial",
        WorldBoss => "boss",
        Adventure or (>= Stuff and <= Stuff4) => "balloon",
        Phantom or PhantomOther => "crystalball",
        HeroUpgrade => "exp",
        HeroEquip or (>= EquipGrowth and <= EquipRemake) => "armor",
        >= RuneGrowth and <= RuneRemake => "rune",
        HeroForm => "formation",
        Inventory => "bag",
        E_SYSTEM_TYPE.Task => "task",
        Online => "clock",
        Mail => "mail",
        Friend => "friend",
        Rank => "rank",
        Road => "grow",
        Rent => "gold",
        // Events with rewards for each day: two for the first seven days, and the daily gifts.
        NewbeeSeven or QiRi or DailyGift => "calendar",
        _ => "event",
    });
}
