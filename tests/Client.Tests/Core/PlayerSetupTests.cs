using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary><see cref="PlayerSetup"/>, with which other tests give a player what he needs.</summary>
public sealed class PlayerSetupTests : PlayerTest
{
    private const int SummonTicket = 204, Sword = 5;

    [Fact]
    public void The_client_has_everything_that_a_test_gives_the_player()
    {
        var net = NetworkMgr.inst;
        var hub = OpenHub();
        // Where something is set twice, the second call counts.
        Player.Stage(40).Team(30).Team(60).Item(SummonTicket, 10).Item(SummonTicket, 7).Gear(Sword, 2);
        string hero = Player.Hero(30001, level: 45), rune = Player.Rune(CfgMgr.inst.runeInfoCfg.cfgData[0].id);

        Assert.Equal((40, CfgMgr.inst.mapCfg[40].lv_limit), (net.m_HttpAfkCheck!.stageId, net.UserLv));
        Assert.False(UIMgr.Ins.isOpen<PlayerLevelUpUI>());
        Assert.True(hub.m_bagBtn.visible);
        Assert.All(net.m_HttpFormationData!.Values.SelectMany(lineUp => lineUp.heros), uid => Assert.Equal(60, net.m_httpRoleInfoDic![uid].level));
        // Five that every new player has, the five of the team, and the new one.
        Assert.Equal(11, net.m_httpRoleInfo!.Count);
        Assert.Equal(7, net.getItemCount(SummonTicket));
        Assert.True(net.m_httpEquipInfoDic![$"{Sword}"].count >= 2);
        Assert.Equal(CfgMgr.inst.getLvNeedAdv(45), net.m_httpRoleInfoDic![hero].advance);
        Assert.Contains(rune, net.m_httpRuneInfoDic!.Keys);
    }

    [Fact]
    public void Passing_time_moves_the_clocks_of_client_and_server()
    {
        Player.PassTime(TimeSpan.FromDays(2));
        Assert.InRange(Server.World.Clock.Now - NetworkMgr.inst.serverTime, 0, 30_000);
        Assert.InRange((Server.World.Clock.UtcNow - GameClock.Current.UtcNow).TotalSeconds, -30, 30);
    }
}
