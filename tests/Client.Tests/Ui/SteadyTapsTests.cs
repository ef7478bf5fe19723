using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The player keeps tapping at the same place, while a button that costs something appears there.</summary>
public sealed class SteadyTapsTests : PlayerTest
{
    /// <summary>A piece of equipment.</summary>
    private const int StarSpear = 17;
    /// <summary>The free fights in the arena on each day.</summary>
    private const int FreeChallenges = 5;

    private static readonly int SummonTicket = SummonStock.Row(SummonPools.High).item;

    private static NetworkMgr Net => NetworkMgr.inst;

    /// <param name="target">The button to tap, named after what its first tap leads to.</param>
    /// <param name="pace">The milliseconds between two taps.</param>
    [Theory]
    [InlineData("ten summons", 400)]
    [InlineData("ten summons", 1100)]
    [InlineData("a task that needs 召唤", 300)]
    [InlineData("a task that needs 竞技场", 900)]
    [InlineData("free challenges", 700)]
    [InlineData("free dispatch tasks", 500)]
    [InlineData("free goods", 1100)]
    [InlineData("a higher rank", 900)]
    public void A_player_who_keeps_tapping_pays_nothing_more_until_he_pauses(string target, double pace)
    {
        Player.Stage(75).Team(level: 60).Item(E_ITEM_EASY.gem, 9000).Item(E_ITEM_EASY.gold, 90_000_000);
        Player.Item(SummonTicket, 100).Item(ArenaRules.Ticket, 50);
        OpenHub();
        var (button, currency, amountLeft) = Begin(target);
        var place = TouchSimulator.PlaceOn(button);
        for (double ms = 0; ms < 60_000; ms += pace)
        {
            Finger.Tap(place);
            // The tap itself takes 50 ms.
            Wait(pace - 50);
        }
        Assert.Equal(amountLeft, Net.getItemCount(currency));
        // In the arena, there may still be free fights.
        for (int i = 0; i <= FreeChallenges; i++)
        {
            Wait(1200);
            Finger.Tap(place);
            Wait(1000);
        }
        Assert.True(Net.getItemCount(currency) < amountLeft);
    }

    [Fact]
    public void Free_fights_need_no_pause_between_the_taps()
    {
        Player.Stage(75).Team(level: 60);
        OpenHub();
        var place = TouchSimulator.PlaceOn(Begin("free challenges").Button);
        for (int i = 0; i < FreeChallenges; i++)
        {
            Finger.Tap(place);
            Wait(350);
        }
        Assert.Equal(0, NetworkIntegral.inst.selfChallengeInfo.freeChallengeCount);
    }

    [Fact]
    public void A_player_who_keeps_tapping_while_the_server_is_slow_pays_once()
    {
        Player.Stage(75).Team(level: 60).Item(E_ITEM_EASY.gem, 9000);
        OpenHub();
        var place = TouchSimulator.PlaceOn(Begin("free goods").Button);
        // Taps several times, and returns how many gems this has cost.
        long PaidFor(int taps)
        {
            long before = Net.getItemCount(E_ITEM_EASY.gem);
            for (int i = 0; i < taps; i++)
            {
                Finger.Tap(place);
                Wait(400);
            }
            return before - Net.getItemCount(E_ITEM_EASY.gem);
        }

        // At first, refreshing the goods is free.
        while (PaidFor(taps: 1) == 0) Wait(1200);
        Wait(1200);
        long price = PaidFor(taps: 1);
        // These taps hit nothing, but the player hasn't paused: so the next five cost nothing either.
        using (UiRoot.Ins.BlockTouches("a slow answer")) PaidFor(taps: 3);
        Assert.True(price > 0);
        Assert.Equal(0, PaidFor(taps: 5));
        Wait(1200);
        Assert.True(PaidFor(taps: 1) > 0);
    }

