/*
 * Drives the shared widgets on a headless host, without a screen, through the same managers that
 * the game uses. xUnit creates a new instance for each case, so the constructor starts a fresh
 * host, enters its context, binds the views and sets the tables. The tests then open views through
 * Ui, click or tap them, and move time on with host.Advance, since animations and timers depend on
 * it. Dispose leaves the context and fails the case if anything was logged as an error.
 * JumpRecord, at the end, stands in for a screen and records jumps in the current context.
 */
using Main;
using R3;
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The shared widgets: dialogs, tips, toasts, item cells, counters, chests and skill tips.</summary>
public sealed class WidgetTests : IDisposable
{
    /// <summary>
    /// Loaded at the first use and then shared by all cases, so a test must not change rows in it,
    /// or the outcome of later cases would depend on their order.
    /// </summary>
    private static readonly Lazy<TableSet> Tables = new(static () => TableSet.Load(GameTables.Text));
    private readonly HeadlessHost host = new();
    private readonly GameContext.Scope entered;

    /// <summary>
    /// The context has to be entered first, because GameContext.Current and the managers are looked
    /// up through it; only then do the tables land in this host's game.
    /// </summary>
    public WidgetTests()
    {
        entered = host.Enter();
        MainBinder.BindAll();
        GameContext.Current.Set(Tables.Value);
    }

    /// <summary>
    /// The log is checked here and not in the tests, so an error that the game only logs still
    /// fails a case whose own asserts hold.
    /// </summary>
    public void Dispose()
    {
        entered.Dispose();
        Assert.Empty(host.Log.Errors);
        host.Dispose();
    }

    // Ids in the tables: the hero 嫦娥, and a piece of equipment.
    private const int ChangE = 10401, StarSpear = 17;

    /// <summary>
    /// Looked up again at each use; a static field would keep the manager of the first case for all
    /// later ones.
    /// </summary>
    private static UIMgr Ui => UIMgr.Ins;

    /// <summary>
    /// Puts a new entry straight into the account's list, without merging counts or sending an
    /// event. A widget that is already on show learns of it only when the test sends REFRESH_ITEMS.
    /// </summary>
    private static void GiveItem(int item, long count) => NetworkMgr.inst.m_httpItemInfo.Add(new() { id = item, count = count });

    [Fact]
    public void Only_the_topmost_dialog_has_a_visible_backdrop()
    {
        // Something that belongs to no dialog, so that the count of 1 at the end proves that both
        // dialogs and their backdrops have left the root, and nothing else has.
        UiRoot.Ins.AddChild(new UiGraph());
        var first = Ui.openDialog<ttWindow>();
        var backdrop = Ui.dialogBgs[first];
        // Nullable, so that a close event that never comes leaves null, which Assert.True rejects
        // just like false. The value is taken inside the event: the first backdrop must be back by
        // then, not merely afterwards.
        bool? isVisibleOnClose = null;
        var second = Ui.openDialog<ccWindow>(closeEvent: _ => isVisibleOnClose = backdrop.visible);
        Assert.False(backdrop.visible);
        Assert.True(Ui.dialogBgs[second].visible);
        // A tap on the backdrop closes the dialog, and shows the backdrop of the first one again.
        Ui.dialogBgs[second].SimulateClick();
        Assert.True(isVisibleOnClose);
        first.close();
        Assert.Equal(1, UiRoot.Ins.ChildCount);
    }

    /// <param name="canWait">False if another computer has taken over the account, so that this game can't go on.</param>
    [Theory, InlineData(true), InlineData(false)]
    public void A_tap_beside_the_question_about_a_lost_connection_closes_it_only_if_the_game_can_go_on(bool canWait)
    {
        new NetworkScreensOnStage().AskToRestart("?", static () => { }, static () => { }, canWait);
        // A dialog can block taps while it grows, so without this wait the tap could fail for a
        // reason that has nothing to do with canWait.
        host.Advance(600);
        Assert.Equal(canWait, Ui.getView<ccWindow>()!.m_closeButton.visible);
        new TouchSimulator(ms => host.Advance(ms)).Tap(new System.Numerics.Vector2(360, 60));
        Assert.Equal(canWait, !Ui.isOpen<ccWindow>());
    }

