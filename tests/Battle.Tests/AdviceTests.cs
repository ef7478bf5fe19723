using Toybox.Content;

namespace Toybox.Battle.Tests;

/// <summary>The recommended power of a mode must be realistic: sensible teams lose with much less power and win with much more.</summary>
public sealed class AdviceTests
{
    private const int Fights = 96;

    private static readonly CfgMgr Cfg = new(TableSet.Load(GameTables.Text));
    private static readonly RecommendedPowerTest Trial = new(Cfg, new(Cfg));

    [Theory]
    [InlineData(20), InlineData(55), InlineData(90), InlineData(133), InlineData(170), InlineData(251)]
    public void Floors_of_the_tower(int id) => Holds(E_BATTLE_STAGE.Tower, Cfg.towerCfg[id].power, Cfg.towerCfg[id].enemy_id);

    [Theory]
    [InlineData(103), InlineData(205), InlineData(307), InlineData(409)]
    public void Levels_of_an_instance(int id)
    {
        var stage = Cfg.Tables.Rows<StuffInfo>().Single(stage => stage.id == id);
        Holds(E_BATTLE_STAGE.Stuff, stage.power_limit, stage.enemy_info);
    }

    [Theory]
    [InlineData(1002), InlineData(1104), InlineData(1206), InlineData(1308), InlineData(1410)]
    public void All_twelve_waves_of_a_realm(int id) =>
        Holds(E_BATTLE_STAGE.Phantom, Cfg.phantomCfg[id].power, Cfg.phantomCfg[id].enemy, Cfg.phantomCfg[id].type);

    [Fact]
    public void Advice_rises_with_the_floors()
    {
        var powers = Cfg.towerCfg.cfgData.OrderBy(floor => floor.id).Select(floor => floor.power).ToList();
        Assert.All(powers.Zip(powers.Skip(1)), pair => Assert.True(pair.First < pair.Second, $"{pair.First} comes before {pair.Second}"));
    }

    private static void Holds(E_BATTLE_STAGE mode, int advised, string enemies, int camp = 0)
    {
        Assert.InRange(Trial.Share(mode, enemies, .75 * advised, Fights, camp), 0, .3);
        Assert.InRange(Trial.Share(mode, enemies, advised, Fights, camp), .01, .98);
        Assert.InRange(Trial.Share(mode, enemies, 1.35 * advised, Fights, camp), .5, 1);
    }
}