    /// <param name="earlyTaps">The number of taps while the battle loads.</param>
    /// <param name="firstMs">The milliseconds until the player taps 开始战斗 (start the fight), which has appeared under his finger.</param>
    /// <param name="secondMs">The milliseconds until he taps it again, because nothing has happened.</param>
    [Theory]
    [InlineData(0, 300, 500)]
    [InlineData(0, 600, 700)]
    [InlineData(0, 1000, 400)]
    [InlineData(3, 600, 700)]
    public void A_boss_fight_begins_with_the_second_tap_on_its_new_button(int earlyTaps, double firstMs, double secondMs)
    {
        Player.Stage(75).Team(level: 60);
        OpenHub();
        Jump(E_SYSTEM_TYPE.WorldBoss);
        var place = TouchSimulator.PlaceOn(UiPath.Find("BossUI.m_startChallenge"));
        Finger.Tap(place);
        for (int i = 0; i < earlyTaps; i++) Finger.Tap(place);
        Assert.False(UIMgr.Ins.isOpen<ReadyUI>());
        Host.Until(UIMgr.Ins.isOpen<ReadyUI>, 20_000, "the formation screen");
        Wait(firstMs);
        Finger.Tap(place);
        Wait(secondMs);
        Assert.True(UIMgr.Ins.isOpen<ReadyUI>());
        Finger.Tap(place);
        Wait(600);
        Assert.False(UIMgr.Ins.isOpen<ReadyUI>());
    }

    /// <summary>
    /// Opens the screen of a case. Returns the button to tap, the currency that its costly taps need, and the amount of that currency
    /// that must be left while the player keeps tapping.
    /// </summary>
    private (UiObject Button, int Currency, long AmountLeft) Begin(string target)
    {
        switch (target)
        {
            case "ten summons":
                Jump(E_SYSTEM_TYPE.Summon);
                Tap("SummonUI.m_tenBtn", thenMs: 2500);
                Tap("SummonUI.m_skipBtn", thenMs: 6000);
                // Of the 100 tickets, these summons and their first repetition need ten each.
                return (UiPath.Find("SummonResult.m_againBtn"), SummonTicket, 80);
            case "free challenges":
                Jump(E_SYSTEM_TYPE.JJC);
                return (UiPath.Find("IntegralView.m_integrals[0].m_challenge"), ArenaRules.Ticket, 50);
            case "free dispatch tasks":
                Player.Await(NetworkSearch.inst.GetAllTask);
                // Without the questions that are asked before a payment.
                SearchUI.RecordCheckStatus(isCheck: false);
                SearchUI.RecordBuyStatus(isCheck: false);
                UIMgr.Ins.OpenView<SearchUI>();
                Wait(1500);
                return (UiPath.Find("SearchUI.m_refreshBtn"), E_ITEM_EASY.gem, 9000);
            case "free goods":
                ShopCheckUI.Record("Shop_Refresh_Check", asks: false);
                Jump(E_SYSTEM_TYPE.Shop1);
                return (UiPath.Find("ShopUI.m_refreshBtn"), E_ITEM_EASY.gem, 9000);
            case "a higher rank":
                // The button for the next material appears in the same place.
                const int nextMaterial = E_ITEM_EASY.equipRank2;
                Player.Gear(StarSpear).Item(E_ITEM_EASY.equipRank1, 2).Item(nextMaterial, 2);
                var spear = Net.m_httpEquipInfo!.Find(static piece => piece.equipmentId == StarSpear)!;
                UIMgr.Ins.OpenView<EquipGrowthUI>(view => view.onOpened(new EquipInfo(spear)));
                Wait(600);
                Tap("EquipGrowthUI.m_uprankTagBtn");
                Tap("EquipGrowthUI.m_rankNikeBtn2");
                return (UiPath.Find("EquipGrowthUI.m_uprankBtn"), nextMaterial, 2);
            case "a task that needs 召唤":
            case "a task that needs 竞技场":
                // A beast's task whose button leads to the summons (召唤) or to the arena (竞技场).
                bool isSummon = target.EndsWith("召唤", StringComparison.Ordinal);
                var (beast, currency, amount) = isSummon ? (1, SummonTicket, 100) : (2, ArenaRules.Ticket, 50);
                Jump(E_SYSTEM_TYPE.Beast);
                Tap("BeastUI.m_beastBtn" + beast);
                var tasks = UIMgr.Ins.getView<BeastUI>()!.m_taskList._children.OfType<beastTask>();
                string keyword = isSummon ? "召唤" : "竞技场";
                return (tasks.First(row => row.m_taskDesc.text.Contains(keyword, StringComparison.Ordinal)).m_enterBtn, currency, amount);
            default:
                throw new ArgumentException(target);
        }
    }

    private void Jump(E_SYSTEM_TYPE feature)
    {
        UIMgr.Ins.jumpSystem((int)feature);
        Wait(2500);
    }
}
