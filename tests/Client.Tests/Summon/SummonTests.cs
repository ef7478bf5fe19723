using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class SummonTests : PlayerTest
{
    private static SummonUI Pools => UIMgr.Ins.getView<SummonUI>()!;

    private void EnterHall()
    {
        OpenHub();
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Summon);
        Host.Until(static () => UIMgr.Ins.isOpen<SummonUI>(), what: "the summon screen");
        Wait(600);
    }

    [Fact]
    public void Each_pool_holds_the_stars_that_its_tip_names_and_shows_what_one_and_ten_cost()
    {
        Player.Stage(40);
        EnterHall();
        mButton[] tabs = [Pools.m_nSummonTagBtn, Pools.m_hSummonTagBtn, Pools.m_fSummonTagBtn, Pools.m_cSummonTagBtn];
        foreach (var (tab, pool) in tabs.Zip(CfgMgr.inst.drawCfg.cfgData))
        {
            Tap(tab, thenMs: 600);
            var stars = CfgMgr.inst.rewardBoxCfg[pool.box].allRewards().ConvertAll(static hero => UsefulStuff.toRoleCfg(hero.id).star);
            Assert.Contains($"{stars.Min()}星~{stars.Max()}星", Pools.m_summonTip.text);
            Assert.Equal(($"{pool.num}", $"{pool.num}0"), (Pools.m_oneBtn.m_itemCount.text, Pools.m_tenBtn.m_itemCount.text));
        }
    }

    [Fact]
    public void A_known_common_hero_is_on_his_stage_almost_with_his_card()
    {
        foreach (var row in CfgMgr.inst.roleCfg.cfgData.Where(static row => row.IsHero)) Player.Hero(row.id);
        EnterHall();
        Tap(Pools.m_nSummonTagBtn);
        Tap(Pools.m_oneBtn, thenMs: 3100);
        Assert.True(UsefulStuff.toRoleCfg(NetworkMgr.inst.m_HttpResultItems![0].itemTypeId).Quality < RoleQuality.史诗,
            "The seed no longer draws a common hero.");
        Assert.True(UIMgr.Ins.isOpen<SummonResult>());
        Wait(350);
        Assert.True(Camera.Main!.Object.Parent!.Children[0].Active);
    }

    [Fact]
    public void A_jump_in_the_middle_of_a_reveal_ends_it_and_gives_the_town_back()
    {
        Player.Stage(40);
        EnterHall();
        float view = StartMgr.inst.mainCamera!.FieldOfView;
        Tap(Pools.m_oneBtn, thenMs: 4000);
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Sync);
        Wait(5000);
        Assert.False(UIMgr.Ins.isOpen<SummonResult>() || StartMgr.inst.isInSummonning);
        Assert.Equal((StartMgr.inst.mainCamera, view), (Camera.Main, StartMgr.inst.mainCamera.FieldOfView));
    }

    [Theory]
    [InlineData(300, "遣返", "购买")]
    [InlineData(100, "取消", "遣返")]
    public void A_full_house_is_sold_more_room_only_while_there_is_some(int most, string left, string right)
    {
        Player.Stage(40).Item(SummonStock.Row(SummonPools.High).item, 10);
        for (int i = 0; i < 95; i++) Player.Hero(10001);
        EnterHall();
        NetworkMgr.inst.m_httpHeroLimit!.systemMax = most;
        Tap(Pools.m_tenBtn);
        var question = UIMgr.Ins.getView<ttWindow>()!;
        Assert.Equal((left, right), (question.m_cancelBtn.title, question.m_confirmBtn.title));
    }

    [Theory]
    [InlineData("common", 90, 15)]
    [InlineData("rare", 90, 0)]
    [InlineData("rare", 91, 15)]
    [InlineData("epic", 90, 0)]
    [InlineData("epic", 91, 15)]
    public void One_tap_dismisses_rarer_heroes_only_where_ten_draws_have_no_room(string quality, int heroes, int chosen)
    {
        var (row, star) = quality switch { "common" => (10001, 1), "rare" => (30301, 3), _ => (10402, 4) };
        Player.Stage(40).Change(account =>
        {
            while (account.Heroes.Count < heroes) account.AddHero(row, star);
        });
        var hall = UIMgr.Ins.OpenView<HeroMgrUI>();
        Wait(600);
        Tap(hall.m_okSelectBtn);
        Assert.Equal(chosen, hall.selectUids.Count);
        Tap(hall.m_deleteBtn);
        if (quality == "epic" && chosen > 0) ExpectText("含有史诗以上的英雄,是否确认遣返？");
    }

    [Fact]
    public void Ten_draws_offer_the_missing_tickets_only_where_so_many_may_still_be_bought_today()
    {
        Player.Stage(40).Item(E_ITEM_EASY.gem, 5000).Item(SummonStock.Row(SummonPools.High).item, 0);
        EnterHall();
        Tap(Pools.m_tenBtn, thenMs: 600);
        Tap("ShopBuyUI.m_cancel", thenMs: 600);
        Player.Await(static () => NetworkShop.inst.OnBuy((int)ShopType.department, ShopRules.SummonTicket, 7));
        Player.Item(SummonStock.Row(SummonPools.High).item, 0);
        UIMgr.Ins.CloseView<RewardUI>();
        Wait(600);
        Tap(Pools.m_tenBtn, thenMs: 600);
        ExpectText("今日可购买的高级召唤券不足");
        Assert.Equal((false, true), (UIMgr.Ins.isOpen<ShopBuyUI>(), UIMgr.Ins.isOpen<itemFromWindow>()));
    }

    [Fact]
    public void Without_a_server_nothing_is_revealed()
    {
        EnterHall();
        Server.Stop();
        Assert.False(Player.Await(static () => StartMgr.inst.startSummon(1, isFree: true, SummonPools.High)));
        Assert.False(StartMgr.inst.isInSummonning);
    }

    [Fact]
    public void Without_a_server_the_editor_keeps_the_stored_line_up()
    {
        string[] before = [.. NetworkMgr.inst.getFormation(1).Result.heros];
        Server.Stop();
        Assert.False(Player.Await(() => NetworkMgr.inst.CommitFormation(0, [before[0], "", "", "", ""], E_BATTLE_STAGE.Story)));
        Assert.Equal(before, NetworkMgr.inst.getFormation(1).Result.heros);
    }

    [Fact]
    public void A_saved_layout_is_that_of_the_next_fight_also_when_read_anew()
    {
        var net = NetworkMgr.inst;
        Player.Stage(40).Team(60);
        Assert.True(Player.Await(() => net.CommitFormation(1, [.. net.getFormation(1).Result.heros], E_BATTLE_STAGE.Story)));
        net.m_HttpFormationData!.Clear();
        Player.Await(net.GetAllFormation);
        OpenHub().close();
        StartMgr.inst.LoadBattleScene(CfgMgr.inst.mapCfg[40].scence, E_BATTLE_STAGE.Story);
        Host.Until(UIMgr.Ins.isOpen<ReadyUI>);
        Wait(2_000);
        Tap("ReadyUI.m_fightBtn", 2_000);
        var seats = BattleControl.Inst.teams[0].seats.Where(static seat => seat.role != null).Select(static seat => seat.seatId + 1);
        Assert.Equal([2, 4, 6, 7, 9], seats);
    }

    [Fact]
    public void Only_the_first_kind_of_extra_item_is_named_with_its_sum()
    {
        static HttpResultItem Item(int id, int count) => new() { itemType = 1, itemTypeId = id, count = count };
        Assert.Equal("", SummonResult.DescribeExtra([]));
        Assert.Equal("此次召唤额外获得 金币X7", SummonResult.DescribeExtra([Item(1, 3), Item(2, 100), Item(1, 4)]));
    }

    [Theory]
    [InlineData(true, true, 1)]
    [InlineData(true, false, 0)]
    [InlineData(false, true, -1)]
    public void The_double_picker_picks_one_and_the_fallen_only_where_it_may(bool touchSwitch, bool deadSelected, int chosen)
    {
        var roster = new SecondHasFallen([.. HeroOrder.StrongestFirst(NetworkMgr.inst.m_httpRoleInfo!)]);
        var select = heroSelectDouble.CreateInstance();
        UiRoot.Ins.AddChild(select);
        (select.Picker.IsSingle, select.Picker.touchSwitch, select.Picker.deadSelected) = (true, touchSwitch, deadSelected);
        select.init(roster);
        foreach (int row in (int[])[0, 1])
        {
            var box = select.m_herolist1.ChildAt(row).CanvasBox;
            Finger.Tap(new System.Numerics.Vector2(box.MidX, box.MidY));
        }
        Assert.Equal(roster.Heroes.ElementAtOrDefault(chosen), select.ChosenHero);
        Assert.Equal(14, select.m_herolist1.numItems);
        Assert.DoesNotContain(roster.Heroes[1].id, select.oneKeyHeros());
    }

    private sealed record SecondHasFallen(List<HttpRoleInfo> Heroes) : IBattleRoster
    {
        public (float Hp, float MaxHp, bool IsAlive)? StatusOf(string uid) => uid == Heroes[1].id ? (0, 10, false) : (5, 10, true);
    }
}
