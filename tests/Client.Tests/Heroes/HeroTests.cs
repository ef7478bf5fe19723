using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The hero page of the hub, and the growth screen that it opens. The new player's heroes are at level 1.</summary>
public sealed class HeroTests : HubGame
{
    [Fact]
    public void A_hero_grows_level_by_level_and_through_a_rank()
    {
        Give(E_ITEM_EASY.gold, 100_000);
        Give(E_ITEM_EASY.heroExp, 100_000);
        Give(E_ITEM_EASY.lvStone, 1000);
        OpenGrowth();
        Assert.Equal("1", Level);
        // A tap buys up to five levels. The second tap of a double tap comes while the first request is still running, and is ignored.
        Game(() =>
        {
            Growth.m_upgradeBtn.SimulateClick();
            Growth.m_upgradeBtn.SimulateClick();
        });
        program.Pass(700);
        Assert.Equal("6", Level);
        Tap("HeroGrowthUI.m_upgradeBtn", thenMs: 700);
        Assert.Equal("10", Level);
        // At level 10, the hero needs his first rank, which has three costs.
        Assert.Equal(("进阶", "three"), Game(() => (Growth.m_upgradeBtn.title, Growth.m_needCount.SelectedPage)));
        Tap("HeroGrowthUI.m_upgradeBtn", thenMs: 700);
        Tap("HeroUpRankPreUI.m_uprankBtn", thenMs: 500);
        Tap("HeroUpRankUI.m_okBtn", thenMs: 500);
        Assert.Equal((1, "升级"), Game(() => (Growth.m_roleInfo.m_rank, Growth.m_upgradeBtn.title)));
        Tap("HeroGrowthUI.m_upgradeBtn", thenMs: 700);
        Assert.Equal("15", Level);

        Tap("HeroGrowthUI.m_backBtn", thenMs: 500);
        Assert.Equal("15", Game(() => Hub.m_heroUI.m_levelText.text));
    }

    [Fact]
    public void Without_gold_and_experience_the_player_is_told_what_is_missing()
    {
        Game(() =>
        {
            NetworkMgr.inst.getItemInfo(E_ITEM_EASY.gold).count = 0;
            NetworkMgr.inst.getItemInfo(E_ITEM_EASY.heroExp).count = 0;
        });
        OpenGrowth();
        // The button says how many levels a tap buys.
        Assert.Equal("×1", Game(() => Growth.m_upgradeBtn.m_meat.text));
        Tap("HeroGrowthUI.m_upgradeBtn", thenMs: 700);
        Assert.True(IsOpen<itemFromWindow>() || Game(UiReader.Texts).Any(static text => text.Contains("不足")));
        Assert.Equal("1", Level);
    }

    [Fact]
    public void One_tap_puts_on_all_gear_and_one_tap_takes_it_off()
    {
        OpenGrowth();
        Tap("HeroGrowthUI.m_equipTag", thenMs: 300);
        string powerWithoutGear = Game(() => Growth.m_heroCEText.text);
        Tap("HeroGrowthUI.m_okEquipBtn", thenMs: 800);
        Assert.True(int.Parse(Game(() => Growth.m_heroCEText.text)) > int.Parse(powerWithoutGear));
        Assert.Equal("filled", Game(() => Growth.m_equipBtn1.m_state.SelectedPage));
        Assert.True(Game(HasRedDotForSparePiece));
        Tap("HeroGrowthUI.m_equipBtn1", thenMs: 500);
        Assert.True(IsOpen<EquipInfoUI>());
        Tap("EquipInfoUI.m_closeBtn", thenMs: 500);
        Tap("HeroGrowthUI.m_okUnwieldBtn", thenMs: 800);
        Assert.Equal(powerWithoutGear, Game(() => Growth.m_heroCEText.text));
        Tap("HeroGrowthUI.m_okUnwieldBtn", thenMs: 300);
        Assert.Contains("没有装备可脱", Game(UiReader.Texts));
    }

    /// <summary>
    /// Unlocks the growth of gear, and gives the player a second piece equal to a worn one. It can then be fed to the worn one, because no other
    /// hero of the line-up needs it.
    /// </summary>
    private static bool HasRedDotForSparePiece()
    {
        NetworkMgr.inst.m_HttpAfkCheck!.stageId = CfgMgr.inst.systemCfg[(int)E_SYSTEM_TYPE.EquipUpStar].openValue;
        var worn = NetworkMgr.inst.m_httpEquipInfo!.Find(static piece => piece.heroId.Length > 0)!;
        // The lowest kind of gear that can have stars.
        worn.equipmentId = CfgMgr.inst.equipCfg.cfgData
            .First(row => new EquipInfo(new HttpEquipInfo { equipmentId = row.id, position = worn.position }).maxStar > 0).id;
        NetworkMgr.inst.m_httpEquipInfo.Add(new() { id = "spare", equipmentId = worn.equipmentId, position = worn.position, count = 1 });
        NetworkMgr.inst.m_HttpFormationData![E_BATTLE_STAGE.Story].heros = [worn.heroId];
        return UsefulStuff.checkRoleEquipRed(worn.heroId);
    }

    [Fact]
    public void The_hero_page_lists_the_heroes_of_a_camp_all_heroes_of_the_game_and_the_owned_ones()
    {
        const int camp = 3, cards = 10;
        Tap("StartUI.m_heroBtn", thenMs: 300);
        int owned = Game(() => NetworkMgr.inst.m_httpRoleInfo!.Count);
        // Empty cards fill up the strip.
        Assert.Equal(cards, Game(() => Hub.m_heroUI.m_heroList1.numItems));
        Game(() => new TouchSimulator(program.Pass).Tap(Hub.m_heroUI.m_chooseRace.m_raceList.ChildAt(camp)));
        var listedHeroes = Game(() => Hub.m_heroUI.filterList(camp).Where(static hero => hero.heroId > 0).ToList());
        Assert.All(listedHeroes, hero => Assert.Equal(camp, (int)Game(() => UsefulStuff.toRoleCfg(hero.heroId).Camp)));
        Tap("StartUI.m_heroUI.m_bookBtn", thenMs: 300);
        // Heroes that are listed from the tables have no id.
        Assert.Equal(0, Game(() => Hub.m_heroUI.rolesList.Count(static hero => hero.id.Length > 0)));
        Assert.False(Game(() => UiReader.IsVisible(Hub.m_heroUI.m_growthBtn)));
        Tap("StartUI.m_heroUI.m_heroBtn", thenMs: 300);
        Assert.Equal(owned, Game(() => Hub.m_heroUI.rolesList.Count));
    }

    private static HeroGrowthUI Growth => UIMgr.Ins.getView<HeroGrowthUI>()!;
    private string Level => Game(() => Growth.m_levelText.text);

    private void Give(int item, int count)
    {
        Game(() => { _ = NetworkMgr.inst.addItem(item, count); });
        program.Until(() => Game(() => NetworkMgr.inst.getItemCount(item)) >= count, 5_000, "the gift");
    }

    private void OpenGrowth()
    {
        Tap("StartUI.m_heroBtn", thenMs: 300);
        Tap("StartUI.m_heroUI.m_growthBtn", thenMs: 500);
    }
}
