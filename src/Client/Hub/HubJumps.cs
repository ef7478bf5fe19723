using Main;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Client;

/// <summary>
/// Opens the features that are a part of the hub or a house of its town, when the
/// player jumps to them from another screen, such as from a task. The methods are found by their attribute.
/// </summary>
public static class HubJumps
{
    private static StartUI Hub => UIMgr.Ins.getView<StartUI>()!;

    [Feature(Story, StroyBattle, Afk, AfkQuick)]
    public static void ToStory(E_SYSTEM_TYPE _) => Hub.storyBtnOnClick();

    [Feature(E_SYSTEM_TYPE.Hero, HeroGrowth, HeroUpgrade, HeroUpStar, HeroEquip, EquipGrowth, EquipUpStar, EquipUpRank, EquipRemake,
        RuneGrowth, RuneMerge, RuneUpgrade, RuneRemake, HeroTalent, HeroAwake, HeroBook, HeroForm, HeroLimit)]
    public static void ToHeroes(E_SYSTEM_TYPE _) => Hub.heroBtnOnClick();

    [Feature(Summon, NormalSummon, HighSummon, FriendSummon, CampSummon)]
    public static void ToSummon(E_SYSTEM_TYPE _) => Hub.Visit(Summon);

    [Feature(HeroDelete, HeroReborn, HeroRollback, HeroRevive)]
    public static void ToHeroHall(E_SYSTEM_TYPE _) => Hub.Visit(HeroDelete);

    [Feature(Beast, Sync, JJC, Tower, Adventure)]
    public static void ToHouse(E_SYSTEM_TYPE feature) => Hub.Visit(feature);
}
