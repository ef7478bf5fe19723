using Toybox.Content;

namespace Toybox.Battle.Tests;

/// <summary>
/// The recommended power of a mode must be realistic: typical teams lose with much less power and win with much more. The ids are a selection of
/// the rows of each table.
/// </summary>
public sealed class AdviceTests
{
    private const int Fights = 96;

    private static readonly CfgMgr Cfg = new(TableSet.Load(GameTables.Text));
    private static readonly RecommendedPowerTest PowerTest = new(Cfg, new BattleTables(Cfg));

    [Theory]
    [InlineData(20), InlineData(55), InlineData(90), InlineData(133), InlineData(170), InlineData(251)]
    public void The_power_for_a_floor_of_the_tower_is_realistic(int id) =>
        CheckPower(E_BATTLE_STAGE.Tower, Cfg.towerCfg[id].power, Cfg.towerCfg[id].enemy_id);

    [Theory]
    [InlineData(103), InlineData(205), InlineData(307), InlineData(409)]
    public void The_power_for_a_level_of_an_instance_is_realistic(int id)
    {
        var stage = Cfg.Tables.Rows<StuffInfo>().Single(stage => stage.id == id);
        CheckPower(E_BATTLE_STAGE.Stuff, stage.power_limit, stage.enemy_info);
    }

    [Theory]
    [InlineData(1002), InlineData(1104), InlineData(1206), InlineData(1308), InlineData(1410)]
    public void The_power_for_all_waves_of_a_phantom_realm_is_realistic(int id)
    {
        var realm = Cfg.phantomCfg[id];
        // The realms 1 to 4 admit only heroes of the camp with the same number, and the main realm, 0, admits all.
        CheckPower(E_BATTLE_STAGE.Phantom, realm.power, realm.enemy, camp: realm.type);
    }

    [Fact]
    public void The_recommended_power_rises_from_floor_to_floor()
    {
        var powers = Cfg.towerCfg.cfgData.OrderBy(floor => floor.id).Select(floor => floor.power).ToList();
        Assert.All(powers.Zip(powers.Skip(1)), pair => Assert.True(pair.First < pair.Second, $"{pair.First} comes before {pair.Second}"));
    }

    /// <summary>Checks the share of fights won with less, with exactly, and with more than the recommended power.</summary>
    private static void CheckPower(E_BATTLE_STAGE mode, int recommended, string enemies, int camp = 0)
    {
        Assert.InRange(PowerTest.Share(mode, enemies, .75 * recommended, Fights, camp), 0, .3);
        // Some of these fights are won and some are lost.
        Assert.InRange(PowerTest.Share(mode, enemies, recommended, Fights, camp), .01, .98);
        Assert.InRange(PowerTest.Share(mode, enemies, 1.35 * recommended, Fights, camp), .5, 1);
    }
}
