using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// The server takes the report of a fight, and its answer is lost. The game comes to know what has changed, and only then does
/// the player send the report again.
/// </summary>
public sealed class LostReportTests : PlayerTest
{
    private readonly ShakyRoad road;

    public LostReportTests() : this(new(server: 0, seed: 1)) { }

    private LostReportTests(ShakyRoad road) : base(road.LeadTo) => this.road = road;

    [Theory]
    [InlineData(E_SYSTEM_TYPE.StroyBattle, "StartUI.m_mapUI.m_fightBtn", E_TASK_TARGET.WinStory)]
    [InlineData(E_SYSTEM_TYPE.Tower, "TowerUI.m_fright", E_TASK_TARGET.FightTower)]
    [InlineData(E_SYSTEM_TYPE.Stuff1, "StuffUI.m_stuffList[0].m_btn", E_TASK_TARGET.FightZone)]
    [InlineData(E_SYSTEM_TYPE.WorldBoss, "BossUI.m_startChallenge", E_TASK_TARGET.FightBoss)]
    public void It_still_means_the_fight_that_was_fought(E_SYSTEM_TYPE mode, string challenge, E_TASK_TARGET deed)
    {
        using var closing = road;
        Player.Stage(40).Team(60).Change(static account => account.Profile.level = 60);
        OpenHub();
        UIMgr.Ins.jumpSystem((int)mode);
        Wait(3000);
        Tap(challenge);
        Host.Until(UIMgr.Ins.isOpen<ReadyUI>, 20_000, "the formation screen");
        Wait(600);
        Tap("ReadyUI.m_fightBtn");
        road.LosesAnswers = true;
        BattleControl.Inst.Skip();
        Host.Until(UIMgr.Ins.isOpen<FightOverUI>, 60_000, "the news that no answer came");

        road.LosesAnswers = false;
        Host.Until(static () => NetworkMgr.inst.socket!.IsConnected, 60_000, "the connection");
        Wait(5000);
        Tap("FightOverUI.m_retry", 3000);
        Assert.Equal(1, Server.World.Look(Player.Uid)!.Look<Deeds>().done[(int)deed]);
        Assert.NotEmpty(UIMgr.Ins.getView<MapRewardUI>()!.m_ItemList.m_itemList._children);
    }
}