    [Fact]
    public void A_double_tap_does_not_close_a_view_with_its_own_backdrop_again()
    {
        var piece = new UiButton { Size = new(100, 100) };
        piece.onClick.Add(() => Ui.OpenView<EquipInfoUI>(view => view.onOpened(new HttpEquipInfo { id = "e", equipmentId = StarSpear })));
        UiRoot.Ins.AddChild(piece);
        // Taps the same point of the screen whatever lies there: the piece at first, and the
        // opened view once it covers the piece.
        void TapPiece() => new TouchSimulator(host.Advance).Tap(new System.Numerics.Vector2(5, 5));

        TapPiece();
        // Falls on the view that the first tap has just opened. It must be ignored, or a double
        // tap would open the view and close it at once.
        TapPiece();
        Assert.True(Ui.isOpen<EquipInfoUI>());
        // After this pause a tap at the same point counts as a deliberate one and closes the view.
        host.Advance(400);
        TapPiece();
        Assert.False(Ui.isOpen<EquipInfoUI>());
    }

    [Fact]
    public void A_dialog_blocks_taps_while_it_grows_or_shrinks()
    {
        // Counts only the taps that get through to the shape below the dialog.
        int taps = 0;
        var below = new UiGraph { Shape = GraphShape.Rect, Size = UiRoot.Ins.Size };
        below.onClick.Add(() => taps++);
        UiRoot.Ins.AddChild(below);
        var dialog = Ui.OpenView<ttWindow>();
        void TapCorner() => new TouchSimulator(host.Advance).Tap(new System.Numerics.Vector2(5, 5));

        PubUtils.openDialog(dialog);
        TapCorner();
        host.Advance(400);
        // The dialog closes only in onFinish, after it has shrunk. That is why it isn't disposed
        // yet after the next tap, and still keeps that tap from the shape below.
        PubUtils.closeDialog(dialog, onFinish: dialog.close);
        TapCorner();
        Assert.Equal(0, taps);
        Assert.False(dialog.IsDisposed);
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
        // The block lies directly below the tip: it catches taps beside the tip and covers all
        // older children, but not the tip itself.
        Assert.Equal(UiRoot.Ins.IndexOfChild(tip) - 1, UiRoot.Ins.IndexOfChild(Ui.tipBlock!));
        var upper = Ui.openTip<starRoot>(new(5, 5));
        // With two tips open, one click closes only the newer one; the older tip needs a click of
        // its own.
        Ui.tipBlock!.SimulateClick();
        Assert.True(upper.IsDisposed);
        Assert.False(tip.IsDisposed);
        Ui.tipBlock!.SimulateClick();
        Assert.True(tip.IsDisposed);
        // The block object is kept after the last tip, but taken off the stage, where it would go
        // on swallowing taps.
        Assert.Null(Ui.tipBlock.Parent);
    }

    [Fact]
    public void A_reused_toast_stays_for_its_whole_second()
    {
        var first = Ui.showToast("1");
        // Five newer toasts push the first one away.
        for (int i = 2; i <= 6; i++) Ui.showToast($"{i}");
        Assert.True(first.inHiding);
        // Long enough for the first toast to fade out and reach the pool, from which the next call
        // takes it again.
        host.Advance(700);
        Assert.Same(first, Ui.noticePool[0]);
        Assert.Same(first, Ui.showToast("again"));
        // A timer left over from the first use would end 1000 ms after the start, which is 300 ms
        // into the second use. At 900 ms the toast must therefore still be there.
        host.Advance(900);
        Assert.False(first.inHiding);
        // The cast cuts off decimals, so a toast that has begun to fade, at 0.9 for example, gives
        // 0 and fails.
        Assert.Equal(1, (int)first.alpha);
        host.Advance(700);
        Assert.Empty(Ui.noticeShow);
        // Six objects served seven toasts, because "again" reused the first one.
        Assert.Equal(6, Ui.noticePool.Count);
        // Of several rewards, only items with a count have a toast.
        Ui.showToast([TestReward.WonItem(E_ITEM_EASY.gold, 3), TestReward.WonItem(E_ITEM_EASY.gem, 0), TestReward.WonHero(ChangE)]);
        Assert.Equal("金币3", Assert.Single(Ui.noticeShow).m_itemCount.text);
    }

