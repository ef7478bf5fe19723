using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

public sealed class EquipGrowthTests : PlayerTest
{
    private const int TinSword = 5, DaggerAxe = 9, StarSpear = 17;

    public EquipGrowthTests() => Player.Stage(50).Item(E_ITEM_EASY.gold, 1_000_000);

    private static NetworkMgr Net => NetworkMgr.inst;
    private static EquipGrowthUI Screen => UIMgr.Ins.getView<EquipGrowthUI>()!;
    private static HttpEquipInfo Shown => Screen.m_equipInfo.m_httpInfo;

    [Theory]
    [InlineData(1)]
    [InlineData(3)]
    public void A_fed_piece_leaves_its_stack_and_the_screen_follows_it(int stack)
    {
        Player.Gear(TinSword, stack).Item(217, 4);
        Open(TinSword);
        Assert.Equal(stack - 1, Screen.m_EquipResList.OfType<HttpEquipInfo>().Single(piece => piece.equipmentId == TinSword).count);
        Tap(Screen.m_okSelectBtn);
        Assert.Equal(("50/30", 250L), (Screen.m_expProText.text, Screen.upstarNeedGold));
        Tap(Screen.m_upstarBtn);
        Assert.Equal((1, 20, true), (Shown.star, Shown.exp, Shown.id.Length > 0));
        Assert.Equal((3L, 999_750L), (Net.getItemCount(217), Net.getItemCount(E_ITEM_EASY.gold)));
    }

    [Fact]
    public void Material_stops_at_the_cap_and_outlasts_lacking_gold_and_a_lost_server()
    {
        Player.Gear(TinSword).Item(218, 9).Item(E_ITEM_EASY.gold, 2999);
        Open(TinSword);
        for (int i = 0; i < 4; i++) Tap("EquipGrowthUI.m_equipList[0].m_addBtn", 50);
        ExpectText("经验已满！");
        Assert.Equal((3, 3L), (Screen.m_EquipCountList[0], ((itemChooseCell)Screen.m_equipList.ChildAt(0)).selectCount));
        Tap(Screen.m_upstarBtn);
        Assert.True(UIMgr.Ins.isOpen<itemFromWindow>());
        UIMgr.Ins.CloseView<itemFromWindow>();

        Tap("EquipGrowthUI.m_equipList[0].m_reduceBtn");
        Server.Stop();
        Screen.upstarBtnOnClick();
        Wait(600);
        Assert.Equal((2, 0), (Screen.m_EquipCountList[0], Shown.star));
    }

    [Fact]
    public void One_tap_feeds_nothing_that_is_better_or_that_a_fighter_lacks()
    {
        const int tinHelmet = TinSword + 1, tinArmour = TinSword + 2;
        string fighter = Player.Hero(10401);
        Assert.True(Player.Await(() => Net.CommitFormation(0, [fighter, "", "", "", ""], E_BATTLE_STAGE.Story)));
        Player.Gear(DaggerAxe).Gear(DaggerAxe + 1);
        Assert.True(Player.Await(() => Net.okUseEquip(fighter)));
        Player.Gear(TinSword).Gear(tinHelmet).Gear(tinArmour).Gear(StarSpear);
        UIMgr.Ins.OpenView<EquipGrowthUI>(view => view.onOpened(new EquipInfo(Net.m_httpEquipInfoDic![Net.getRoleInfo(fighter)!.equipment[0]])));
        Wait(600);
        int[] Chosen() => [.. Screen.m_EquipResList.Zip(Screen.m_EquipCountList).Where(static entry => entry.Second > 0)
            .Select(static entry => ((HttpEquipInfo)entry.First).equipmentId).Order()];
        Tap(Screen.m_okSelectBtn);
        Assert.Equal([1, 2, TinSword, tinHelmet], Chosen());
        Tap(Screen.m_upstarBtn);
        Assert.Equal((1, "normal"), (Shown.star, Screen.m_upstarTagBtn.m_rednewState.SelectedPage));
        Tap(Screen.m_okSelectBtn);
        Assert.Empty(Chosen());
        ExpectText("没有可以一键选择的材料");
        // One is enough for the fighter.
        Player.Gear(tinArmour, 2);
        Tap(Screen.m_okSelectBtn);
        Assert.Equal([tinArmour], Chosen());
        Assert.Equal(2, Screen.m_EquipCountList.Sum());
    }

