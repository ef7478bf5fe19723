using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>The growth road, the milestones of the story, the divine beasts and the free gold.</summary>
public sealed class RoadTests : PlayerTest
{
    /// <summary>The item for the levels of the first beast.</summary>
    private const int BeastEgg = 271;

    private static NetworkMgr Net => NetworkMgr.inst;

    [Fact]
    public void A_rank_makes_all_heroes_stronger_and_the_last_one_gives_its_reward_with_the_last_task()
    {
        Player.Stage(20).Change(static account => account.Part<GrowRoad>().info.Tasks.ForEach(static task => task.rewarded = true));
        int Attack() => new RoleInfo(Net.m_httpRoleInfo![0]).totalAtk;
        int oldAttack = Attack();
        Assert.True(Player.Await(Net.UpgradeGrowRank));
        Assert.True(Attack() > oldAttack);

        // Now the last rank, whose third task asks for summons.
        Player.Change(static account =>
        {
            var road = account.Part<GrowRoad>().info;
            road.rank_id = 12;
            road.Tasks = [new() { id = 534, rewarded = true }, new() { id = 535, rewarded = true }, new() { id = 536 }];
            account.CountForTasks(E_TASK_TARGET.Summon, 2000);
        });
        long gems = Net.getItemCount(E_ITEM_EASY.gem);
        Assert.True(Player.Await(static () => Net.ClaimGrowTask(536)));
        // A rank gives 100 gems times its number.
        Assert.Equal(gems + 1200, Net.getItemCount(E_ITEM_EASY.gem));
        Assert.True(Player.Await(Net.ClaimGrowDaily));
        Assert.False(Player.Await(GrowRoadRules.HasSomethingToClaim));
        Assert.False(UIMgr.Ins.openDialog<GrowUI>().m_uprankBtn.IsShown);
    }