    [Fact]
    public void A_longer_toast_stays_until_it_can_be_read()
    {
        var hint = Ui.showToast("通关主线3-11后开启");
        // Past the single second of a short toast, so only a time that grows with the text keeps
        // this one visible; after 2500 ms it has to be gone too.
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
        const float gap = 10;
        float step = layer.usingList[0].height + gap;
        // Index 0 is at the start position and the others follow upwards, one step apart. With a
        // height of 30, the offsets would be 0, -40 and -80.
        Assert.Equal([0, -step, -2 * step], layer.usingList.ConvertAll(node => node.y - layer.MessageStartY));
        host.Advance(3000);
        Assert.Empty(layer.usingList);
        Assert.Equal(3, layer.IdleNodeList.Count);
        // The layer stays on the stage when it is empty, so it must not catch touches meant for
        // the screen below it.
        Assert.NotEqual(layer, UiStage.Current.HitTest(new(360, 640)));
    }

    [Theory]
    [InlineData(100, true)]
    [InlineData(99, false)]
    public void A_price_is_only_paid_if_the_player_has_enough(int owned, bool isPaid)
    {
        // The price is 100: owning exactly that is enough, and 99 is one short. The question
        // closes in both cases, but only a payment calls rightCb.
        GiveItem(E_ITEM_EASY.gem, owned);
        int answers = 0;
        Ui.openBBWindow("?", E_ITEM_EASY.gem, 100, rightCb: () => answers++);
        Ui.getView<bbWindow>()!.m_confirmBtn.SimulateClick();
        Assert.Equal(isPaid ? 1 : 0, answers);
        Assert.False(Ui.isOpen<bbWindow>());
        // Otherwise a window shows where to get gems.
        Assert.Equal(!isPaid, Ui.isOpen<itemFromWindow>());
    }

    /// <summary>Equipment (kind 3) and runes (kind 6) are explained by the text of an item; only the first rune has none.</summary>
    /// <param name="kind">What the cell shows, as a <see cref="rewardItem.RewardType"/>.</param>
    /// <param name="shownKind">What the dialog explains.</param>
    [Theory]
    [InlineData(1, 202, 1, 202)]
    [InlineData(2, 10401, 2, 10401)]
    [InlineData(3, 10, 1, 246)]
    [InlineData(6, 4, 1, 234)]
    [InlineData(6, 1, 6, 1)]
    public void A_tap_on_a_cell_explains_every_kind_of_reward(int kind, int id, int shownKind, int shownId)
    {
        foreach (var cell in new IItemCell[] { itemCell.CreateInstance(), ItemCell2.CreateInstance() })
        {
            cell.init(new rewardItem(kind, id, _count: 5, _value: 0));
            // Read before the tap, because the dialog may explain a different entry. Equipment 10
            // is explained as item 246, yet the heading must still be the name on the cell.
            string name = cell.Parts.Name!.text;
            cell.tipOnClick();
            var window = Ui.getView<itemWindow>()!;
            Assert.Equal(shownKind, window.curItemInfo!.type);
            Assert.Equal(shownId, window.curItemInfo.id);
            Assert.Equal(name, window.m_itemName.text);
            // The name of an unknown item.
            Assert.NotEqual("未知道具", name);
        }
    }

    [Fact]
    public void A_reused_cell_keeps_nothing_from_before()
    {
        var cell = itemCell.CreateInstance();
        // Fills the optional parts (suit, rank and stars), so that the next init has something to
        // clear.
        cell.init(new HttpEquipInfo { equipmentId = StarSpear, count = 1, star = 5, advance = 3, exclusive = ChangE });
        Assert.True(cell.m_suitIcon.visible);
        Assert.True(cell.m_tRank.visible);
        Assert.Equal("yes", cell.m_withStar.SelectedPage);
        string picture = cell.m_icon.Url;
        cell.init(TestReward.Hero(ChangE));
        Assert.False(cell.m_suitIcon.visible);
        Assert.False(cell.m_tRank.visible);
        Assert.Equal("嫦娥", cell.m_itemName.text);
        Assert.Equal(1, cell.m_camp.selectedIndex);
        Assert.NotEqual(picture, cell.m_icon.Url);
        // Cells show nothing for rune stats.
        cell.init(new rewardItem((int)rewardItem.RewardType.符文属性5, _id: 3, _count: 1, _value: 0));
        Assert.Equal("", cell.m_icon.Url);
        Assert.Equal("", cell.m_countText.text);
        Assert.Equal("", cell.m_itemName.text);
        Assert.Equal(0, cell.m_camp.selectedIndex);
        // Picked by its type, so that the test doesn't depend on an id in the tables.
        cell.init(CfgMgr.inst.itemCfg.cfgData.First(static item => item.itemType == E_ItemType.奖励礼包4).id, 1);
        // The red dot is only checked after this separate call, which follows init because it
        // judges the content that the cell has now.
        cell.checkRed();
        Assert.True(cell.m_red.visible);
        cell.init(TestReward.Equipment(StarSpear));
        cell.checkRed();
        Assert.False(cell.m_red.visible);
    }

