using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class ExpeditionScreenTests : PlayerTest
{
    private static NetworkExplore Service => NetworkExplore.inst;
    private static ExploreUI Map => ExploreUI.inst!;
    private static ExploreMapInfo First => Service.exploreInfo!.map[0][0];

    [Fact]
    public void Both_sides_take_their_wounds_from_a_lost_fight_into_the_next()
    {
        OpenMap();
        var team = Service.httpRoleInfos.OrderByDescending(hero => hero.CE).Take(5).ToList();
        Player.ChangeRun((state, _) =>
        {
            foreach (var hero in team.Skip(1)) state.health[hero.id] = 0;
            state.health[team[0].id] = .05;
            state.blessings.Add(5101);
        });
        ToFormation(First.id);
        var own = Assert.Single(BattleControl.Inst.teams[0].Roles);
        Assert.Equal(.05, own.build.Hp!.Value / own.build.Stats[PropType.MaxHp], .005);
        var result = Fight();
        Assert.Contains(5101, result.Fighters[0].Build.Buffs);
        Assert.False(result.IsWin);

        Player.Await(() => Service.OnChooseMap(NetworkExplore.MapId, true));
        Wait(600);
        Assert.False(Service.statusInfosDictionary[team[0].id].alive);
        Assert.False(UIMgr.Ins.isOpen<ExploreBuffSelect>());
        ToFormation(First.id);
        Assert.Empty(BattleControl.Inst.teams[0].Roles);
        Assert.Equal(result.Fighters.Where(fighter => fighter is { Side: TeamSide.OtherSide, IsAlive: true })
            .Select(fighter => (float?)(int)fighter.Hp),
            BattleControl.Inst.teams[1].Roles.Select(role => role.build.Hp));
    }

    [Fact]
    public void After_a_defeat_the_player_reads_what_brings_the_fallen_back()
    {
        OpenMap();
        Player.ChangeRun((state, account) =>
        {
            foreach (var hero in account.Heroes.Skip(1)) state.health[hero.id] = 0;
            state.health[account.Heroes.First().id] = .01;
        });
        ToFormation(First.id);
        Tap("ReadyUI.m_okformBtn");
        Fight(atResult: static () => ExpectText("冒险商店里的还魂铃，能让全员站起来"));
        Assert.Equal("用还魂铃救人，或等新的迷城", Map.m_hint.text);
        ToFormation(First.id);
        Tap("ReadyUI.m_okformBtn");
        ExpectText("没有能上阵的英雄");
        Tap("ReadyUI.m_returnBtn", 2000);

        Player.Item(ExpeditionRules.ReviveItem, 1);
        Tap(Map.m_partner);
        Tap("ExploreUI.m_dialogBox[0].m_revive");
        Assert.Equal("先把这里的事办完", Map.m_hint.text);
    }

    [Fact]
    public void A_bell_goes_for_scratches_only_after_a_question()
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
    public void A_rescued_hero_fights_and_the_beaten_boss_ends_the_run()
    {
        OpenMap();
        Tap(ExpeditionSetup.CellOf(Player.StandBefore(ExploreMapType.Camo)));
        Tap("ExploreUI.m_dialogBox[0].m_list[0]");
        Tap("ExploreUI.m_dialogBox[0].m_rescue");
        string rescued = Service.exploreInfo!.hireHeros[0].heroInfo.id;
        // The player sees the boss before his heroes get stronger.
        int boss = Player.StandBefore(ExploreMapType.Boss);
        Player.ChangeRun((_, account) => account.SetTeam(100));
        Player.Await(async () =>
        {
            var stored = await NetworkMgr.inst.getFormation((int)E_BATTLE_STAGE.Explore);
            await NetworkMgr.inst.saveFormation(0, [.. stored.heros[..4], rescued], (int)E_BATTLE_STAGE.Explore);
        });
        ToFormation(boss);
        Assert.Contains(Fight().Fighters, fighter => fighter.Build.Info!.m_httpInfo?.id == rescued);
        ExpectText("迷城已通关");
        Tap(Map.m_closeButton);
        ExpectText("100%");
        Assert.Equal(E_BATTLE_STAGE.None, StartMgr.inst.stage);
    }

    [Fact]
    public void A_move_that_fails_leaves_the_party_where_it_stood_and_the_dialog_open()
    {
        OpenMap();
        int hospital = Player.StandBefore(ExploreMapType.Hospital), before = Service.exploreInfo!.curMapNodeId;
        Tap(ExpeditionSetup.CellOf(hospital));
        Player.Change(account => account.Part<ExpeditionState>().run!.curMapNodeId = 0);
        Tap("ExploreUI.m_dialogBox[0].m_blessing");
        ExpectText("现在去不了那里");
        Assert.Equal(before, Service.exploreInfo.curMapNodeId);
        Assert.DoesNotContain("各路大神已为你回复生命值。", UiReader.Texts());
        Assert.True(Map.m_dialogBox.ChildAt(0).touchable);
    }

    [Fact]
    public void A_new_day_closes_a_dialog_only_when_the_run_is_another_one()
    {
        OpenMap();
        Tap(ExpeditionSetup.CellOf(First.id));
        var dialog = Map.m_dialogBox.ChildAt(0);
        BeginDay(1);
        Assert.Same(dialog, Map.m_dialogBox.ChildAt(0));
        Assert.False(dialog.IsDisposed);
        // The run has ended by then.
        BeginDay(3);
        Assert.True(dialog.IsDisposed);

        void BeginDay(int days)
        {
            int today = ServerCalendar.inst.Today;
            Server.Advance(TimeSpan.FromDays(days));
            Wait(5000);
            Assert.Equal(today + days, ServerCalendar.inst.Today);
        }
    }

    [Fact]
    public void Without_the_server_the_choice_of_a_blessing_can_wait()
    {
        OpenMap();
        Player.Report(First);
        Map.RefreshList();
        Wait(600);
        Tap("ExploreBuffSelect.m_list[0]");
        Server.Stop();
        Tap("ExploreBuffSelect.m_comfirm");
        Tap("ExploreBuffSelect.m_later");
        Tap(ExpeditionSetup.CellOf(First.id));
        Assert.True(UIMgr.Ins.isOpen<ExploreBuffSelect>());
        Server.StartAgain();
    }

    [Fact]
    public void The_roster_follows_the_heroes_who_come_and_go()
    {
        OpenMap();
        string gone = Service.httpRoleInfos.MinBy(hero => hero.CE)!.id, come = Player.Hero(10402);
        Player.Change(account => account.Heroes.Remove(gone));
        Player.Await(Service.GetHeroStatus);
        Assert.Equal([come], Service.httpRoleInfos.Select(hero => hero.id).Intersect([gone, come]));
    }

    [Fact]
    public void The_thirteenth_blessing_lies_on_a_second_page()
    {
        OpenMap();
        Player.ChangeRun((state, _) => state.blessings = [.. Enumerable.Repeat(5101, 12), 5102]);
        Tap(Map.m_buff);
        var screen = (ExploreBuffs)Map.m_dialogBox.ChildAt(0);
        Assert.Equal("Left", screen.m_turnLeft.m_arrowStatus.SelectedPage);
        Finger.Drag(new System.Numerics.Vector2(screen.m_list.CanvasBox.Right - 40, screen.m_list.CanvasBox.MidY), new(-450, 0));
        Wait(1000);
        Assert.Equal("Right", screen.m_turnLeft.m_arrowStatus.SelectedPage);
        Tap("ExploreUI.m_dialogBox[0].m_list[12]");
        Assert.Equal(BattleTables.Current.Buff(5102)!.name, screen.m_buffName.text);
    }

    private void OpenMap()
    {
        Player.Stage(40).Team(40);
        UIMgr.Ins.OpenView<ExploreUI>();
        Wait(600);
    }

    private void ToFormation(int nodeId)
    {
        Tap(ExpeditionSetup.CellOf(nodeId));
        Tap("ExploreUI.m_dialogBox[0].m_open", thenMs: 3000);
    }

    /// <summary>From the formation screen to the map again.</summary>
    private FightResult Fight(Action? atResult = null)
    {
        Tap("ReadyUI.m_fightBtn");
        if (UIMgr.Ins.isOpen<ccWindow>()) Tap("ccWindow.m_confirmBtn");
        var fight = BattleControl.Inst.Fight!;
        BattleControl.Inst.Skip();
        Wait(8000);
        atResult?.Invoke();
        Tap("MapRewardUI.m_okBtn", thenMs: 1500);
        return fight.Result!;
    }
}
