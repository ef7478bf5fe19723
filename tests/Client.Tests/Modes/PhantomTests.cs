using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Fights in the phantom realms that are lost, refused or interrupted.</summary>
public sealed class PhantomTests : PlayerTest
{
    /// <summary>The id of the first stage of the void realm in "challenge.txt".</summary>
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
    public void After_a_defeat_in_wave_eight_one_chest_can_be_claimed_and_the_next_fight_starts_without_buffs()
    {
        BeginSkipped();
        var fight = Running;
        fight.Happened += battleEvent =>
        {
            if (battleEvent is WaveBegan { Wave: 8 }) KillOwnHeroes(fight);
        };
        // After wave 3 and wave 6.
        ChooseBuff();
        ChooseBuff();
        Assert.Equal("loss", Await<MapRewardUI>().m_resultState.SelectedPage);
        Tap("MapRewardUI.m_okBtn");
        var screen = Await<PhantomUI>();
        // The chests are for 6, 9 and 12 waves.
        Assert.Equal("7", screen.m_treasureProgress.text);
        Assert.Equal("Unclaimed", screen.m_reward1.m_status.SelectedPage);
        Assert.Equal("Incomplete", screen.m_reward2.m_status.SelectedPage);

        BeginSkipped();
        Await<PhantomBuffSelect>();
        // The buffs chosen in this fight.
        Assert.Empty(Service.selectedWeights);
        var ownBuffs = Running.teams[(int)TeamSide.OwnSide].rolesProp.SelectMany(hero => hero.buffControl.buffs);
        Assert.DoesNotContain(ownBuffs, buff => buff.buffInfo.IsBlessing);
    }

    [Fact]
    public void A_fight_whose_start_is_refused_does_not_begin()
    {
        Tap("PhantomUI.m_challenge");
        Await<ReadyUI>();
        // Locks the realms again, so that the server refuses the fight.
        Server.Change(Player.Uid, static account => account.SetStage(1));
        Tap("ReadyUI.m_fightBtn", thenMs: 1500);
        Assert.Null(BattleControl.Inst.Fight);

        Player.Stage(32);
        Tap("ReadyUI.m_fightBtn", thenMs: 1500);
        Assert.NotNull(BattleControl.Inst.Fight);
    }

    [Fact]
    public void A_fight_continues_while_its_reports_fail_and_its_victory_can_be_reported_afterwards()
    {
        Tap("PhantomUI.m_challenge");
        Await<ReadyUI>();
        Tap("ReadyUI.m_fightBtn");
        // Locks the realms again, so that the server refuses the reports.
        Server.Change(Player.Uid, static account => account.SetStage(1));
        BattleControl.Inst.Skip();
        for (int pause = 0; pause < 3; pause++) ChooseBuff();
        Await<FightOverUI>();

        Player.Stage(32);
        Tap("FightOverUI.m_retry");
        Assert.Equal("win", Await<MapRewardUI>().m_resultState.SelectedPage);
        Assert.True(Server.World.ReadAccount(Player.Uid)!.ReadOnly<PhantomState>().stages[FirstStage].passed);
    }

    [Fact]
    public void A_dead_hero_gets_a_blessing_too_and_an_effect_that_removes_buffs_skips_it()
    {
        BeginSkipped();
        Await<PhantomBuffSelect>();
        var hero = Running.teams[(int)TeamSide.OwnSide].rolesProp[0];
        var blessing = Service.unselectedWeights[0].buffInfo;
        var normalBuff = new BuffInfo { Id = 1, Type = BuffType.Buff, IsToBeClear = true };
        hero.buffControl.buffs.Clear();
        hero.isDead = true;
        Running.GiveBuff(TeamSide.OwnSide, blessing);

        hero.Revive(100);
        hero.buffControl.AddBuff(normalBuff);
        // A count of 0 removes all.
        hero.buffControl.DeleteBuff(BuffType.Buff, count: 0);
        Assert.True(hero.buffControl.HaveBuff(blessing.Id));
        Assert.False(hero.buffControl.HaveBuff(normalBuff.Id));
    }

    [Fact]
    public void The_list_of_chosen_buffs_closes_when_the_fight_ends()
    {
        Tap("PhantomUI.m_challenge");
        Await<ReadyUI>();
        Tap("ReadyUI.m_fightBtn", thenMs: 1500);
        Tap("BattleUI.m_phantomBuffBtn");
        KillOwnHeroes(Running);
        Await<MapRewardUI>();
        Assert.Null(UIMgr.Ins.getView<PhantomStatusUI>());
    }

    [Fact]
    public void After_a_defeat_in_the_realm_of_a_camp_the_player_can_change_his_line_up_instead_of_choosing_it_again()
    {
        // Unlocks the realms of the camps. The screen then opens with today's.
        Player.Stage(60);
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Phantom);
        Wait(800);
        Tap("PhantomUI.m_challenge");
        var ready = Await<ReadyUI>();
        Assert.All(ready.selectUids, Assert.Empty);
        // Chooses the heroes automatically.
        Tap("ReadyUI.m_okformBtn");
        string[] lineUp = [.. ready.selectUids];
        Assert.Contains(lineUp, uid => uid.Length > 0);
        Tap("ReadyUI.m_fightBtn");
        // Confirms that fewer than five heroes fight.
        Tap("ccWindow.m_confirmBtn", thenMs: 1500);
        KillOwnHeroes(Running);
        Await<MapRewardUI>();
        Tap("MapRewardUI.m_jumpList.m_jumpList[0]");
        Assert.Equal(lineUp, Await<ReadyUI>().selectUids);
    }

    private static void KillOwnHeroes(Fight fight)
    {
        foreach (var hero in fight.teams[(int)TeamSide.OwnSide].rolesProp) hero.isDead = true;
    }

    /// <summary>Starts a fight and skips it. It still pauses after every third wave.</summary>
    private void BeginSkipped()
    {
        Tap("PhantomUI.m_challenge");
        Await<ReadyUI>();
        Finger.Tap(UiPath.Find("ReadyUI.m_fightBtn"));
        Host.Until(static () => BattleControl.Inst.Fight != null, 5000, "the fight");
        BattleControl.Inst.Skip();
    }

    private void ChooseBuff()
    {
        Await<PhantomBuffSelect>();
        Tap("PhantomBuffSelect.m_list[0]");
        Tap("PhantomBuffSelect.m_comfirm");
    }

    /// <summary>Waits until a screen has opened, and returns it.</summary>
    private T Await<T>() where T : UiComponent
    {
        Host.Until(UIMgr.Ins.isOpen<T>, 60_000, typeof(T).Name);
        Wait(1200);
        return UIMgr.Ins.getView<T>()!;
    }
}