    /// <param name="x">The position of the row; fewer than five stars are centred.</param>
    /// <param name="expected">The pictures from left to right: w = gold, s = violet, k = red.</param>
    [Theory]
    [InlineData(0, 80, "")]
    [InlineData(3, 35, "www")]
    [InlineData(5, 5, "wwwww")]
    [InlineData(7, 5, "sswww")]
    [InlineData(10, 5, "sssss")]
    [InlineData(11, 5, "kssss")]
    [InlineData(15, 5, "kkkkk")]
    public void Violet_and_then_red_stars_replace_the_five_gold_ones(int stars, float x, string expected)
    {
        var row = starRoot.CreateInstance();
        row.setStar(stars, isMiddle: true);
        // From left to right, since the expected text is compared in this order. For 7 stars, the
        // 2 above five are violet and come first: "sswww". For 11, the 1 above ten is red:
        // "kssss".
        UiLoader[] all = [row.m_star1, row.m_star2, row.m_star3, row.m_star4, row.m_star5];
        string shown = string.Concat(all.Where(static star => star.visible)
            .Select(static star => Pictures.NameOf(star.Url) switch { "starwhite" => 'w', "star" => 's', _ => 'k' }));
        // The centred cases fit 80 minus 15 for each visible star: 80 for none, 35 for three, 5
        // for five.
        Assert.Equal(x, row.m_starRoot.x);
        Assert.Equal(expected, shown);
    }

    /// <param name="redValue">Smaller counts are red, if there is a maximum.</param>
    /// <param name="maxValue">The most that the player can own; 0 for no limit.</param>
    [Theory]
    [InlineData(1500, 2000, 20_000, "[color=#FF0000]1500[/color]/2万")]
    [InlineData(1500, 2000, 0, "1500")]
    [InlineData(123_456_789_012, 0, 0, "1230亿")]
    public void A_counter_follows_its_currency(long count, int redValue, int maxValue, string expected)
    {
        var counter = CurrencyDisplay.CreateInstance();
        (counter.redValue, counter.maxValue) = (redValue, maxValue);
        counter.Init(E_ITEM_EASY.explorePoint);
        GiveItem(E_ITEM_EASY.explorePoint, count);
        // Adding the item changes nothing on the counter; this event makes it read the new count.
        // With a maximum, 1500 is below 2000 and turns red. 123,456,789,012 is 1234.5亿, cut to
        // three digits: 1230亿.
        EventMgr.Ins.Send(E_HttpEvent.REFRESH_ITEMS);
        Assert.Equal(expected, counter.m_value.text);
        const float minTextWidth = 75, iconAndMargins = 93;
        // The width follows the text but never falls below 75 + 93 = 168; a text 100 wide gives
        // 193.
        Assert.Equal(Math.Max(minTextWidth, counter.m_value.width) + iconAndMargins, counter.width);
    }

    [Fact]
    public void A_jump_calls_the_method_that_is_marked_with_the_feature()
    {
        // The same list that JumpRecord.Open adds to, so it fills up while the test runs.
        var jumps = GameContext.Current.Get<JumpRecord>().Features;
        // The hub itself needs a player who has logged in.
        Ui.UIPool["Main.StartUI"] = (UiComponent)UiRoot.Ins.AddChild(StartUI.CreateInstance());
        var window = Ui.OpenView<ttWindow>();
        // A stage at which all features are unlocked.
        NetworkMgr.inst.m_HttpAfkCheck = new() { stageId = 999 };
        const E_SYSTEM_TYPE unknown = (E_SYSTEM_TYPE)9999;
        // Only the club may leave a record. The other values must pass without an exception, even
        // one that the enum doesn't define.
        foreach (var feature in new[] { E_SYSTEM_TYPE.Club, E_SYSTEM_TYPE.None, E_SYSTEM_TYPE.Search, unknown })
            Ui.jumpSystem((int)feature);
        Assert.Equal([E_SYSTEM_TYPE.Club], jumps);
        // For a locked feature, the player stays in the town and is told why.
        NetworkMgr.inst.m_HttpAfkCheck.stageId = 0;
        Ui.jumpSystem((int)E_SYSTEM_TYPE.Tower);
        Assert.True(window.IsDisposed);
        Assert.Equal(UsefulStuff.toSystemCfg((int)E_SYSTEM_TYPE.Tower).openDesc, Assert.Single(Ui.noticeShow).m_msg.text);
    }

