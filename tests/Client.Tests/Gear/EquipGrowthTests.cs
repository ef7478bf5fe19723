using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>
/// The growth screen for a piece of gear: feeding it for more stars, ranks, and remaking. Costs and experience come from the tables "equipLv" and
/// "item".
/// </summary>
public sealed class EquipGrowthTests : PlayerTest
{
    /// <summary>Weapons of the grades 2, 3 and 5. The helmet and the armour of the same grade are the next two rows.</summary>
    private const int TinSword = 5, DaggerAxe = 9, StarSpear = 17;

    /// <summary>Stones that give experience to a piece: 50, 200 and 1000 each.</summary>
    private const int SmallStone = E_ITEM_EASY.equipExp1, LargeStone = E_ITEM_EASY.equipExp2, BrightStone = E_ITEM_EASY.equipExp3;

    private const int ChangE = 10401;

    /// <summary>At this stage, all ways to improve gear are unlocked.</summary>
    private const int Stage = 50;

    public EquipGrowthTests() => Player.Stage(Stage).Item(E_ITEM_EASY.gold, 1_000_000);

    private static NetworkMgr Net => NetworkMgr.inst;
    private static EquipGrowthUI Screen => UIMgr.Ins.getView<EquipGrowthUI>()!;
    private static HttpEquipInfo Shown => Screen.m_equipInfo.m_httpInfo;

    /// <summary>
    /// The records of the pieces that are selected as material. m_EquipResList is everything that can be fed, and m_EquipCountList says how many of
    /// each are selected.
    /// </summary>
    private static HttpEquipInfo[] ChosenPieces =>
        [.. Screen.m_EquipResList.Where(static (_, i) => Screen.m_EquipCountList[i] > 0).OfType<HttpEquipInfo>()];

    [Theory]
    [InlineData(1)]
    [InlineData(3)]
    public void A_piece_that_gains_a_star_is_separated_from_its_stack_and_stays_on_the_screen(int stack)
    {
        Player.Gear(TinSword, stack).Item(SmallStone, 4);
        Open(TinSword);
        // The piece on the screen can't be fed to itself.
        Assert.Equal(stack - 1, Screen.m_EquipResList.OfType<HttpEquipInfo>().Single(piece => piece.equipmentId == TinSword).count);
        // The first star needs 30 experience. One small stone gives 50 for 250 gold, so 20 are left for the next star.
        Tap(Screen.m_okSelectBtn);
        Assert.Equal(("50/30", 250L), (Screen.m_expProText.text, Screen.upstarNeedGold));
        Tap(Screen.m_upstarBtn);
        Assert.Equal((1, 20, true), (Shown.star, Shown.exp, Shown.id.Length > 0));
        Assert.Equal((4L - 1, 1_000_000L - 250), (Net.getItemCount(SmallStone), Net.getItemCount(E_ITEM_EASY.gold)));
    }

    [Fact]
    public void Material_is_limited_to_the_highest_star_and_stays_selected_when_feeding_fails()
    {
        // Three large stones are enough for the highest star of the rank. They cost 3000 gold, one more than the player has.
        Player.Gear(TinSword).Item(LargeStone, 9).Item(E_ITEM_EASY.gold, 2999);
        Open(TinSword);
        for (int i = 0; i < 4; i++) Tap("EquipGrowthUI.m_equipList[0].m_addBtn", thenMs: 50);
        ExpectText("经验已满！");
        Assert.Equal((3, 3L), (Screen.m_EquipCountList[0], ((itemChooseCell)Screen.m_equipList.ChildAt(0)).selectCount));
        Tap(Screen.m_upstarBtn);
        Assert.True(UIMgr.Ins.isOpen<itemFromWindow>());
        UIMgr.Ins.CloseView<itemFromWindow>();

        Tap("EquipGrowthUI.m_equipList[0].m_reduceBtn");
        Server.Stop();
        Tap(Screen.m_upstarBtn);
        Assert.Equal((2, 0), (Screen.m_EquipCountList[0], Shown.star));
    }

