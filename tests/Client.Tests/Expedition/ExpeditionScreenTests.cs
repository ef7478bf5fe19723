using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// The expedition ("explore") on the player's screen: its map, the dialogs of its nodes, and its fights. A run is one visit to the maze.
/// </summary>
public sealed class ExpeditionScreenTests : PlayerTest
{
    /// <summary>The ids of two buffs in "blessings.txt".</summary>
    private const int Blessing = 5101, OtherBlessing = 5102;

    private static NetworkExplore Service => NetworkExplore.inst;
    private static ExploreUI Map => ExploreUI.inst!;
    private static ExploreMapInfo FirstNode => Service.exploreInfo!.map[0][0];

    [Fact]
    public void Both_sides_keep_their_health_from_a_lost_fight_to_the_next()
    {
        OpenMap();
        var team = Service.httpRoleInfos.OrderByDescending(hero => hero.CE).Take(5).ToList();
        // Only one hero is alive, with 5% of his health.
        Player.ChangeRun((state, _) =>
        {
            foreach (var hero in team.Skip(1)) state.health[hero.id] = 0;
            state.health[team[0].id] = .05;
            state.blessings.Add(Blessing);
        });
        ToFormation(FirstNode.id);
        var ownHero = Assert.Single(BattleControl.Inst.teams[(int)TeamSide.OwnSide].Roles);
        Assert.Equal(.05, ownHero.build.Hp!.Value / ownHero.build.Stats[PropType.MaxHp], tolerance: .005);
        var result = Fight();
        Assert.Contains(Blessing, result.Fighters[0].Build.Buffs);
        Assert.False(result.IsWin);

        Player.Await(() => Service.OnChooseMap(NetworkExplore.MapId, isRefresh: true));
        Wait(600);
        Assert.False(Service.statusInfosDictionary[team[0].id].alive);
        // Only a victory lets the player choose a buff.
        Assert.False(UIMgr.Ins.isOpen<ExploreBuffSelect>());
        ToFormation(FirstNode.id);
        Assert.Empty(BattleControl.Inst.teams[(int)TeamSide.OwnSide].Roles);
        // The server stores whole numbers.
        var livingEnemies = result.Fighters.Where(fighter => fighter is { Side: TeamSide.OtherSide, IsAlive: true });
        var healthAfterFight = livingEnemies.Select(enemy => (float?)(int)enemy.Hp);
        Assert.Equal(healthAfterFight, BattleControl.Inst.teams[(int)TeamSide.OtherSide].Roles.Select(enemy => enemy.build.Hp));
    }

    [Fact]
    public void After_a_defeat_the_player_is_told_which_item_revives_the_party()
    {
        OpenMap();
        // Only one hero is alive, with 1% of his health.
        Player.ChangeRun((state, account) =>
        {
            foreach (var hero in account.Heroes.Skip(1)) state.health[hero.id] = 0;
            state.health[account.Heroes.First().id] = .01;
        });
        ToFormation(FirstNode.id);
        // Chooses the heroes automatically.
        Tap("ReadyUI.m_okformBtn");
        Fight(atResult: static () => ExpectText("冒险商店里的还魂铃，能让全员站起来"));
        Assert.Equal("用还魂铃救人，或等新的迷城", Map.m_hint.text);
        ToFormation(FirstNode.id);
        Tap("ReadyUI.m_okformBtn");
        ExpectText("没有能上阵的英雄");
        Tap("ReadyUI.m_returnBtn", thenMs: 2000);

        Player.Item(ExpeditionRules.ReviveItem, 1);
        Tap(Map.m_partner);
        Tap("ExploreUI.m_dialogBox[0].m_revive");
        Assert.Equal("先把这里的事办完", Map.m_hint.text);
    }

    [Fact]
    public void If_no_hero_is_dead_the_player_is_asked_before_the_revival_item_is_used()
    {
        OpenMap();
        Player.Item(ExpeditionRules.ReviveItem, 1);
        Player.ChangeRun((state, account) => state.health[account.Heroes.First().id] = .9);
        Tap(Map.m_partner);
        Tap("ExploreUI.m_dialogBox[0].m_revive");
        Tap("ccWindow.m_cancelBtn");
        Assert.Equal(1, NetworkMgr.inst.getItemCount(ExpeditionRules.ReviveItem));
        Tap("ExploreUI.m_dialogBox[0].m_revive");
        Tap("ccWindow.m_confirmBtn");
        Assert.Equal(0, NetworkMgr.inst.getItemCount(ExpeditionRules.ReviveItem));
    }

    [Fact]
    public void A_rescued_hero_fights_for_the_party_and_a_victory_over_the_boss_ends_the_run()
    {
        OpenMap();
        Tap(ExpeditionSetup.CellOf(Player.StandBefore(ExploreMapType.Camo))); // a camp with captured heroes
        Tap("ExploreUI.m_dialogBox[0].m_list[0]");
        Tap("ExploreUI.m_dialogBox[0].m_rescue");
        string rescued = Service.exploreInfo!.hireHeros[0].heroInfo.id;
        // The strength of the enemies depends on the player's heroes when he first sees them. So his heroes get stronger only after that.
        int boss = Player.StandBefore(ExploreMapType.Boss);
        Player.ChangeRun((_, account) => account.SetTeam(100));
        Player.Await(async () =>
        {
            var stored = await NetworkMgr.inst.getFormation((int)E_BATTLE_STAGE.Explore);
            string[] heroesWithRescued = [.. stored.heros[..4], rescued];
            await NetworkMgr.inst.saveFormation(formID: 0, heroesWithRescued, (int)E_BATTLE_STAGE.Explore);
        });
        ToFormation(boss);
        Assert.Contains(Fight().Fighters, fighter => fighter.Build.Info!.m_httpInfo?.id == rescued);
        ExpectText("迷城已通关");
        Tap(Map.m_closeButton);
        ExpectText("100%");
        Assert.Equal(E_BATTLE_STAGE.None, StartMgr.inst.stage);
    }

