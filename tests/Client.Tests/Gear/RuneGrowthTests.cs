using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

public sealed class RuneGrowthTests : PlayerTest
{
    public RuneGrowthTests() => Player.Stage(50).Item(E_ITEM_EASY.gold, 50_000_000).Item(210, 500).Item(211, 500).Item(212, 500);

    private static NetworkMgr Net => NetworkMgr.inst;
    private static RuneGrowthUI Screen => UIMgr.Ins.getView<RuneGrowthUI>()!;

    [Fact]
    public void A_merge_needs_five_free_runes_of_the_kind_and_its_gold()
    {
        string hero = Player.Hero(10501, level: 150), worn = Player.Rune(3);
        Assert.True(Player.Await(() => Net.useRune(hero, worn, 1)));
        for (int i = 0; i < 4; i++) Player.Rune(3);
        Open(3);
        Merge();
        ExpectText("合成材料不足");

        Player.Rune(3);
        Player.Rune(3);
        Player.Item(E_ITEM_EASY.gold, 0);
        Screen.initUI();
        Merge();
        Assert.True(UIMgr.Ins.isOpen<itemFromWindow>());
        UIMgr.Ins.CloseView<itemFromWindow>();

        Player.Item(E_ITEM_EASY.gold, 1_000_000);
        Merge();
        Assert.Equal((4, 2), (Screen.m_runeInfo.runeId, Net.m_httpRuneInfo!.Count(rune => rune.runeId == 3)));
    }

    [Theory]
    [InlineData(3, 0, "合成法宝继续淬炼")]
    [InlineData(5, 2, "合成法宝继续淬炼")]
    [InlineData(6, 3, "已达最大淬炼等级")]
    public void A_rune_is_tempered_as_often_as_its_quality_allows(int quality, int times, string then)
    {
        Open(quality);
        Tap(Screen.m_uprankTagBtn);
        for (int i = 1; i <= times; i++)
        {
            Tap(Screen.m_uprankBtn, 100);
            Tap(Screen.m_uprankBtn);
            Assert.Equal(i, Screen.m_runeInfo.evolve);
        }
        Tap(Screen.m_uprankBtn, 100);
        ExpectText(then);
        Assert.Equal(("已满级", times > 0), (Screen.m_nextTitle.text, Screen.m_curProp3.visible));
    }

    [Fact]
    public void A_temper_whose_answer_was_lost_shows_when_the_server_tells_of_it()
    {
        Open(4);
        Tap(Screen.m_uprankTagBtn);
        string uid = Screen.m_runeInfo.id;
        Player.Change(account => account.Rune(uid).evolve = CfgMgr.inst.runeInfoCfg.getItem(4).Tempers);
        Assert.Equal(("已满级", Screen.m_nextRank.Url), (Screen.m_nextTitle.text, Screen.m_curRank.Url));
    }

    [Fact]
    public void A_remake_changes_nothing_until_it_is_saved()
    {
        static (int, int, int, int) Gist(HttpRuneInfo rune) => (rune.baseProp1, rune.baseProp2, rune.baseAbility1, rune.baseAbility2);
        Open(5);
        var before = Gist(Screen.m_runeInfo);
        Tap(Screen.m_remakeTagBtn);
        Tap(Screen.m_remakeBtn);
        var offer = Gist(Screen.m_runeInfo.rebuildStatus!);
        Assert.NotEqual(before, offer);
        Assert.Equal((before, 376f), (Gist(Screen.m_runeInfo), Screen.m_remakeBtn.x));
        Tap(Screen.m_saveBtn);
        Assert.Equal((offer, 235f, false), (Gist(Screen.m_runeInfo), Screen.m_remakeBtn.x, Screen.m_saveBtn.visible));
    }

    [Theory]
    [InlineData(true, "没保存的重铸结果会消失")]
    [InlineData(false, "这件法宝的淬炼会归零")]
    public void A_merge_asks_before_the_rune_loses_what_was_paid_for(bool isRemade, string question)
    {
        for (int i = 0; i < 5; i++) Player.Rune(5);
        Open(5);
        Tap(isRemade ? Screen.m_remakeTagBtn : Screen.m_uprankTagBtn);
        Tap(isRemade ? Screen.m_remakeBtn : Screen.m_uprankBtn);
        Tap(Screen.m_upstarTagBtn);
        Merge();
        ExpectText(question);
        Tap("ccWindow.m_cancelBtn");
        Assert.Equal((5, isRemade, isRemade ? 0 : 1), (Screen.m_runeInfo.runeId, Screen.m_runeInfo.rebuildStatus != null, Screen.m_runeInfo.evolve));
        Merge();
        Tap("ccWindow.m_confirmBtn");
        Assert.Equal(6, Screen.m_runeInfo.runeId);
    }

    [Fact]
    public void Another_rune_keeps_the_page_and_a_vanished_one_closes_the_screen()
    {
        string best = Player.Rune(6);
        Open(1);
        Tap(Screen.m_remakeTagBtn);
        Tap(Screen.m_remakeBtn, 100);
        ExpectText("该法宝无法重铸");
        Tap(Screen.m_exchangeBtn);
        Tap("SelectEquipUI.m_equipList[0].m_equipBtn");
        Assert.Equal((best, "remake"), (Screen.m_runeInfo.id, Screen.m_growthState.SelectedPage));
        Player.Change(account => account.Runes.Remove(best));
        Assert.False(UIMgr.Ins.isOpen<RuneGrowthUI>());
    }

    [Fact]
    public void What_is_locked_stays_shut_on_the_screen_and_on_the_server()
    {
        Player.Stage(26);
        Open(5);
        Tap(Screen.m_remakeTagBtn);
        Assert.Equal("merge", Screen.m_growthState.SelectedPage);
        Assert.False(Player.Await(() => Net.remakeRune(Screen.m_runeInfo.id)));
    }

    private void Merge()
    {
        Tap(Screen.m_okSelectBtn);
        Tap(Screen.m_mergeBtn, 400);
    }

    private void Open(int quality)
    {
        var rune = Player.Rune(quality);
        UIMgr.Ins.openDialog<RuneInfoUI>(view => view.onOpened(Net.m_httpRuneInfoDic![rune]));
        Wait(600);
        Tap("RuneInfoUI.m_growthBtn");
    }
}