    [Fact]
    public void The_tasks_of_the_first_rank_can_be_done_where_their_buttons_lead()
    {
        Player.Stage(20).Team(60).Await(NetworkIntegral.inst.Reload);
        OpenHub();
        Wait(600);
        Tap("StartUI.m_growBtn");
        // The third task asks for a fight in the arena.
        Tap("GrowUI.m_rankTask3.m_enterBtn", thenMs: 2_500);
        Tap("IntegralView.m_integrals[0].m_challenge", thenMs: 1_500);
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Road);
        Wait(1_500);
        string[] buttons = ["m_rankTask1.m_claimBtn", "m_rankTask2.m_claimBtn", "m_rankTask3.m_claimBtn", "m_uprankBtn"];
        foreach (string button in buttons)
        {
            Tap("GrowUI." + button);
            UIMgr.Ins.CloseView<RewardUI>();
            Wait(600);
        }
        Assert.Equal(2, Net.m_httpGrowRoadInfo!.rank_id);
    }

    [Fact]
    public void At_midnight_the_daily_gifts_get_red_dots_in_an_open_hub()
    {
        // The second task is completed from the start. Unless it is claimed, it lights the dot too.
        Player.Stage(14).Change(static account => account.Part<GrowRoad>().info.Tasks[1].rewarded = true);
        Assert.True(Player.Await(Net.ClaimGrowDaily));
        while (Net.m_httpRentInfos![0].left > 0) Assert.True(Player.Await(static () => Net.claimRentReward(rentType: 1)));
        UIMgr.Ins.CloseView<RewardUI>();
        var hub = OpenHub();
        (string Road, bool Rent) Dots() => (hub.m_growBtn.m_rednewState.SelectedPage, hub.m_rentRed.visible);
        Wait(1_000);
        Assert.Equal(("normal", false), Dots());
        Player.PassTime(TimeSpan.FromDays(1));
        Wait(2_000);
        Assert.Equal(("red", true), Dots());
    }

    [Fact]
    public void A_milestone_has_a_red_dot_until_it_is_claimed_and_its_other_button_leads_to_the_map()
    {
        Player.Stage(7);
        var button = OpenHub().m_mapUI.m_customButton;
        Tap("StartUI.m_storyBtn", thenMs: 1_500);
        Assert.Equal("red", button.m_status.SelectedPage);
        Tap(button);
        Tap("CustomsUI.m_list[0].m_receiveBtn");
        Tap("CustomsUI.m_list[0].m_enterBtn");
        Assert.Equal((false, "normal"), (UIMgr.Ins.isOpen<CustomsUI>(), button.m_status.SelectedPage));
        Tap("StartUI.m_mapUI.m_afkBtn");
        Assert.True(UIMgr.Ins.isOpen<AfkInfoUI>());
    }

    [Fact]
    public void Rent_and_quick_claims_are_refused_while_they_are_locked()
    {
        Assert.False(Player.Await(static () => Net.claimRentReward(rentType: 1)));
        Assert.Null(Player.Await(Net.ClaimQuickReward));
    }

    [Fact]
    public void A_beast_wakes_when_its_three_tasks_are_claimed_and_its_levels_raise_the_combat_power()
    {
        Player.Stage(40).Team(60).Change(static account =>
        {
            // All tasks but the first are claimed already.
            foreach (var task in account.Part<BeastState>().beasts[0].Tasks.Skip(1)) task.rewarded = true;
        });
        var screen = UIMgr.Ins.OpenView<BeastUI>();
        Wait(600);
        Tap("BeastUI.m_taskList[0].m_claimBtn");
        UIMgr.Ins.CloseView<RewardUI>();
        Assert.Equal(("growth", "1"), (screen.m_bState.SelectedPage, screen.m_levelText.text));

        int power = Net.UserCE;
        Player.Item(E_ITEM_EASY.gold, 1_000_000).Item(BeastEgg, 0);
        Tap(screen.m_upgradeBtn);
        // Without eggs, a window shows where to win some.
        Assert.Equal("1", screen.m_levelText.text);
        UIMgr.Ins.CloseView<itemFromWindow>();
        Player.Item(BeastEgg, 100);
        Tap(screen.m_upgradeBtn);
        Assert.Equal("2", screen.m_levelText.text);
        Assert.True(Net.UserCE > power);
    }

    [Fact]
    public void The_strongest_beast_joins_fights_until_the_player_removes_it()
    {
        // Only the second beast is awake.
        Player.Stage(40).Team(60).Change(static account => account.Part<BeastState>().beasts[1].level = 1).Await(Net.getBeastInfo);
        // This setting was saved on the same computer by a player with the same id in another world. In this world, the beast isn't awake yet.
        Preferences.SetInt("battleBeast" + Player.Uid, 3);
        OpenHub();
        EnterStoryFight();
        Tap("ReadyUI.m_beastSelect.m_beastSelectBtn");
        Tap("ReadyUI.m_beastSelect.m_beastLine.m_beastBtn1");
        ExpectText("神兽尚未解锁");
        Assert.Equal(2, UIMgr.Ins.getView<ReadyUI>()!.selectBeastId);
        // A tap on the beast that is chosen removes it.
        Tap("ReadyUI.m_beastSelect.m_beastLine.m_beastBtn2");
        Tap("ReadyUI.m_returnBtn", thenMs: 2_000);

        EnterStoryFight();
        Assert.Equal(0, UIMgr.Ins.getView<ReadyUI>()!.selectBeastId);
        Tap("ReadyUI.m_beastSelect.m_beastSelectBtn");
        // A double tap chooses it too.
        Tap("ReadyUI.m_beastSelect.m_beastLine.m_beastBtn2", thenMs: 100);
        Tap("ReadyUI.m_beastSelect.m_beastLine.m_beastBtn2");
        Tap("ReadyUI.m_fightBtn", thenMs: 4_000);
        // At the beginning of the fight, the beast gives all five heroes a buff.
        const int BuffOfSecondBeast = 902100;
        Assert.Equal(5, BattleControl.Inst.Fight!.rolesProp.Count(static fighter => fighter.buffControl.HaveBuff(BuffOfSecondBeast)));
    }

    private void EnterStoryFight()
    {
        UIMgr.Ins.CloseView<StartUI>();
        StartMgr.inst.LoadBattleScene(CfgMgr.inst.mapCfg[40].scence, E_BATTLE_STAGE.Story);
        Host.Until(UIMgr.Ins.isOpen<ReadyUI>);
        Wait(2_000);
    }
}