    [Fact]
    public void The_one_tap_selection_takes_no_better_gear_and_none_that_a_fighter_needs()
    {
        // Every new player has the two wooden pieces.
        const int woodenSword = 1, woodenHelmet = 2, tinHelmet = TinSword + 1, tinArmour = TinSword + 2;
        // The fighter gets a weapon and a helmet, but no armour.
        string fighter = AddFighter(ChangE);
        Player.Gear(DaggerAxe).Gear(DaggerAxe + 1);
        Assert.True(Player.Await(() => Net.okUseEquip(fighter)));
        Player.Gear(TinSword).Gear(tinHelmet).Gear(tinArmour).Gear(StarSpear);
        OpenWornPiece(fighter, slot: 1);
        int[] Chosen() => [.. ChosenPieces.Select(static piece => piece.equipmentId).Order()];
        Tap(Screen.m_okSelectBtn);
        Assert.Equal([woodenSword, woodenHelmet, TinSword, tinHelmet], Chosen());
        Tap(Screen.m_upstarBtn);
        Assert.Equal((1, "normal"), (Shown.star, Screen.m_upstarTagBtn.m_rednewState.SelectedPage));
        Tap(Screen.m_okSelectBtn);
        Assert.Empty(Chosen());
        ExpectText("没有可以一键选择的材料");
        // With two more, there are three pieces of armour. The fighter needs only one of them.
        Player.Gear(tinArmour, 2);
        Tap(Screen.m_okSelectBtn);
        Assert.Equal([tinArmour], Chosen());
        Assert.Equal(2, Screen.m_EquipCountList.Sum());
    }

    /// <summary>Each piece of the highest grades is exclusive to one of many heroes, so the right one is hard to get again.</summary>
    [Fact]
    public void The_one_tap_selection_takes_no_gear_exclusive_to_a_fighter_and_no_copy_for_a_rank()
    {
        const int thunderbird = 10501, pagodaKing = 10502, nineTails = 20501;
        string fighter = AddFighter(thunderbird);
        Player.Gear(StarSpear).Gear(StarSpear + 1);
        MakeExclusiveTo(pagodaKing, pagodaKing);
        Assert.True(Player.Await(() => Net.okUseEquip(fighter)));
        Player.Gear(StarSpear, 3);
        MakeExclusiveTo(thunderbird, pagodaKing, nineTails);
        OpenWornPiece(fighter, slot: 2);
        Tap(Screen.m_okSelectBtn);
        // Two plain pieces (0), and the spear that is exclusive to neither the fighter nor the hero of the worn one.
        Assert.Equal([0, 0, nineTails], ChosenPieces.Select(static piece => piece.exclusive));

        // Changes the exclusive pieces that nobody wears, one for each of these heroes.
        void MakeExclusiveTo(params int[] heroes) => Player.Change(account =>
        {
            string[] free = [.. account.Gear.Where(static piece => piece is { exclusive: > 0, heroId: "" }).Select(static piece => piece.id)];
            foreach (var (uid, hero) in free.Zip(heroes)) account.Gear.Find(uid)!.exclusive = hero;
        });
    }

    // Feeding the piece with stars costs 4320 gold, together with the two plain pieces that are selected in both cases.
    [Theory]
    [InlineData(4319, 0)]
    [InlineData(4320, 3)]
    public void A_piece_with_stars_is_selected_only_if_the_player_has_the_gold_to_feed_it(int gold, int stars)
    {
        string fighter = AddFighter(ChangE);
        Player.Gear(DaggerAxe);
        Assert.True(Player.Await(() => Net.okUseEquip(fighter)));
        Player.Item(E_ITEM_EASY.gold, gold).Change(static account => account.AddUpgradedGear(TinSword));
        OpenWornPiece(fighter, slot: 1);
        Tap(Screen.m_okSelectBtn);
        Tap(Screen.m_upstarBtn);
        Assert.Equal((stars, false, "normal"), (Shown.star, UIMgr.Ins.isOpen<itemFromWindow>(), Screen.m_upstarTagBtn.m_rednewState.SelectedPage));
    }

