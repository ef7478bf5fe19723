using Main;
using R3;
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class WidgetTests : IDisposable
{
    private static readonly Lazy<TableSet> Tables = new(static () => TableSet.Load(GameTables.Text));
    private readonly HeadlessHost host = new();
    private readonly GameContext.Scope entered;

    public WidgetTests()
    {
        entered = host.Enter();
        MainBinder.BindAll();
        GameContext.Current.Set(Tables.Value);
    }

    public void Dispose()
    {
        entered.Dispose();
        Assert.Empty(host.Log.Errors);
        host.Dispose();
    }

    private static UIMgr Ui => UIMgr.Ins;

    private static void Has(int item, long count) => NetworkMgr.inst.m_httpItemInfo.Add(new() { id = item, count = count });

    [Fact]
    public void Only_the_topmost_dialog_is_darkened()
    {
        UiRoot.Ins.AddChild(new UiGraph());
        var log = new List<string>();
        var first = Ui.openDialog<ttWindow>();
        var shade = Ui.dialogBgs[first];
        var second = Ui.openDialog<ccWindow>(closeEvent: _ => log.Add($"shade {shade.visible}"));
        Assert.Equal((false, true), (shade.visible, Ui.dialogBgs[second].visible));
        Ui.dialogBgs[second].SimulateClick();
        Assert.Equal(["shade True"], log);
        first.close();
        Assert.Equal(1, UiRoot.Ins.ChildCount);
    }

    [Fact]
    public void The_second_half_of_a_double_tap_closes_no_view_that_darkens_the_world_itself()
    {
        var piece = new UiButton { Size = new(100, 100) };
        piece.onClick.Add(() => Ui.OpenView<EquipInfoUI>(view => view.onOpened(new HttpEquipInfo { id = "e", equipmentId = 17 })));
        UiRoot.Ins.AddChild(piece);
        void TapPiece() => new TouchSimulator(host.Advance).Tap(new System.Numerics.Vector2(5, 5));

        TapPiece();
        TapPiece();
        Assert.True(Ui.isOpen<EquipInfoUI>());
        host.Advance(400);
        TapPiece();
        Assert.False(Ui.isOpen<EquipInfoUI>());
    }

    [Fact]
    public void A_dialog_that_grows_or_shrinks_lets_no_tap_through()
    {
        int taps = 0;
        var below = new UiGraph { Shape = GraphShape.Rect, Size = UiRoot.Ins.Size };
        below.onClick.Add(() => taps++);
        UiRoot.Ins.AddChild(below);
        var dialog = Ui.OpenView<ttWindow>();
        void TapCorner() => new TouchSimulator(host.Advance).Tap(new System.Numerics.Vector2(5, 5));

        PubUtils.openDialog(dialog);
        TapCorner();
        host.Advance(400);
        PubUtils.closeDialog(dialog, dialog.close);
        TapCorner();
        Assert.Equal((0, false), (taps, dialog.IsDisposed));
        host.Advance(400);
        TapCorner();
        Assert.Equal(1, taps);
    }

    [Fact]
    public void A_tap_beside_a_tip_closes_it()
    {
        UiRoot.Ins.AddChild(new UiGraph());
        var tip = Ui.openTip<Blood2>(new(100, 200));
        Assert.Equal(new(100, 200), tip.Position);
        Assert.Equal(UiRoot.Ins.IndexOfChild(tip) - 1, UiRoot.Ins.IndexOfChild(Ui.tipBlock!));
        var upper = Ui.openTip<starRoot>(new(5, 5));
        Ui.tipBlock!.SimulateClick();
        Assert.Equal((true, false), (upper.IsDisposed, tip.IsDisposed));
        Ui.tipBlock!.SimulateClick();
        Assert.Equal((true, null), (tip.IsDisposed, Ui.tipBlock.Parent));
    }

    [Fact]
    public void A_toast_used_again_stays_its_whole_second()
    {
        var first = Ui.showToast("1");
        for (int i = 2; i <= 6; i++) Ui.showToast($"{i}");
        Assert.True(first.inHiding);
        host.Advance(700);
        Assert.Same(first, Ui.noticePool[0]);
        Assert.Same(first, Ui.showToast("again"));
        host.Advance(900);
        Assert.Equal((false, 1), (first.inHiding, (int)first.alpha));
        host.Advance(700);
        Assert.Equal((0, 6), (Ui.noticeShow.Count, Ui.noticePool.Count));
        Ui.showToast([new() { itemType = 1, itemTypeId = 1, count = 3 }, new() { itemType = 1, itemTypeId = 2 },
            new() { itemType = 2, itemTypeId = 10401, count = 1 }]);
        Assert.Equal("金币3", Assert.Single(Ui.noticeShow).m_itemCount.text);
    }

    [Fact]
    public void A_toast_with_a_sentence_stays_until_it_can_have_been_read()
    {
        var hint = Ui.showToast("通关主线3-11后开启");
        host.Advance(1500);
        Assert.False(hint.inHiding);
        host.Advance(1000);
        Assert.Empty(Ui.noticeShow);
    }

    [Fact]
    public void Messages_make_room_for_newer_ones()
    {
        var layer = MessageUI.Ins;
        for (int i = 0; i < 3; i++) layer.AddMessage($"{i}");
        host.Advance(400);
        float step = layer.usingList[0].height + 10;
        Assert.Equal([0, -step, -2 * step], layer.usingList.ConvertAll(node => node.y - layer.MessageStartY));
        host.Advance(3000);
        Assert.Equal((0, 3), (layer.usingList.Count, layer.IdleNodeList.Count));
        Assert.NotEqual(layer, UiStage.Current.HitTest(new(360, 640)));
    }

    [Theory]
    [InlineData(100, true)]
    [InlineData(99, false)]
    public void A_price_is_only_paid_by_those_who_can(int held, bool paid)
    {
        Has(E_ITEM_EASY.gem, held);
        int answers = 0;
        Ui.openBBWindow("?", E_ITEM_EASY.gem, 100, rightCb: () => answers++);
        Ui.getView<bbWindow>()!.m_confirmBtn.SimulateClick();
        Assert.Equal((paid ? 1 : 0, false, !paid), (answers, Ui.isOpen<bbWindow>(), Ui.isOpen<itemFromWindow>()));
    }

    // Kind and id in the cell; kind and id that the dialog explains.
    [Theory]
    [InlineData(1, 202, 1, 202)]
    [InlineData(2, 10401, 2, 10401)]
    [InlineData(3, 10, 1, 246)]
    [InlineData(6, 4, 1, 234)]
    [InlineData(6, 1, 6, 1)]
    public void Every_kind_of_thing_is_explained(int kind, int id, int shownKind, int shownId)
    {
        foreach (var cell in new IItemCell[] { itemCell.CreateInstance(), ItemCell2.CreateInstance() })
        {
            cell.init(new rewardItem(kind, id, 5, 0));
            string name = cell.Parts.Name!.text;
            cell.tipOnClick();
            var window = Ui.getView<itemWindow>()!;
            Assert.Equal((shownKind, shownId, name), (window.curItemInfo!.type, window.curItemInfo.id, window.m_itemName.text));
            Assert.NotEqual("未知道具", name);
        }
    }

    [Fact]
    public void A_cell_used_again_keeps_nothing()
    {
        var cell = itemCell.CreateInstance();
        cell.init(new HttpEquipInfo { equipmentId = 17, count = 1, star = 5, advance = 3, exclusive = 10401 });
        Assert.Equal((true, true, 1), (cell.m_suitIcon.visible, cell.m_tRank.visible, cell.m_withStar.selectedIndex));
        string picture = cell.m_icon.Url;
        cell.init(new rewardItem(2, 10401, 1, 0));
        Assert.Equal((false, false, "嫦娥", 1), (cell.m_suitIcon.visible, cell.m_tRank.visible, cell.m_itemName.text, cell.m_camp.selectedIndex));
        Assert.NotEqual(picture, cell.m_icon.Url);
        cell.init(new rewardItem(5, 3, 1, 0));
        Assert.Equal(("", "", "", 0), (cell.m_icon.Url, cell.m_countText.text, cell.m_itemName.text, cell.m_camp.selectedIndex));
        cell.init(CfgMgr.inst.itemCfg.cfgData.First(static item => item.itemType == E_ItemType.奖励礼包4).id, 1);
        cell.checkRed();
        Assert.True(cell.m_red.visible);
        cell.init(new rewardItem(3, 17, 1, 0));
        cell.checkRed();
        Assert.False(cell.m_red.visible);
    }

    [Theory]
    [InlineData(0, 80, "")]
    [InlineData(3, 35, "www")]
    [InlineData(5, 5, "wwwww")]
    [InlineData(7, 5, "sswww")]
    [InlineData(10, 5, "sssss")]
    [InlineData(11, 5, "kssss")]
    [InlineData(15, 5, "kkkkk")]
    public void Stars_by_number(int stars, float x, string expected)
    {
        var row = starRoot.CreateInstance();
        row.setStar(stars, true);
        UiLoader[] all = [row.m_star1, row.m_star2, row.m_star3, row.m_star4, row.m_star5];
        string shown = string.Concat(all.Where(static star => star.visible)
            .Select(static star => Pictures.NameOf(star.Url) switch { "starwhite" => 'w', "star" => 's', _ => 'k' }));
        Assert.Equal((x, expected), (row.m_starRoot.x, shown));
    }

    [Theory]
    [InlineData(1500, 2000, 20_000, "[color=#FF0000]1500[/color]/2万")]
    [InlineData(1500, 2000, 0, "1500")]
    [InlineData(123_456_789_012, 0, 0, "1230亿")]
    public void A_counter_follows_its_currency(long count, int red, int most, string expected)
    {
        var counter = CurrencyDisplay.CreateInstance();
        (counter.redValue, counter.maxValue) = (red, most);
        counter.Init(E_ITEM_EASY.explorePoint);
        Has(E_ITEM_EASY.explorePoint, count);
        EventMgr.Ins.Send(E_HttpEvent.REFRESH_ITEMS);
        Assert.Equal(expected, counter.m_value.text);
        Assert.Equal(Math.Max(75, counter.m_value.width) + 93, counter.width);
    }

    [Fact]
    public void A_jump_finds_who_opens_the_feature()
    {
        var jumps = GameContext.Current.Get<Jumps>().Seen;
        // The hub itself needs a player who has logged in.
        Ui.UIPool["Main.StartUI"] = (UiComponent)UiRoot.Ins.AddChild(StartUI.CreateInstance());
        var window = Ui.OpenView<ttWindow>();
        NetworkMgr.inst.m_HttpAfkCheck = new() { stageId = 999 };
        foreach (var feature in new[] { E_SYSTEM_TYPE.Club, E_SYSTEM_TYPE.None, E_SYSTEM_TYPE.Search, (E_SYSTEM_TYPE)9999 })
            Ui.jumpSystem((int)feature);
        Assert.Equal([E_SYSTEM_TYPE.Club], jumps);
        // For a locked feature, the player stays in the town and is told why.
        NetworkMgr.inst.m_HttpAfkCheck.stageId = 0;
        Ui.jumpSystem((int)E_SYSTEM_TYPE.Tower);
        Assert.True(window.IsDisposed);
        Assert.Equal(UsefulStuff.toSystemCfg(70).openDesc, Assert.Single(Ui.noticeShow).m_msg.text);
    }

    [Fact]
    public void A_chest_follows_its_tier()
    {
        var chest = TreasureBox.CreateInstance();
        UiRoot.Ins.AddChild(chest);
        var tier = new Rewards { medalCount = 40 };
        chest.Init(tier, 1);
        tier.taskCompleted = true;
        tier.onRefresh!();
        Assert.Equal(("40", "Unclaimed", true), (chest.title, chest.m_status.SelectedPage, chest.m_ready2.IsPlaying));
        tier.rewarded = true;
        tier.onRefresh!();
        Assert.Equal(("Received", false), (chest.m_status.SelectedPage, chest.m_ready2.IsPlaying));
        chest.Dispose();
        Assert.Null(tier.onRefresh);
    }

    [Theory]
    [InlineData(1, true, 1, "英雄达到6星自动升级")]
    [InlineData(2, true, 3, "英雄达到1阶解锁")]
    [InlineData(3, false, 2, "英雄达到9星自动升级")]
    [InlineData(4, false, 3, "已满级")]
    public void How_a_skill_grows(int index, bool isLocked, int level, string expected)
    {
        int skill = CfgMgr.inst.skillCfg.cfgData.First(row => row.Lv == level).id;
        Assert.Equal(expected, Ui.openDialog<skillTip>(view => view.onOpened(skill, index, isLocked)).m_upgradeTip.text);
    }

    /// <summary>
    /// 牛魔王's stun lasts until the end of the next round; 雷震子's text names two states; a shield is explained in the text that adds it.
    /// </summary>
    [Theory]
    [InlineData(20401200, "【眩晕】到下回合结束都不能行动")]
    [InlineData(10501500, "【眩晕】本回合不能行动", "【迟缓】速度降低30%")]
    [InlineData(10301200)]
    public void States_in_a_text_are_explained_below_it(int skill, params string[] expected)
    {
        var tip = Ui.openDialog<skillTip>(view => view.onOpened(skill, 1, false));
        Assert.Equal(expected, new[] { tip.m_buff1, tip.m_buff2, tip.m_buff3, tip.m_buff4 }.Where(static line => line.visible)
            .Select(static line => line.text));
    }

    /// <summary>小郎中 strengthens two allies with each basic attack, and only that skill's text says so.</summary>
    [Fact]
    public void The_tip_of_a_heros_first_cell_tells_of_his_plain_attack()
    {
        var skills = skillInfo.CreateInstance();
        skills.init(30002);
        skills.m_skill1.SimulateClick();
        var tip = Ui.getView<skillTip>()!;
        Assert.Contains("\n普通攻击：造成", tip.m_skillDesc.text);
        Assert.StartsWith("【振奋】", new[] { tip.m_buff1, tip.m_buff2, tip.m_buff3, tip.m_buff4 }.Last(static line => line.visible).text);
    }

    [Fact]
    public void A_button_waits_for_its_own_answer()
    {
        var (one, other) = (new UiButton(), new UiButton());
        var free = new ReactiveProperty<bool>(true);
        var answer = new Subject<Unit>();
        int asked = 0;
        Observable<Unit> Ask(Unit _)
        {
            asked++;
            return answer;
        }
        one.BindToOnClick(free, Ask).AddTo(one);
        other.BindToOnClick(free, Ask);
        one.SimulateClick();
        other.SimulateClick();
        Assert.Equal((1, false, false), (asked, one.touchable, other.touchable));
        answer.OnCompleted();
        Assert.True(one.touchable && other.touchable);
        one.Dispose();
        Assert.Equal(0, one.onClick.Count);
    }

    [Fact]
    public void A_list_shows_where_there_is_more()
    {
        var page = new UiComponent { Size = new(720, 300) };
        var list = new UiList { Flow = ListFlow.Row, RowLayout = "itemCell", Size = new(400, 120) };
        page.AddChild(list);
        list.scrollPane!.Direction = ScrollDirection.Horizontal;
        list.numItems = 20;
        var arrows = new listArrow(list, 0, 0);
        bool[] Shown() => [arrows.m_leftArrow.visible, arrows.m_rightArrow.visible];
        Assert.Equal([false, true], Shown());
        list.scrollPane.HorizontalShare = .5f;
        Assert.Equal([true, true], Shown());
        list.scrollPane.HorizontalShare = 1;
        Assert.Equal([true, false], Shown());
    }

    [Fact]
    public void Rewards_with_nothing_in_them_are_left_out()
    {
        List<HttpResultItem> lines = [new() { itemType = 1, itemTypeId = 1, count = 5 }, new() { itemType = 1, itemTypeId = 2 },
            new() { itemType = 2, itemTypeId = 10401, count = 1, itemValue = 5 }];
        var window = Ui.openDialog<RewardUI>(view => view.onOpened(lines));
        Assert.Equal((2, 2, false), (lines.Count, window.m_rewardList.numItems, window.m_rewardList.scrollPane!.IsDraggable));
        host.Advance(100);
        // Rewards that arrive while the window is open are added to it.
        new NetworkScreensOnStage().ShowRewards([new() { itemType = 1, itemTypeId = 201, count = 7 }]);
        Assert.Equal([1, 10401, 201], Ui.getView<RewardUI>()!.rewardList.ConvertAll(static line => line.itemTypeId));
        host.Advance(100);
    }

    [Theory]
    [InlineData(0, 4)]
    [InlineData(2, 2)]
    public void A_hero_among_rewards_has_stars_also_where_nobody_says_how_many(int told, int shown)
    {
        var cell = heroItemCell.CreateInstance();
        cell.init(new rewardItem(2, 10401, 1, told));
        var row = cell.m_heroCfg.m_starRoot;
        Assert.Equal(shown, new[] { row.m_star1, row.m_star2, row.m_star3, row.m_star4, row.m_star5 }.Count(static star => star.visible));
    }
}

/// <summary>A screen that marks a feature, as real screens do, but for a feature that the game doesn't have.</summary>
public sealed class Jumps
{
    public List<E_SYSTEM_TYPE> Seen { get; } = [];

    [Feature(E_SYSTEM_TYPE.Club)]
    public static void Open(E_SYSTEM_TYPE feature) => GameContext.Current.Get<Jumps>().Seen.Add(feature);
}