    /// <summary>The best gear favours one of many heroes, so neither his own piece nor a copy for a rank is easily found again.</summary>
    [Fact]
    public void One_tap_leaves_the_best_gear_to_whom_it_favours_and_to_its_copies()
    {
        const int fighter = 10501, stranger = 10502, other = 20501;
        string uid = Player.Hero(fighter);
        Assert.True(Player.Await(() => Net.CommitFormation(0, [uid, "", "", "", ""], E_BATTLE_STAGE.Story)));
        Player.Gear(StarSpear).Gear(StarSpear + 1);
        Favour(stranger, stranger);
        Assert.True(Player.Await(() => Net.okUseEquip(uid)));
        Player.Gear(StarSpear, 3);
        Favour(fighter, stranger, other);
        UIMgr.Ins.OpenView<EquipGrowthUI>(view => view.onOpened(new EquipInfo(Net.m_httpEquipInfoDic![Net.getRoleInfo(uid)!.equipment[1]])));
        Wait(600);
        Tap(Screen.m_okSelectBtn);
        Assert.Equal([0, 0, other], Screen.m_EquipResList.Zip(Screen.m_EquipCountList).Where(static entry => entry.Second > 0)
            .Select(static entry => ((HttpEquipInfo)entry.First).exclusive));

        void Favour(params int[] heroes) => Player.Change(account =>
        {
            string[] free = [.. account.Gear.Where(static piece => piece is { exclusive: > 0, heroId: "" }).Select(static piece => piece.id)];
            foreach (var (uid, hero) in free.Zip(heroes)) account.Gear.Find(uid)!.exclusive = hero;
        });
    }

    [Theory]
    [InlineData(3000, 0)]
    [InlineData(4320, 3)]
    public void One_tap_and_the_dot_mean_a_fed_piece_only_with_the_gold_for_it(int gold, int stars)
    {
        string fighter = Player.Hero(10401);
        Assert.True(Player.Await(() => Net.CommitFormation(0, [fighter, "", "", "", ""], E_BATTLE_STAGE.Story)));
        Player.Gear(DaggerAxe);
        Assert.True(Player.Await(() => Net.okUseEquip(fighter)));
        Player.Item(E_ITEM_EASY.gold, gold).Change(static account => account.AddFedPiece(TinSword));
        UIMgr.Ins.OpenView<EquipGrowthUI>(view => view.onOpened(new EquipInfo(Net.m_httpEquipInfoDic![Net.getRoleInfo(fighter)!.equipment[0]])));
        Wait(600);
        // Two plain pieces are there from the start.
        Tap(Screen.m_okSelectBtn);
        Tap(Screen.m_upstarBtn);
        Assert.Equal((stars, false, "normal"), (Shown.star, UIMgr.Ins.isOpen<itemFromWindow>(), Screen.m_upstarTagBtn.m_rednewState.SelectedPage));
    }

    [Fact]
    public void One_tap_takes_only_what_the_star_lacks_and_no_fed_piece_that_would_be_lost_beyond_the_last_one()
    {
        const int bright = 219;
        string fighter = Player.Hero(10401);
        Assert.True(Player.Await(() => Net.CommitFormation(0, [fighter, "", "", "", ""], E_BATTLE_STAGE.Story)));
        Player.Gear(DaggerAxe);
        Assert.True(Player.Await(() => Net.okUseEquip(fighter)));
        string worn = Net.getRoleInfo(fighter)!.equipment[0];
        Player.Item(217, 9).Change(account =>
        {
            account.AddFedPiece(TinSword);
            var piece = account.Gear.Find(worn)!;
            (piece.star, piece.exp) = (4, 250);
        });
        UIMgr.Ins.OpenView<EquipGrowthUI>(view => view.onOpened(new EquipInfo(Net.m_httpEquipInfoDic![worn])));
        Wait(600);
        Tap(Screen.m_okSelectBtn);
        Assert.Equal("300/300", Screen.m_expProText.text);
        Player.Item(217, 0);
        Tap(Screen.m_okSelectBtn);
        Assert.DoesNotContain(Screen.m_EquipResList.Zip(Screen.m_EquipCountList), static entry => entry is (HttpEquipInfo { star: > 0 }, > 0));
        Assert.Equal("red", Screen.m_upstarTagBtn.m_rednewState.SelectedPage);
        // One tap would use this item too, and that costs more than the gold he has.
        Player.Item(bright, 1).Item(E_ITEM_EASY.gold, 7000);
        Assert.Equal("normal", Screen.m_upstarTagBtn.m_rednewState.SelectedPage);
    }

    [Fact]
    public void A_rank_is_paid_with_a_copy_and_the_last_one_asks_for_nothing()
    {
        Player.Gear(DaggerAxe).Change(static account => account.AddFedPiece(DaggerAxe));
        Open(DaggerAxe);
        Assert.Equal((0, "red"), (Shown.star, Screen.m_uprankTagBtn.m_rednewState.SelectedPage));
        Tap(Screen.m_okSelectBtn);
        Assert.DoesNotContain(Screen.m_EquipResList.Zip(Screen.m_EquipCountList), static entry => entry is (HttpEquipInfo { equipmentId: DaggerAxe }, > 0));
        Tap(Screen.m_uprankTagBtn);
        Assert.True(Screen.m_rankEquipCell.m_red.visible);
        Tap(Screen.m_uprankBtn, 100);
        ExpectText("没有足够的进阶道具");
        Tap(Screen.m_rankEquipCell);
        Tap("SelectEquipUI.m_equipList[0].m_equipBtn");
        Tap(Screen.m_uprankBtn);
        // The experience in the copy is shown as it is given back.
        Assert.Equal([(E_ITEM_EASY.equipExp1, 18L), (E_ITEM_EASY.gold, 7200L)],
            UIMgr.Ins.getView<RewardUI>()!.rewardList.Select(line => (line.itemTypeId, line.count)));
        Assert.Equal(1, Net.m_httpEquipInfo!.Single(piece => piece.equipmentId == DaggerAxe).advance);
        Assert.True(Screen.m_maxRankText.visible && !Screen.m_rankCostRoot.visible);
    }

