using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The player taps again and again in the same place, while a costly button appears there.</summary>
public sealed class SteadyTapsTests : PlayerTest
{
    private const int StarSpear = 17, FreeChallenges = 5;

    private static readonly int Ticket = SummonStock.Row(SummonPools.High).item;

    private static NetworkMgr Net => NetworkMgr.inst;

    /// <param name="proxy">The case to test, named after the effect of the first tap.</param>
    /// <param name="pace">The milliseconds between two taps.</param>
    [Theory]
    [InlineData("ten summons", 400)]
    [InlineData("ten summons", 1100)]
    [InlineData("a task that asks for 召唤", 300)]
    [InlineData("a task that asks for 竞技场", 900)]
    [InlineData("free challenges", 700)]
    [InlineData("free errands", 500)]
    [InlineData("free goods", 1100)]
    [InlineData("a rank", 900)]
    public void Nothing_more_is_paid_until_the_player_pauses(string proxy, double pace)
    {
        Player.Stage(75).Team(60).Item(E_ITEM_EASY.gem, 9000).Item(E_ITEM_EASY.gold, 90_000_000).Item(Ticket, 100).Item(ArenaRules.Ticket, 50);
        OpenHub();
        var (button, item, left) = Begin(proxy);
        var place = TouchSimulator.PlaceOn(button);
        for (double ms = 0; ms < 60_000; ms += pace)
        {
            Finger.Tap(place);
            Wait(pace - 50);
        }
        Assert.Equal(left, Net.getItemCount(item));
        // In the arena, there may still be free fights.
        for (int i = 0; i <= FreeChallenges; i++)
        {
            Wait(1200);
            Finger.Tap(place);
            Wait(1000);
        }
        Assert.True(Net.getItemCount(item) < left);
    }

    [Fact]
    public void What_is_free_is_had_as_quickly_as_the_player_taps()
    {
        Player.Stage(75).Team(60);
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
    public void Who_taps_on_while_the_server_is_slow_pays_once()
    {
        Player.Stage(75).Team(60).Item(E_ITEM_EASY.gem, 9000);
        OpenHub();
        var place = TouchSimulator.PlaceOn(Begin("free goods").Button);
        long Paid(int taps)
        {
            long before = Net.getItemCount(E_ITEM_EASY.gem);
            for (int i = 0; i < taps; i++)
            {
                Finger.Tap(place);
                Wait(400);
            }
            return before - Net.getItemCount(E_ITEM_EASY.gem);
        }

        while (Paid(1) == 0) Wait(1200);
        Wait(1200);
        long price = Paid(1);
        using (UiRoot.Ins.BlockTouches("a slow answer")) Paid(3);
        Assert.Equal((true, 0), (price > 0, Paid(5)));
        Wait(1200);
        Assert.True(Paid(1) > 0);
    }

    /// <param name="early">The number of taps while the battle loads.</param>
    /// <param name="seenAfter">The milliseconds until the player taps 开始战斗, which has appeared under his finger.</param>
    /// <param name="again">The milliseconds until he taps it again, because nothing has happened.</param>
    [Theory]
    [InlineData(0, 300, 500)]
    [InlineData(0, 600, 700)]
    [InlineData(0, 1000, 400)]
    [InlineData(3, 600, 700)]
    public void Who_was_led_to_a_boss_fight_begins_it_with_his_second_tap(int early, double seenAfter, double again)
    {
        Player.Stage(75).Team(60);
        OpenHub();
        Jump(E_SYSTEM_TYPE.WorldBoss);
        var place = TouchSimulator.PlaceOn(UiPath.Find("BossUI.m_startChallenge"));
        Finger.Tap(place);
        for (int i = 0; i < early; i++) Finger.Tap(place);
        Assert.False(UIMgr.Ins.isOpen<ReadyUI>());
        Host.Until(UIMgr.Ins.isOpen<ReadyUI>, 20_000, "the formation screen");
        Wait(seenAfter);
        Finger.Tap(place);
        Wait(again);
        Assert.True(UIMgr.Ins.isOpen<ReadyUI>());
        Finger.Tap(place);
        Wait(600);
        Assert.False(UIMgr.Ins.isOpen<ReadyUI>());
    }

    private (UiObject Button, int Item, long Left) Begin(string proxy)
    {
        switch (proxy)
        {
            case "ten summons":
                Jump(E_SYSTEM_TYPE.Summon);
                Tap("SummonUI.m_tenBtn", 2500);
                Tap("SummonUI.m_skipBtn", 6000);
                return (UiPath.Find("SummonResult.m_againBtn"), Ticket, 80);
            case "free challenges":
                Jump(E_SYSTEM_TYPE.JJC);
                return (UiPath.Find("IntegralView.m_integrals[0].m_challenge"), ArenaRules.Ticket, 50);
            case "free errands":
                Player.Await(NetworkSearch.inst.GetAllTask);
                SearchUI.RecordCheckStatus(false);
                SearchUI.RecordBuyStatus(false);
                UIMgr.Ins.OpenView<SearchUI>();
                Wait(1500);
                return (UiPath.Find("SearchUI.m_refreshBtn"), E_ITEM_EASY.gem, 9000);
            case "free goods":
                ShopCheckUI.Record("Shop_Refresh_Check", false);
                Jump(E_SYSTEM_TYPE.Shop1);
                return (UiPath.Find("ShopUI.m_refreshBtn"), E_ITEM_EASY.gem, 9000);
            case "a rank":
                const int dearer = E_ITEM_EASY.equipRank1 + 1;
                Player.Gear(StarSpear).Item(E_ITEM_EASY.equipRank1, 2).Item(dearer, 2);
                var spear = Net.m_httpEquipInfo!.Find(static piece => piece.equipmentId == StarSpear)!;
                UIMgr.Ins.OpenView<EquipGrowthUI>(view => view.onOpened(new EquipInfo(spear)));
                Wait(600);
                Tap("EquipGrowthUI.m_uprankTagBtn");
                Tap("EquipGrowthUI.m_rankNikeBtn2");
                return (UiPath.Find("EquipGrowthUI.m_uprankBtn"), dearer, 2);
            default:
                var (beast, item, held) = proxy.EndsWith("召唤", StringComparison.Ordinal) ? (1, Ticket, 100) : (2, ArenaRules.Ticket, 50);
                Jump(E_SYSTEM_TYPE.Beast);
                Tap("BeastUI.m_beastBtn" + beast);
                var tasks = UIMgr.Ins.getView<BeastUI>()!.m_taskList._children.OfType<beastTask>();
                return (tasks.First(row => row.m_taskDesc.text.Contains(proxy[^2..], StringComparison.Ordinal)).m_enterBtn, item, held);
        }
    }

    private void Jump(E_SYSTEM_TYPE feature)
    {
        UIMgr.Ins.jumpSystem((int)feature);
        Wait(2500);
    }
}
