using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;

namespace Toybox.Tests;

public sealed class PlayerSetupTests : PlayerTest
{
    [Fact]
    public void The_client_knows_what_the_player_was_given()
    {
        var net = NetworkMgr.inst;
        var hub = OpenHub();
        Player.Stage(40).Team(30).Team(60).Item(204, 10).Item(204, 7).Gear(5, 2);
        string hero = Player.Hero(30001, level: 45), rune = Player.Rune(CfgMgr.inst.runeInfoCfg.cfgData[0].id);

        Assert.Equal((40, CfgMgr.inst.mapCfg[40].lv_limit), (net.m_HttpAfkCheck!.stageId, net.UserLv));
        Assert.False(UIMgr.Ins.isOpen<PlayerLevelUpUI>());
        Assert.True(hub.m_bagBtn.visible);
        Assert.All(net.m_HttpFormationData!.Values.SelectMany(lineUp => lineUp.heros), uid => Assert.Equal(60, net.m_httpRoleInfoDic![uid].level));
        Assert.Equal(11, net.m_httpRoleInfo!.Count);
        Assert.Equal(7, net.getItemCount(204));
        Assert.True(net.m_httpEquipInfoDic!["5"].count >= 2);
        Assert.Equal(CfgMgr.inst.getLvNeedAdv(45), net.m_httpRoleInfoDic![hero].advance);
        Assert.Contains(rune, net.m_httpRuneInfoDic!.Keys);
    }

    [Fact]
    public void A_rest_moves_both_clocks()
    {
        Player.PassTime(TimeSpan.FromDays(2));
        Assert.InRange(Server.World.Clock.Now - NetworkMgr.inst.serverTime, 0, 30_000);
        Assert.InRange((Server.World.Clock.UtcNow - GameClock.Current.UtcNow).TotalSeconds, -30, 30);
    }
}