    [Fact]
    public void A_chest_shows_the_state_of_its_reward()
    {
        var chest = TreasureBox.CreateInstance();
        UiRoot.Ins.AddChild(chest);
        var reward = new Rewards { medalCount = 40 };
        chest.Init(reward, index: 1);
        reward.taskCompleted = true;
        // Changing the fields doesn't reach the chest. Init has hooked it to onRefresh, which has
        // to be called after each change.
        reward.onRefresh!();
        Assert.Equal("40", chest.title);
        Assert.Equal("Unclaimed", chest.m_status.SelectedPage);
        Assert.True(chest.m_ready2.IsPlaying);
        reward.rewarded = true;
        reward.onRefresh!();
        Assert.Equal("Received", chest.m_status.SelectedPage);
        Assert.False(chest.m_ready2.IsPlaying);
        chest.Dispose();
        // The reward can outlive the chest, so a disposed chest must unhook itself, or the next
        // refresh would call into it.
        Assert.Null(reward.onRefresh);
    }

    /// <param name="index">The number of the hero's skill, from 1.</param>
    [Theory]
    [InlineData(1, true, 1, "英雄达到6星自动升级")]
    [InlineData(2, true, 3, "英雄达到1阶解锁")]
    [InlineData(3, false, 2, "英雄达到9星自动升级")]
    [InlineData(4, false, 3, "已满级")]
    public void A_skill_tip_says_how_the_skill_is_unlocked_or_upgraded(int index, bool isLocked, int level, string expected)
    {
        // Any skill of the right level will do, because the expected text depends on the level,
        // the index and the lock, not on the skill itself.
        int skill = CfgMgr.inst.skillCfg.cfgData.First(row => row.Lv == level).id;
        Assert.Equal(expected, Ui.openDialog<skillTip>(view => view.onOpened(skill, index, isLocked)).m_upgradeTip.text);
    }

    /// <summary>
    /// The cases are a stun by 牛魔王 that lasts until the end of the next round, a skill by 雷震子 whose text names two states, and a
    /// shield, which the skill's own text explains.
    /// </summary>
    [Theory]
    [InlineData(20401200, "【眩晕】到下回合结束都不能行动")]
    [InlineData(10501500, "【眩晕】本回合不能行动", "【迟缓】速度降低30%")]
    [InlineData(10301200)]
    public void States_that_a_skill_text_names_are_explained_below_it(int skill, params string[] expected)
    {
        var tip = Ui.openDialog<skillTip>(view => view.onOpened(skill, skillIndex: 1, isLocked: false));
        // The shield's case passes no texts, so expected is an empty array and no line may be
        // visible.
        Assert.Equal(expected, VisibleStates(tip));
    }

    /// <summary>小郎中 strengthens two allies with each normal attack, and only the text of that attack says so.</summary>
    [Fact]
    public void The_tip_of_a_heros_first_skill_also_explains_his_normal_attack()
    {
        var skills = skillInfo.CreateInstance();
        const int youngHealer = 30002;
        skills.init(youngHealer);
        skills.m_skill1.SimulateClick();
        var tip = Ui.getView<skillTip>()!;
        Assert.Contains("\n普通攻击：造成", tip.m_skillDesc.text);
        // The states of the normal attack come after those of the skill, so the one looked for is
        // the last.
        Assert.StartsWith("【振奋】", VisibleStates(tip).Last());
    }

    /// <summary>
    /// Lists the texts from the top line down and skips hidden lines, whose text says nothing about
    /// what the player sees.
    /// </summary>
    private static IEnumerable<string> VisibleStates(skillTip tip)
    {
        UiText[] lines = [tip.m_buff1, tip.m_buff2, tip.m_buff3, tip.m_buff4];
        return lines.Where(static line => line.visible).Select(static line => line.text);
    }