    [Fact]
    public void Feeding_a_ranked_piece_is_asked_about()
    {
        Player.Gear(TinSword).Change(static account =>
            account.Gear.Add("ranked", new() { id = "ranked", equipmentId = DaggerAxe, position = 1, count = 1, advance = 1 }));
        Open(TinSword);
        Screen.addBtnOnClick(Screen.m_EquipResList.FindIndex(static material => material is HttpEquipInfo { id: "ranked" }));
        Tap(Screen.m_upstarBtn);
        ExpectText("材料里有升过阶的装备");
        Tap("ccWindow.m_cancelBtn");
        Assert.True(Net.m_httpEquipInfoDic!.ContainsKey("ranked"));
        Tap(Screen.m_upstarBtn);
        Tap("ccWindow.m_confirmBtn");
        Assert.False(Net.m_httpEquipInfoDic!.ContainsKey("ranked"));
    }

    [Fact]
    public void A_rank_is_paid_with_its_item_once_on_a_double_tap()
    {
        Player.Gear(StarSpear).Item(222, 1).Item(223, 1);
        Open(StarSpear);
        Tap(Screen.m_uprankTagBtn);
        Tap(Screen.m_rankNikeBtn2);
        Tap(Screen.m_uprankBtn, 100);
        Tap(Screen.m_uprankBtn);
        Assert.Equal((1, 0L, 1L), (Shown.advance, Net.getItemCount(222), Net.getItemCount(223)));
    }

    [Fact]
    public void A_remake_is_dropped_or_kept_and_the_chosen_hero_gains_by_it()
    {
        Player.Gear(StarSpear).Item(228, 2).Item(231, 1);
        Open(StarSpear);
        int born = Shown.exclusive;
        Tap(Screen.m_remakeTagBtn);
        Tap(Screen.m_remakeBtn);
        Assert.DoesNotContain(Shown.newExclusive, (int[])[0, born]);
        Tap(Screen.m_cancelBtn);
        Assert.Equal((born, 0), (Shown.exclusive, Shown.newExclusive));

        Tap(Screen.m_chooseCoinCell);
        Tap(Screen.m_remakeBtn);
        Tap("SelectHeroCfgUI.m_heroList[0]");
        Tap("SelectHeroCfgUI.m_closeBtn");
        Assert.Equal(1, Net.getItemCount(231));

        Tap(Screen.m_remakeBtn);
        var offered = UIMgr.Ins.getView<SelectHeroCfgUI>()!.roleCfgs;
        Assert.All(offered, hero => Assert.True(hero is { IsHero: true, star: >= 5 }));
        int row = offered.FindIndex(hero => hero.id != born);
        Tap($"SelectHeroCfgUI.m_heroList[{row}]");
        Tap("SelectHeroCfgUI.m_okBtn");
        string wearer = Player.Hero(offered[row].id);
        Player.Await(() => Net.useEquip(Shown, wearer));
        double attack = Screen.m_equipInfo.prop1!.propNum, power = new RoleInfo(Net.getRoleInfo(wearer)!).roleCE;
        Tap(Screen.m_confirmBtn);
        Assert.Equal(1.3, Screen.m_equipInfo.prop1!.propNum / attack, 3);
        var hero = Net.getRoleInfo(wearer)!;
        Assert.True(hero.CE > power);
        Assert.Equal(new RoleInfo(hero).roleCE, hero.CE, 1.0);

        // Choosing another hero instead would cost him that.
        Player.Item(228, 2);
        Tap(Screen.m_remakeBtn);
        Tap(Screen.m_confirmBtn);
        ExpectText("会失去这件装备的专属加成");
        Tap("ccWindow.m_cancelBtn");
        Assert.Equal(hero.heroId, Shown.exclusive);
    }

    [Fact]
    public void The_screen_closes_when_its_piece_is_gone()
    {
        Player.Gear(StarSpear);
        Open(StarSpear);
        string uid = Shown.id;
        Player.Change(account => account.Gear.Remove(uid));
        Assert.False(UIMgr.Ins.isOpen<EquipGrowthUI>());
    }

    private void Open(int row)
    {
        UIMgr.Ins.openDialog<EquipInfoUI>(view => view.onOpened(Net.m_httpEquipInfo!.Find(piece => piece.equipmentId == row)!));
        Wait(600);
        Tap("EquipInfoUI.m_growthBtn");
    }
}