    [Fact]
    public void For_the_last_star_only_the_missing_experience_is_selected()
    {
        string fighter = AddFighter(ChangE);
        Player.Gear(DaggerAxe);
        Assert.True(Player.Await(() => Net.okUseEquip(fighter)));
        string worn = Net.getRoleInfo(fighter)!.equipment[0];
        // The fifth star is the last one of the rank. It needs 300 experience, so only one small stone is missing.
        Player.Item(SmallStone, 9).Change(account =>
        {
            account.AddUpgradedGear(TinSword);
            var piece = account.Gear.Find(worn)!;
            (piece.star, piece.exp) = (4, 250);
        });
        OpenWornPiece(fighter, slot: 1);
        Tap(Screen.m_okSelectBtn);
        Assert.Equal("300/300", Screen.m_expProText.text);
        // Most of the experience in a piece with stars would be lost.
        Player.Item(SmallStone, 0);
        Tap(Screen.m_okSelectBtn);
        Assert.DoesNotContain(ChosenPieces, static piece => piece.star > 0);
        Assert.Equal("red", Screen.m_upstarTagBtn.m_rednewState.SelectedPage);
        // The bright stone would be selected too, and feeding it costs more gold than the player has.
        Player.Item(BrightStone, 1).Item(E_ITEM_EASY.gold, 7000);
        Assert.Equal("normal", Screen.m_upstarTagBtn.m_rednewState.SelectedPage);
    }

    [Fact]
    public void A_rank_costs_a_copy_and_the_last_rank_shows_no_costs()
    {
        Player.Gear(DaggerAxe).Change(static account => account.AddUpgradedGear(DaggerAxe));
        Open(DaggerAxe);
        Assert.Equal((0, "red"), (Shown.star, Screen.m_uprankTagBtn.m_rednewState.SelectedPage));
        Tap(Screen.m_okSelectBtn);
        Assert.DoesNotContain(ChosenPieces, static piece => piece.equipmentId == DaggerAxe);
        Tap(Screen.m_uprankTagBtn);
        Assert.True(Screen.m_rankEquipCell.m_red.visible);
        Tap(Screen.m_uprankBtn, thenMs: 100);
        ExpectText("没有足够的升阶材料");
        Tap(Screen.m_rankEquipCell);
        Tap("SelectEquipUI.m_equipList[0].m_equipBtn");
        Tap(Screen.m_uprankBtn);
        // The player gets back the experience that was fed to the copy, as small stones, and the gold that it cost.
        Assert.Equal([(E_ITEM_EASY.equipExp1, 18L), (E_ITEM_EASY.gold, 7200L)],
            UIMgr.Ins.getView<RewardUI>()!.rewardList.Select(line => (line.itemTypeId, line.count)));
        Assert.Equal(1, Net.m_httpEquipInfo!.Single(piece => piece.equipmentId == DaggerAxe).advance);
        Assert.True(Screen.m_maxRankText.visible && !Screen.m_rankCostRoot.visible);
    }

    [Fact]
    public void Feeding_a_piece_with_a_rank_needs_the_players_consent()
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
    public void A_double_tap_buys_only_one_rank()
    {
        const int firstRankItem = E_ITEM_EASY.equipRank1, secondRankItem = E_ITEM_EASY.equipRank2;
        Player.Gear(StarSpear).Item(firstRankItem, 1).Item(secondRankItem, 1);
        Open(StarSpear);
        Tap(Screen.m_uprankTagBtn);
        // The second way to pay for a rank: with an item in place of a copy.
        Tap(Screen.m_rankNikeBtn2);
        Tap(Screen.m_uprankBtn, thenMs: 100);
        Tap(Screen.m_uprankBtn);
        Assert.Equal((1, 0L, 1L), (Shown.advance, Net.getItemCount(firstRankItem), Net.getItemCount(secondRankItem)));
    }

