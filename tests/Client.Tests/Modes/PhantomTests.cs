using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Fights in a realm that don't go well.</summary>
public sealed class PhantomTests : PlayerTest
{
    private const int FirstStage = 1001;

    private static NetworkPhantom Service => NetworkPhantom.inst;
    private static Fight Running => BattleControl.Inst.Fight!;

    public PhantomTests()
    {
        Player.Stage(32).Team(100);
        OpenHub();
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Phantom);
        Wait(800);
    }

    [Fact]
    public void A_loss_in_wave_eight_leaves_seven_waves_one_chest_and_no_blessing()
    {
        BeginSkipped();
        var fight = Running;
        fight.Happened += what =>
        {
            if (what is not WaveBegan { Wave: 8 }) return;
            foreach (var hero in fight.teams[0].rolesProp) hero.isDead = true;
        };
        Choose();
        Choose();
        Assert.Equal("loss", Await<MapRewardUI>().m_resultState.SelectedPage);
        Tap("MapRewardUI.m_okBtn");
        var screen = Await<PhantomUI>();
        Assert.Equal(("7", "Unclaimed", "Incomplete"),
            (screen.m_treasureProgress.text, screen.m_reward1.m_status.SelectedPage, screen.m_reward2.m_status.SelectedPage));

        BeginSkipped();
        Await<PhantomBuffSelect>();
        Assert.Empty(Service.selectedWeights);
        Assert.DoesNotContain(Running.teams[0].rolesProp.SelectMany(hero => hero.buffControl.buffs), buff => buff.buffInfo.IsBlessing);
    }

    [Fact]
    public void A_fight_whose_start_is_refused_does_not_begin()
    {
        Tap("PhantomUI.m_challenge");
        Await<ReadyUI>();
        Server.Change(Player.Uid, static account => account.SetStage(1));
        Tap("ReadyUI.m_fightBtn", 1500);
        Assert.Null(BattleControl.Inst.Fight);

        Player.Stage(32);
        Tap("ReadyUI.m_fightBtn", 1500);
        Assert.NotNull(BattleControl.Inst.Fight);
    }

    [Fact]
    public void A_fight_goes_on_while_its_reports_fail_and_its_win_is_told_afterwards()
    {
        Tap("PhantomUI.m_challenge");
        Await<ReadyUI>();
        Tap("ReadyUI.m_fightBtn");
        Server.Change(Player.Uid, static account => account.SetStage(1));
        BattleControl.Inst.Skip();
        for (int i = 0; i < 3; i++) Choose();
        Await<FightOverUI>();

        Player.Stage(32);
        Tap("FightOverUI.m_retry");
        Assert.Equal("win", Await<MapRewardUI>().m_resultState.SelectedPage);
        Assert.True(Server.World.ReadAccount(Player.Uid)!.ReadOnly<PhantomState>().stages[FirstStage].passed);
    }

    [Fact]
    public void A_blessing_reaches_the_fallen_and_no_dispel_takes_it_or_stops_at_it()
    {
        BeginSkipped();
        Await<PhantomBuffSelect>();
        var hero = Running.teams[0].rolesProp[0];
        var blessing = Service.unselectedWeights[0].buffInfo;
        var plain = new BuffInfo { Id = 1, Type = BuffType.Buff, IsToBeClear = true };
        hero.buffControl.buffs.Clear();
        hero.isDead = true;
        Running.GiveBuff(TeamSide.OwnSide, blessing);

        hero.Revive(100);
        hero.buffControl.AddBuff(plain, null, null, 0);
        hero.buffControl.DeleteBuff(BuffType.Buff, 0);
        Assert.Equal((true, false), (hero.buffControl.HaveBuff(blessing.Id), hero.buffControl.HaveBuff(plain.Id)));
    }

    [Fact]
    public void The_list_of_blessings_does_not_outlast_the_fight()
    {
        Tap("PhantomUI.m_challenge");
        Await<ReadyUI>();
        Tap("ReadyUI.m_fightBtn", 1500);
        Tap("BattleUI.m_phantomBuffBtn");
        foreach (var hero in Running.teams[0].rolesProp) hero.isDead = true;
        Await<MapRewardUI>();
        Assert.Null(UIMgr.Ins.getView<PhantomStatusUI>());
    }

    private void BeginSkipped()
    {
        Tap("PhantomUI.m_challenge");
        Await<ReadyUI>();
        Finger.Tap(UiPath.Find("ReadyUI.m_fightBtn"));
        Host.Until(static () => BattleControl.Inst.Fight != null, 5000, "the fight");
        BattleControl.Inst.Skip();
    }

    private void Choose()
    {
        Await<PhantomBuffSelect>();
        Tap("PhantomBuffSelect.m_list[0]");
        Tap("PhantomBuffSelect.m_comfirm");
    }

    private T Await<T>() where T : UiComponent
    {
        Host.Until(UIMgr.Ins.isOpen<T>, 60_000, typeof(T).Name);
        Wait(1200);
        return UIMgr.Ins.getView<T>()!;
    }
}
