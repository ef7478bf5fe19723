using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>The growth screen for a rune: merging, tempering and remaking. The id of a rune's row is its quality, from 1 to 6.</summary>
public sealed class RuneGrowthTests : PlayerTest
{
    /// <summary>The stones that tempering costs, depending on the rune's quality.</summary>
    private const int FirstStone = 210, SecondStone = 211, ThirdStone = 212;

    /// <summary>At this stage, all ways to improve runes are unlocked.</summary>
    private const int Stage = 50;

    public RuneGrowthTests() =>
        Player.Stage(Stage).Item(E_ITEM_EASY.gold, 50_000_000).Item(FirstStone, 500).Item(SecondStone, 500).Item(ThirdStone, 500);

    private static NetworkMgr Net => NetworkMgr.inst;
    private static RuneGrowthUI Screen => UIMgr.Ins.getView<RuneGrowthUI>()!;

    [Fact]
    public void A_merge_needs_five_unused_runes_of_the_same_quality_and_gold()
    {
        const int thunderbird = 10501;
        string hero = Player.Hero(thunderbird, level: 150), worn = Player.Rune(3);
        Assert.True(Player.Await(() => Net.useRune(hero, worn, pos: 1)));
        for (int i = 0; i < 4; i++) Player.Rune(3);
        Open(3);
        Merge();
        ExpectText("合成材料不足");

        // One more than needed.
        Player.Rune(3);
        Player.Rune(3);
        Player.Item(E_ITEM_EASY.gold, 0);
        Screen.initUI();
        Merge();
        Assert.True(UIMgr.Ins.isOpen<itemFromWindow>());
        UIMgr.Ins.CloseView<itemFromWindow>();

        Player.Item(E_ITEM_EASY.gold, 1_000_000);
        Merge();
        // The worn rune and the sixth one are left.
        Assert.Equal((4, 2), (Screen.m_runeInfo.runeId, Net.m_httpRuneInfo!.Count(static rune => rune.runeId == 3)));
    }

    [Theory]
    // The texts say that the rune must be merged first, or that it has reached the highest level.
    [InlineData(3, 0, "合成法宝继续淬炼")]
    [InlineData(5, 2, "合成法宝继续淬炼")]
    [InlineData(6, 3, "已达最大淬炼等级")]
    public void A_rune_can_be_tempered_as_often_as_its_quality_allows(int quality, int times, string refusal)
    {
        Open(quality);
        Tap(Screen.m_uprankTagBtn);
        for (int i = 1; i <= times; i++)
        {
            // A double tap tempers the rune only once.
            Tap(Screen.m_uprankBtn, thenMs: 100);
            Tap(Screen.m_uprankBtn);
            Assert.Equal(i, Screen.m_runeInfo.evolve);
        }
        Tap(Screen.m_uprankBtn, thenMs: 100);
        ExpectText(refusal);
        Assert.Equal(("已满级", times > 0), (Screen.m_nextTitle.text, Screen.m_curProp3.visible));
    }

    [Fact]
    public void The_screen_follows_when_the_server_reports_that_the_rune_was_tempered()
    {
        Open(4);
        Tap(Screen.m_uprankTagBtn);
        string uid = Screen.m_runeInfo.id;
        Player.Change(account => account.Rune(uid).evolve = CfgMgr.inst.runeInfoCfg.getItem(4).Tempers);
        // There is no next rank, so both pictures are the same.
        Assert.Equal(("已满级", Screen.m_nextRank.Url), (Screen.m_nextTitle.text, Screen.m_curRank.Url));
    }

    [Fact]
    public void A_remake_changes_nothing_until_it_is_saved()
    {
        // The left edge of the remake button, with and without the save button beside it.
        const float besideSave = 376, alone = 235;
        static (int, int, int, int) PropertiesOf(HttpRuneInfo rune) => (rune.baseProp1, rune.baseProp2, rune.baseAbility1, rune.baseAbility2);
        Open(5);
        var before = PropertiesOf(Screen.m_runeInfo);
        Tap(Screen.m_remakeTagBtn);
        Tap(Screen.m_remakeBtn);
        var result = PropertiesOf(Screen.m_runeInfo.rebuildStatus!);
        Assert.NotEqual(before, result);
        Assert.Equal((before, besideSave), (PropertiesOf(Screen.m_runeInfo), Screen.m_remakeBtn.x));
        Tap(Screen.m_saveBtn);
        Assert.Equal((result, alone, false), (PropertiesOf(Screen.m_runeInfo), Screen.m_remakeBtn.x, Screen.m_saveBtn.visible));
    }

    [Theory]
    [InlineData(true, "没保存的重铸结果会消失")]
    [InlineData(false, "这件法宝的淬炼会归零")]
    public void A_merge_needs_the_players_consent_when_a_remake_or_tempering_would_be_lost(bool isRemade, string question)
    {
        for (int i = 0; i < 5; i++) Player.Rune(5);
        Open(5);
        // Remakes the rune, or tempers it.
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
    public void The_page_stays_when_another_rune_is_chosen_and_the_screen_closes_when_the_rune_is_gone()
    {
        string best = Player.Rune(6);
        Open(1);
        Tap(Screen.m_remakeTagBtn);
        Tap(Screen.m_remakeBtn, thenMs: 100);
        ExpectText("该法宝无法重铸");
        Tap(Screen.m_exchangeBtn);
        Tap("SelectEquipUI.m_equipList[0].m_equipBtn");
        Assert.Equal((best, "remake"), (Screen.m_runeInfo.id, Screen.m_growthState.SelectedPage));
        Player.Change(account => account.Runes.Remove(best));
        Assert.False(UIMgr.Ins.isOpen<RuneGrowthUI>());
    }

    [Fact]
    public void Before_remaking_is_unlocked_the_screen_and_the_server_refuse_it()
    {
        const int stageBeforeRemaking = 26;
        Player.Stage(stageBeforeRemaking);
        Open(5);
        Tap(Screen.m_remakeTagBtn);
        Assert.Equal("merge", Screen.m_growthState.SelectedPage);
        Assert.False(Player.Await(() => Net.remakeRune(Screen.m_runeInfo.id)));
    }

    private void Merge()
    {
        Tap(Screen.m_okSelectBtn);
        Tap(Screen.m_mergeBtn, thenMs: 400);
    }

    /// <summary>Adds a rune and opens the growth screen for it.</summary>
    private void Open(int quality)
    {
        var rune = Player.Rune(quality);
        UIMgr.Ins.openDialog<RuneInfoUI>(view => view.onOpened(Net.m_httpRuneInfoDic![rune]));
        Wait(600);
        Tap("RuneInfoUI.m_growthBtn");
    }
}