    [Fact]
    public void If_the_server_refuses_a_move_the_party_stays_at_its_node_and_the_dialog_stays_open()
    {
        OpenMap();
        int hospital = Player.StandBefore(ExploreMapType.Hospital);
        int nodeBefore = Service.exploreInfo!.curMapNodeId;
        Tap(ExpeditionSetup.CellOf(hospital));
        // On the server, the party is at the start again, from where it can't reach the hospital.
        Player.Change(account => account.Part<ExpeditionState>().run!.curMapNodeId = 0);
        Tap("ExploreUI.m_dialogBox[0].m_blessing");
        ExpectText("现在去不了那里");
        Assert.Equal(nodeBefore, Service.exploreInfo.curMapNodeId);
        Assert.DoesNotContain("各路大神已为你回复生命值。", UiReader.Texts());
        Assert.True(Map.m_dialogBox.ChildAt(0).touchable);
    }

    [Fact]
    public void A_new_day_closes_a_dialog_only_if_a_new_run_has_begun()
    {
        OpenMap();
        Tap(ExpeditionSetup.CellOf(FirstNode.id));
        var dialog = Map.m_dialogBox.ChildAt(0);
        PassDays(1);
        Assert.Same(dialog, Map.m_dialogBox.ChildAt(0));
        Assert.False(dialog.IsDisposed);
        // A run lasts three days.
        PassDays(3);
        Assert.True(dialog.IsDisposed);

        void PassDays(int days)
        {
            int today = ServerCalendar.inst.Today;
            Server.Advance(TimeSpan.FromDays(days));
            Wait(5000);
            Assert.Equal(today + days, ServerCalendar.inst.Today);
        }
    }

    [Fact]
    public void Without_the_server_the_player_can_close_the_choice_of_a_buff_and_is_asked_again_later()
    {
        OpenMap();
        // After a victory, the map asks the player to choose a buff.
        Player.Report(FirstNode);
        Map.RefreshList();
        Wait(600);
        Tap("ExploreBuffSelect.m_list[0]");
        Server.Stop();
        Tap("ExploreBuffSelect.m_comfirm");
        Tap("ExploreBuffSelect.m_later");
        Tap(ExpeditionSetup.CellOf(FirstNode.id));
        Assert.True(UIMgr.Ins.isOpen<ExploreBuffSelect>());
        Server.StartAgain();
    }

    [Fact]
    public void Heroes_whom_the_player_gains_or_loses_during_a_run_join_or_leave_the_party()
    {
        OpenMap();
        string lostHero = Service.httpRoleInfos.MinBy(hero => hero.CE)!.id;
        string newHero = Player.Hero(10402);
        Player.Change(account => account.Heroes.Remove(lostHero));
        Player.Await(Service.GetHeroStatus);
        Assert.Contains(Service.httpRoleInfos, hero => hero.id == newHero);
        Assert.DoesNotContain(Service.httpRoleInfos, hero => hero.id == lostHero);
    }

    [Fact]
    public void The_list_of_buffs_shows_twelve_on_a_page_and_the_next_one_on_a_second_page()
    {
        OpenMap();
        Player.ChangeRun((state, _) => state.blessings = [.. Enumerable.Repeat(Blessing, 12), OtherBlessing]);
        Tap(Map.m_buff);
        var screen = (ExploreBuffs)Map.m_dialogBox.ChildAt(0);
        // The list is at its left end: on the first page.
        Assert.Equal("Left", screen.m_turnLeft.m_arrowStatus.SelectedPage);
        // A swipe to the left turns the page.
        var listBox = screen.m_list.CanvasBox;
        Finger.Drag(new System.Numerics.Vector2(listBox.Right - 40, listBox.MidY), new(-450, 0));
        Wait(1000);
        Assert.Equal("Right", screen.m_turnLeft.m_arrowStatus.SelectedPage);
        Tap("ExploreUI.m_dialogBox[0].m_list[12]");
        Assert.Equal(BattleTables.Current.Buff(OtherBlessing)!.name, screen.m_buffName.text);
    }

    private void OpenMap()
    {
        Player.Stage(40).Team(40);
        UIMgr.Ins.OpenView<ExploreUI>();
        Wait(600);
    }

    /// <summary>Opens the dialog of a guarded node, and from there the formation screen.</summary>
    private void ToFormation(int nodeId)
    {
        Tap(ExpeditionSetup.CellOf(nodeId));
        Tap("ExploreUI.m_dialogBox[0].m_open", thenMs: 3000);
    }

    /// <summary>Starts the fight on the formation screen, skips it, and returns to the map.</summary>
    /// <param name="atResult">Called while the result screen is open.</param>
    private FightResult Fight(Action? atResult = null)
    {
        Tap("ReadyUI.m_fightBtn");
        // With empty positions, the game asks whether to fight all the same.
        if (UIMgr.Ins.isOpen<ccWindow>()) Tap("ccWindow.m_confirmBtn");
        var fight = BattleControl.Inst.Fight!;
        BattleControl.Inst.Skip();
        Wait(8000);
        atResult?.Invoke();
        Tap("MapRewardUI.m_okBtn", thenMs: 1500);
        return fight.Result!;
    }
}