    [Fact]
    public void Buttons_that_share_a_property_are_blocked_until_the_reply()
    {
        var (one, other) = (new UiButton(), new UiButton());
        var canExecute = new ReactiveProperty<bool>(true);
        // Stands for a server that hasn't answered: the request stays open until the test
        // completes it.
        var reply = new Subject<Unit>();
        int requests = 0;
        Observable<Unit> Request(Unit _)
        {
            requests++;
            return reply;
        }
        one.BindToOnClick(canExecute, Request).AddTo(one);
        other.BindToOnClick(canExecute, Request);
        one.SimulateClick();
        // Blocked through the shared canExecute, although this button has sent nothing itself, so
        // requests stays at 1.
        other.SimulateClick();
        Assert.Equal(1, requests);
        Assert.False(one.touchable);
        Assert.False(other.touchable);
        // Completion alone frees both buttons; the reply needs no value.
        reply.OnCompleted();
        Assert.True(one.touchable && other.touchable);
        // AddTo ends the subscription with the button.
        one.Dispose();
        Assert.Equal(0, one.onClick.Count);
    }

    [Fact]
    public void Arrows_show_on_which_sides_a_list_continues()
    {
        var page = new UiComponent { Size = new(720, 300) };
        var list = new UiList { Flow = ListFlow.Row, RowLayout = "itemCell", Size = new(400, 120) };
        page.AddChild(list);
        list.scrollPane!.Direction = ScrollDirection.Horizontal;
        // Twenty cells are far wider than the 400 of the list, so it starts at its left end with
        // more to the right.
        list.numItems = 20;
        var arrows = new listArrow(list, offsetX: 0, offsetY: 0);
        bool[] VisibleArrows() => [arrows.m_leftArrow.visible, arrows.m_rightArrow.visible];
        Assert.Equal([false, true], VisibleArrows());
        list.scrollPane.HorizontalShare = .5f;
        Assert.Equal([true, true], VisibleArrows());
        list.scrollPane.HorizontalShare = 1;
        Assert.Equal([true, false], VisibleArrows());
    }

    [Fact]
    public void Rewards_without_a_count_are_left_out()
    {
        List<HttpResultItem> lines =
            [TestReward.WonItem(E_ITEM_EASY.gold, 5), TestReward.WonItem(E_ITEM_EASY.gem, 0), TestReward.WonHero(ChangE, stars: 5)];
        var window = Ui.openDialog<RewardUI>(view => view.onOpened(lines));
        // The window removes the gem line, with its count of 0, from the very list that it was
        // given. The hero stays.
        Assert.Equal(2, lines.Count);
        Assert.Equal(2, window.m_rewardList.numItems);
        Assert.False(window.m_rewardList.scrollPane!.IsDraggable);
        host.Advance(100);
        // Rewards that arrive while the window is open are added to it.
        new NetworkScreensOnStage().ShowRewards([TestReward.WonItem(E_ITEM_EASY.heroExp, 7)]);
        // Later rewards go to the end, behind those already shown.
        Assert.Equal([E_ITEM_EASY.gold, ChangE, E_ITEM_EASY.heroExp], Ui.getView<RewardUI>()!.rewardList.ConvertAll(static line => line.itemTypeId));
        host.Advance(100);
    }

    [Theory]
    [InlineData(0, 4)]
    [InlineData(2, 2)]
    public void A_hero_among_rewards_has_the_stars_of_the_table_unless_the_reward_says_how_many(int stars, int expected)
    {
        var cell = heroItemCell.CreateInstance();
        cell.init(TestReward.Hero(ChangE, stars));
        var row = cell.m_heroCfg.m_starRoot;
        // Counts visible stars only. A reward with 0 stars takes the table's number, 4 for this
        // hero, while 2 overrides it.
        Assert.Equal(expected, new[] { row.m_star1, row.m_star2, row.m_star3, row.m_star4, row.m_star5 }.Count(static star => star.visible));
    }
}

/// <summary>Records jumps to the club, a feature that the game doesn't have. The mark is found like those of real screens.</summary>
public sealed class JumpRecord
{
    /// <summary>
    /// Belongs to the record in the context and isn't static, so jumps of one case don't show up in
    /// another.
    /// </summary>
    public List<E_SYSTEM_TYPE> Features { get; } = [];

    /// <summary>
    /// The method is static, so it finds its record through the current context, the same way as
    /// the test does.
    /// </summary>
    [Feature(E_SYSTEM_TYPE.Club)]
    public static void Open(E_SYSTEM_TYPE feature) => GameContext.Current.Get<JumpRecord>().Features.Add(feature);
}
