using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The heroes' page of the hub, and how a hero grows.</summary>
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
        // The second tap of a double tap comes while the first request is still running.
        Game(() =>
        {
            Growth.m_upgradeBtn.SimulateClick();
            Growth.m_upgradeBtn.SimulateClick();
        });
        program.Pass(700);
        Assert.Equal("6", Level);
        Tap("HeroGrowthUI.m_upgradeBtn", 700);
        Assert.Equal("10", Level);
        Assert.Equal(("进阶", "three"), Game(() => (Growth.m_upgradeBtn.title, Growth.m_needCount.SelectedPage)));
        Tap("HeroGrowthUI.m_upgradeBtn", 700);
        Tap("HeroUpRankPreUI.m_uprankBtn", 500);
        Tap("HeroUpRankUI.m_okBtn", 500);
        Assert.Equal((1, "升级"), Game(() => (Growth.m_roleInfo.m_rank, Growth.m_upgradeBtn.title)));
        Tap("HeroGrowthUI.m_upgradeBtn", 700);
        Assert.Equal("15", Level);

        Tap("HeroGrowthUI.m_backBtn", 500);
        Assert.Equal("15", Game(() => Hub.m_heroUI.m_levelText.text));
    }

    [Fact]
    public void What_is_missing_is_said_and_nothing_is_spent()
    {
        Game(() =>
        {
            foreach (int item in (int[])[E_ITEM_EASY.gold, E_ITEM_EASY.heroExp]) NetworkMgr.inst.getItemInfo(item).count = 0;
        });
        OpenGrowth();
        Assert.Equal("×1", Game(() => Growth.m_upgradeBtn.m_meat.text));
        Tap("HeroGrowthUI.m_upgradeBtn", 700);
        Assert.True(IsOpen<itemFromWindow>() || Game(UiReader.Texts).Any(static text => text.Contains("不足")));
        Assert.Equal("1", Level);
    }

    [Fact]
    public void Gear_is_put_on_and_off_at_once()
    {
        OpenGrowth();
        Tap("HeroGrowthUI.m_equipTag", 300);
        string before = Game(() => Growth.m_heroCEText.text);
        Tap("HeroGrowthUI.m_okEquipBtn", 800);
        Assert.True(int.Parse(Game(() => Growth.m_heroCEText.text)) > int.Parse(before));
        Assert.Equal("filled", Game(() => Growth.m_equipBtn1.m_state.SelectedPage));
        // A piece equal to the worn one can be used as material once gear can be upgraded and no other fighter needs it.
        Assert.True(Game(() =>
        {
            NetworkMgr.inst.m_HttpAfkCheck!.stageId = CfgMgr.inst.systemCfg[(int)E_SYSTEM_TYPE.EquipUpStar].openValue;
            var worn = NetworkMgr.inst.m_httpEquipInfo!.Find(static piece => piece.heroId.Length > 0)!;
            worn.equipmentId = CfgMgr.inst.equipCfg.cfgData.First(row => new EquipInfo(new HttpEquipInfo
            {
                equipmentId = row.id,
                position = worn.position
            }).maxStar > 0).id;
            NetworkMgr.inst.m_httpEquipInfo.Add(new() { id = "spare", equipmentId = worn.equipmentId, position = worn.position, count = 1 });
            NetworkMgr.inst.m_HttpFormationData![E_BATTLE_STAGE.Story].heros = [worn.heroId];
            return UsefulStuff.checkRoleEquipRed(worn.heroId);
        }));
        Tap("HeroGrowthUI.m_equipBtn1", 500);
        Assert.True(IsOpen<EquipInfoUI>());
        Tap("EquipInfoUI.m_closeBtn", 500);
        Tap("HeroGrowthUI.m_okUnwieldBtn", 800);
        Assert.Equal(before, Game(() => Growth.m_heroCEText.text));
        Tap("HeroGrowthUI.m_okUnwieldBtn", 300);
        Assert.Contains("没有装备可脱", Game(UiReader.Texts));
    }

    [Fact]
    public void The_strip_shows_camps_and_the_catalogue_and_finds_back()
    {
        Tap("StartUI.m_heroBtn", 300);
        int owned = Game(() => NetworkMgr.inst.m_httpRoleInfo!.Count);
        Assert.Equal(10, Game(() => Hub.m_heroUI.m_heroList1.numItems));
        Game(() => new TouchSimulator(program.Pass).Tap(Hub.m_heroUI.m_chooseRace.m_raceList.ChildAt(3)));
        Assert.All(Game(() => Hub.m_heroUI.filterList(3).Where(static hero => hero.heroId > 0).ToList()),
            hero => Assert.Equal(3, (int)Game(() => UsefulStuff.toRoleCfg(hero.heroId).Camp)));
        Tap("StartUI.m_heroUI.m_bookBtn", 300);
        Assert.Equal(0, Game(() => Hub.m_heroUI.rolesList.Count(static hero => hero.id.Length > 0)));
        Assert.False(Game(() => UiReader.IsVisible(Hub.m_heroUI.m_growthBtn)));
        Tap("StartUI.m_heroUI.m_heroBtn", 300);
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
        Tap("StartUI.m_heroBtn", 300);
        Tap("StartUI.m_heroUI.m_growthBtn", 500);
    }
}
