using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Summons, the room for heroes, and the places where heroes are chosen: line-ups and the hero picker.</summary>
public sealed class SummonTests : PlayerTest
{
    /// <summary>At this stage, all pools are unlocked.</summary>
    private const int Stage = 40;

    /// <summary>The most common hero of the game.</summary>
    private const int SkyScout = 10001;

    private static SummonUI Pools => UIMgr.Ins.getView<SummonUI>()!;

    private void OpenSummonScreen()
    {
        OpenHub();
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Summon);
        Host.Until(static () => UIMgr.Ins.isOpen<SummonUI>(), what: "the summon screen");
        Wait(600);
    }

    [Fact]
    public void The_hint_of_each_pool_names_the_right_stars_and_the_buttons_show_the_prices()
    {
        Player.Stage(Stage);
        OpenSummonScreen();
        mButton[] tabs = [Pools.m_nSummonTagBtn, Pools.m_hSummonTagBtn, Pools.m_fSummonTagBtn, Pools.m_cSummonTagBtn];
        foreach (var (tab, pool) in tabs.Zip(CfgMgr.inst.drawCfg.cfgData))
        {
            Tap(tab, thenMs: 600);
            var stars = CfgMgr.inst.rewardBoxCfg[pool.box].allRewards().ConvertAll(static hero => UsefulStuff.toRoleCfg(hero.id).star);
            Assert.Contains($"{stars.Min()}星~{stars.Max()}星", Pools.m_summonTip.text);
            // Ten summons cost ten times as much.
            Assert.Equal(($"{pool.num}", $"{pool.num}0"), (Pools.m_oneBtn.m_itemCount.text, Pools.m_tenBtn.m_itemCount.text));
        }
    }

    [Fact]
    public void A_common_hero_whom_the_player_has_already_is_shown_quickly()
    {
        foreach (var row in CfgMgr.inst.roleCfg.cfgData.Where(static row => row.IsHero)) Player.Hero(row.id);
        OpenSummonScreen();
        Tap(Pools.m_nSummonTagBtn);
        // The portal takes 3 seconds. The card appears immediately after it, and the hero a moment later.
        Tap(Pools.m_oneBtn, thenMs: 3100);
        Assert.True(UsefulStuff.toRoleCfg(NetworkMgr.inst.m_HttpResultItems![0].itemTypeId).Quality < RoleQuality.史诗,
            "The seed no longer draws a common hero.");
        Assert.True(UIMgr.Ins.isOpen<SummonResult>());
        Wait(350);
        // The camera belongs to the hero's own animation now, and the hero is the first child there.
        Assert.True(Camera.Main!.Object.Parent!.Children[0].Active);
    }

    [Fact]
    public void Opening_another_feature_during_a_summon_stops_the_animation_and_shows_the_town()
    {
        Player.Stage(Stage);
        OpenSummonScreen();
        float view = StartMgr.inst.mainCamera!.FieldOfView;
        Tap(Pools.m_oneBtn, thenMs: 4000);
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Sync);
        Wait(5000);
        Assert.False(UIMgr.Ins.isOpen<SummonResult>() || StartMgr.inst.isInSummonning);
        Assert.Equal((StartMgr.inst.mainCamera, view), (Camera.Main, StartMgr.inst.mainCamera.FieldOfView));
    }

    [Theory]
    // The buttons say 遣返 (dismiss heroes), 购买 (buy room) and 取消 (cancel).
    [InlineData(300, "遣返", "购买")]
    [InlineData(100, "取消", "遣返")]
    public void Without_room_for_new_heroes_more_room_is_offered_only_up_to_the_highest_limit(int highestLimit, string leftButton, string rightButton)
    {
        Player.Stage(Stage).Item(SummonStock.Row(SummonPools.High).item, 10);
        // A new player has room for 100 heroes.
        for (int i = 0; i < 95; i++) Player.Hero(SkyScout);
        OpenSummonScreen();
        NetworkMgr.inst.m_httpHeroLimit!.systemMax = highestLimit;
        Tap(Pools.m_tenBtn);
        var question = UIMgr.Ins.getView<ttWindow>()!;
        Assert.Equal((leftButton, rightButton), (question.m_cancelBtn.title, question.m_confirmBtn.title));
    }

    [Theory]
    [InlineData("common", 90, 15)]
    [InlineData("upgraded", 90, 0)]
    [InlineData("upgraded", 91, 15)]
    [InlineData("rare", 90, 0)]
    [InlineData("rare", 91, 15)]
    [InlineData("epic", 90, 0)]
    [InlineData("epic", 91, 15)]
    public void The_one_tap_dismissal_selects_rarer_heroes_only_without_room_for_ten_new_ones(string quality, int heroes, int chosen)
    {
        const int hunter = 30301, neZha = 10402;
        var (row, star) = quality switch
        {
            "common" => (SkyScout, 1),
            "upgraded" => (SkyScout, 4),
            "rare" => (hunter, 3),
            "epic" => (neZha, 4),
            _ => throw new ArgumentException(quality),
        };
        // There is room for 100 heroes, so 90 leave enough for a summon of ten. One tap selects up to 15 heroes.
        Player.Stage(Stage).Change(account =>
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
    public void Missing_tickets_are_offered_only_if_the_player_may_still_buy_as_many_today()
    {
        Player.Stage(Stage).Item(E_ITEM_EASY.gem, 5000).Item(SummonStock.Row(SummonPools.High).item, 0);
        OpenSummonScreen();
        Tap(Pools.m_tenBtn, thenMs: 600);
        Tap("ShopBuyUI.m_cancel", thenMs: 600);
        // After seven tickets, fewer than ten are left for today.
        Player.Await(static () => NetworkShop.inst.OnBuy((int)ShopType.department, ShopRules.SummonTicket, 7));
        Player.Item(SummonStock.Row(SummonPools.High).item, 0);
        UIMgr.Ins.CloseView<RewardUI>();
        Wait(600);
        Tap(Pools.m_tenBtn, thenMs: 600);
        ExpectText("今日可购买的高级召唤券不足");
        Assert.Equal((false, true), (UIMgr.Ins.isOpen<ShopBuyUI>(), UIMgr.Ins.isOpen<itemFromWindow>()));
    }

    [Fact]
    public void Without_a_server_a_summon_fails_and_shows_no_animation()
    {
        OpenSummonScreen();
        Server.Stop();
        Assert.False(Player.Await(static () => StartMgr.inst.startSummon(sCount: 1, isFree: true, SummonPools.High)));
        Assert.False(StartMgr.inst.isInSummonning);
    }

    [Fact]
    public void Without_a_server_a_changed_line_up_is_not_kept()
    {
        const int story = (int)E_BATTLE_STAGE.Story;
        string[] before = [.. NetworkMgr.inst.getFormation(story).Result.heros];
        Server.Stop();
        Assert.False(Player.Await(() => NetworkMgr.inst.CommitFormation(formID: 0, [before[0], "", "", "", ""], E_BATTLE_STAGE.Story)));
        Assert.Equal(before, NetworkMgr.inst.getFormation(story).Result.heros);
    }

    [Fact]
    public void The_next_fight_uses_the_saved_layout_of_the_line_up()
    {
        const int story = (int)E_BATTLE_STAGE.Story;
        var net = NetworkMgr.inst;
        Player.Stage(Stage).Team(level: 60);
        Assert.True(Player.Await(() => net.CommitFormation(formID: 1, [.. net.getFormation(story).Result.heros], E_BATTLE_STAGE.Story)));
        // Reads the line-ups from the server again.
        net.m_HttpFormationData!.Clear();
        Player.Await(net.GetAllFormation);
        OpenHub().close();
        StartMgr.inst.LoadBattleScene(CfgMgr.inst.mapCfg[Stage].scence, E_BATTLE_STAGE.Story);
        Host.Until(UIMgr.Ins.isOpen<ReadyUI>);
        Wait(2_000);
        Tap("ReadyUI.m_fightBtn", thenMs: 2_000);
        // The field has nine places, counted from 1. This is the second layout.
        var usedPlaces = BattleControl.Inst.teams[0].seats.Where(static seat => seat.role != null).Select(static seat => seat.seatId + 1);
        Assert.Equal([2, 4, 6, 7, 9], usedPlaces);
    }

    [Fact]
    public void The_text_about_extra_items_names_only_the_first_kind_and_its_sum()
    {
        static HttpResultItem Item(int id, int count) =>
            new() { itemType = (int)rewardItem.RewardType.道具1, itemTypeId = id, count = count };
        Assert.Equal("", SummonResult.DescribeExtra([]));
        Assert.Equal("此次召唤额外获得 金币X7",
            SummonResult.DescribeExtra([Item(E_ITEM_EASY.gold, 3), Item(E_ITEM_EASY.gem, 100), Item(E_ITEM_EASY.gold, 4)]));
    }

    /// <param name="touchSwitch">Whether heroes can be selected at all.</param>
    /// <param name="deadSelected">Whether dead heroes can be selected.</param>
    /// <param name="chosen">The row of the selected hero after taps on the first and second row; -1 for none.</param>
    [Theory]
    [InlineData(true, true, 1)]
    [InlineData(true, false, 0)]
    [InlineData(false, true, -1)]
    public void The_hero_picker_selects_one_hero_and_a_dead_one_only_if_allowed(bool touchSwitch, bool deadSelected, int chosen)
    {
        var roster = new RosterWithDeadHero([.. HeroOrder.StrongestFirst(NetworkMgr.inst.m_httpRoleInfo!)]);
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
        // The list is filled up with empty cards.
        Assert.Equal(14, select.m_herolist1.numItems);
        Assert.DoesNotContain(roster.Heroes[1].id, select.oneKeyHeros());
    }

    /// <summary>The second hero is dead.</summary>
    private sealed record RosterWithDeadHero(List<HttpRoleInfo> Heroes) : IBattleRoster
    {
        public (float Hp, float MaxHp, bool IsAlive)? StatusOf(string uid) => uid == Heroes[1].id ? (0, 10, false) : (5, 10, true);
    }
}