    [Fact]
    public void A_remake_can_be_discarded_or_saved_and_makes_the_new_hero_stronger()
    {
        const int randomCoin = E_ITEM_EASY.equipRemakeRnd, choiceCoin = E_ITEM_EASY.equipRemakeChoose;
        Player.Gear(StarSpear).Item(randomCoin, 2).Item(choiceCoin, 1);
        Open(StarSpear);
        int firstHero = Shown.exclusive;
        Tap(Screen.m_remakeTagBtn);
        Tap(Screen.m_remakeBtn);
        Assert.DoesNotContain(Shown.newExclusive, (int[])[0, firstHero]);
        Tap(Screen.m_cancelBtn);
        Assert.Equal((firstHero, 0), (Shown.exclusive, Shown.newExclusive));

        // Closing the list of heroes costs nothing, even if a hero was selected.
        Tap(Screen.m_chooseCoinCell);
        Tap(Screen.m_remakeBtn);
        Tap("SelectHeroCfgUI.m_heroList[0]");
        Tap("SelectHeroCfgUI.m_closeBtn");
        Assert.Equal(1, Net.getItemCount(choiceCoin));

        Tap(Screen.m_remakeBtn);
        var offered = UIMgr.Ins.getView<SelectHeroCfgUI>()!.roleCfgs;
        Assert.All(offered, static hero => Assert.True(hero is { IsHero: true, star: >= 5 }));
        int row = offered.FindIndex(hero => hero.id != firstHero);
        Tap($"SelectHeroCfgUI.m_heroList[{row}]");
        Tap("SelectHeroCfgUI.m_okBtn");
        string wearer = Player.Hero(offered[row].id);
        Player.Await(() => Net.useEquip(Shown, wearer));
        double attack = Screen.m_equipInfo.prop1!.propNum, power = new RoleInfo(Net.getRoleInfo(wearer)!).roleCE;
        Tap(Screen.m_confirmBtn);
        // The hero to whom a piece is exclusive gets 30 percent more from it.
        Assert.Equal(1.3, Screen.m_equipInfo.prop1!.propNum / attack, precision: 3);
        var hero = Net.getRoleInfo(wearer)!;
        Assert.True(hero.CE > power);
        // The server computes the same combat power as the client.
        Assert.Equal(new RoleInfo(hero).roleCE, hero.CE, tolerance: 1.0);

        // Another remake would take this bonus away from the hero.
        Player.Item(randomCoin, 2);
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

    /// <summary>Adds a hero, and makes him the only one in the story's line-up.</summary>
    private string AddFighter(int heroId)
    {
        string fighter = Player.Hero(heroId);
        Assert.True(Player.Await(() => Net.CommitFormation(formID: 0, [fighter, "", "", "", ""], E_BATTLE_STAGE.Story)));
        return fighter;
    }

    /// <summary>Opens the growth screen for the piece that a hero wears in this slot, counted from 1.</summary>
    private void OpenWornPiece(string hero, int slot)
    {
        var piece = Net.m_httpEquipInfoDic![Net.getRoleInfo(hero)!.equipment[slot - 1]];
        UIMgr.Ins.OpenView<EquipGrowthUI>(view => view.onOpened(new EquipInfo(piece)));
        Wait(600);
    }

    /// <summary>Opens the growth screen for a piece that nobody wears, as a player does it.</summary>
    private void Open(int row)
    {
        UIMgr.Ins.openDialog<EquipInfoUI>(view => view.onOpened(Net.m_httpEquipInfo!.Find(piece => piece.equipmentId == row)!));
        Wait(600);
        Tap("EquipInfoUI.m_growthBtn");
    }
}
