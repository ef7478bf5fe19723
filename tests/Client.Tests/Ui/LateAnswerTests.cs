/*
 * Plays through screens whose server replies come late and checks that a reply takes effect only
 * where the player still expects it. A test opens its screen, usually calls SlowDown, moves on to
 * another page or selection, and then waits AnswerMs so that the reply meets the changed state.
 * What is loaded before SlowDown is ready at once, so the position of that call decides which
 * replies are late. Several tests then repeat the step patiently, which shows that the same reply
 * does work when nothing has changed.
 */
using System.Numerics;
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Slow connections: when a reply arrives, the player has already changed the page or selected something else.</summary>
public sealed class LateAnswerTests : PlayerTest
{
    /// <summary>
    /// In milliseconds, as Wait takes them. SlowDown divides by 1000 because the lag is set in
    /// seconds: 2000 becomes 2.
    /// </summary>
    private const double AnswerMs = 2000;

    public LateAnswerTests() => Player.Stage(40).Team(level: 20);

    private static NetworkMgr Net => NetworkMgr.inst;

    [Fact]
    public void A_late_conversation_does_not_replace_the_world_channel()
    {
        using var other = Server.Login("other");
        // The last message of a conversation, so that it is in the list.
        Net.recentsDic[other.Uid] = "在吗";
        var window = OpenChat();
        Tap(window.m_talkTagBtn);
        // The talk page was opened before this call, so its list is already filled and has a first
        // row to tap.
        SlowDown();
        Tap(window.m_talkList.ChildAt(0));
        Tap(window.m_worldTagBtn);
        Wait(AnswerMs);
        Assert.Equal("world", window.m_chatState.SelectedPage);
        Assert.Equal(SocketChannelMsg.World, window.m_chatInput.m_channel);

        // If the player waits for the replies, the conversation opens.
        Tap(window.m_talkTagBtn, AnswerMs + 600);
        // The 600 ms beyond the lag leave the screen time to react to the reply.
        Tap(window.m_talkList.ChildAt(0), AnswerMs + 600);
        Assert.Equal("talk", window.m_chatState.SelectedPage);
        Assert.Equal(Net.talksList[other.Uid].id, window.m_chatInput.m_channel);
    }

    [Fact]
    public void A_refused_message_does_not_return_to_the_input_of_another_channel()
    {
        var input = OpenChat().m_chatInput;
        input.m_channel = "unknown channel";
        input.m_inputText.text = "只说给你听";
        Player.Await(() =>
        {
            // The sending has begun but is not awaited yet when the channel changes. The refusal
            // for the unknown channel therefore meets an input that now belongs to the world
            // channel, and putting the text back would offer it to the wrong readers.
            var sent = input.sendBtnOnClick();
            input.m_channel = SocketChannelMsg.World;
            return sent;
        });
        Assert.Equal("", input.m_inputText.text);
    }

    [Fact]
    public void A_requested_profile_card_opens_only_while_its_page_is_shown()
    {
        var window = OpenChat();
        Server.Inhabitants()[0].Says("大家好");
        SlowDown();
        var head = ((ChatLine)window.m_worldList.ChildAt(0)).m_msgLine.m_talkUser;
        // The same head is tapped again below, so the two outcomes differ only in whether the
        // world page is still shown when the reply comes.
        Tap(head);
        Tap(window.m_clubTagBtn);
        Wait(AnswerMs);
        Assert.False(UIMgr.Ins.isOpen<playerCard>());
        Tap(window.m_worldTagBtn);
        Tap(head, AnswerMs + 600);
        Assert.True(UIMgr.Ins.isOpen<playerCard>());
    }

    [Fact]
    public void A_selected_avatar_stays_selected_when_the_list_arrives()
    {
        SlowDown();
        var dialog = UIMgr.Ins.openDialog<HeadIconUI>();
        // Shorter than the lag of 2000 ms: the dialog can be used, but the reply with the list is
        // still on its way.
        Wait(600);
        // Picks an unlocked avatar other than the current one, so that the tap really changes the
        // selection. The index is used for the data and for the list on screen, which must have
        // the same order.
        int index = dialog.headDataList.FindIndex(avatar => avatar.unlock > 0 && $"{avatar.avatarId}" != Net.Avater);
        Tap(dialog.m_headIconList.ChildAt(index));
        string name = dialog.m_curHeadName.text;
        Wait(AnswerMs);
        Assert.Equal(index, dialog.m_headIconList.selectedIndex);
        Assert.Equal(name, dialog.m_curHeadName.text);
    }

    [Fact]
    public void Recommendations_replace_an_earlier_search_result_but_only_on_their_page()
    {
        var screen = UIMgr.Ins.OpenView<FriendManagerUI>();
        screen.m_status.SelectedPage = "Add";
        Wait(1000);
        SlowDown();
        Finger.Type(screen.m_idInput, Server.Inhabitants()[0].Uid());
        Tap(screen.m_query);
        // Search and refresh are under way together, and the list must end up with the later
        // request.
        Tap(screen.m_refresh, AnswerMs + 600);
        // A search for an id finds only one player, so these are the recommendations.
        Assert.True(screen.usingList.Count > 1);

        // Now the page changes while the search is under way. Its single hit must not show up in
        // the list of the other tab, but must be there on return.
        Tap(screen.m_query);
        Tap(screen.m_blackTab, AnswerMs);
        Assert.Empty(screen.usingList);
        Tap(screen.m_addTab);
        Assert.Single(screen.usingList);
    }

    [Fact]
    public void The_map_of_the_expedition_stays_where_the_player_has_scrolled()
    {
        SlowDown();
        UIMgr.Ins.OpenView<ExploreUI>();
        Wait(600);
        var pane = ExploreUI.inst!.m_list.scrollPane!;
        Finger.Drag(new Vector2(360, 500), new(0, 400));
        Wait(AnswerMs);
        float scrolled = pane.ScrollY;
        // The map opens at its lower end.
        float end = pane.ContentHeight - pane.ViewHeight;
        // More than 300 pixels from the end, so a jump back to the opening position would break
        // the comparison below.
        Assert.True(scrolled < end - 300);
        // Until the last reply has come: the expedition needs several requests, one after another.
        Wait(3 * AnswerMs);
        Assert.Equal(scrolled, pane.ScrollY);
    }

    [Fact]
    public void A_tap_on_an_island_before_the_expedition_has_loaded_shows_a_message()
    {
        SlowDown();
        UIMgr.Ins.OpenView<ExploreUI>();
        Wait(600);
        var floors = ExploreUI.inst!.m_list;
        // The map opens at its lower end, so the last floor is the one in view.
        var island = ((ExploreAltarList)floors.ChildAt(floors.numItems - 1)).m_list.ChildAt(0);
        Tap(island);
        ExpectText("还没有连上迷城");
        Wait(4 * AnswerMs);
        Tap(island, thenMs: 600);
        Assert.Equal(1, ExploreUI.inst.m_dialogBox.ChildCount);
    }

    [Fact]
    public void The_arena_opens_at_once_but_shows_opponents_only_when_they_have_arrived()
    {
        OpenHub();
        Wait(500);
        SlowDown();
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.JJC);
        // Half the lag: the view is there, its opponents are not. AnswerMs later, 3000 ms after
        // the jump, the reply is in.
        Wait(1000);
        var arena = UIMgr.Ins.getView<IntegralView>()!;
        Assert.Equal(0, arena.m_integrals.numItems);
        ExpectText("正在寻找对手");
        Wait(AnswerMs);
        Assert.Equal(5, arena.m_integrals.numItems);

        // Without a connection, the opponents stay.
        Server.Stop();
        // The reload cannot reach the server and must keep the five rows instead of emptying the
        // list.
        Player.Await(NetworkIntegral.inst.Reload);
        Assert.Equal(5, arena.m_integrals.numItems);
    }

    private static void SlowDown() => GameContext.Current.Get<NetworkSettings>().Lag = AnswerMs / 1000;

    private ChatWindow OpenChat()
    {
        // The chat is opened only once the world channel is known, because the tests start from
        // that channel.
        OtherPlayers.WaitForNotice(Wait, static () => Net.m_worldChannel != null);
        var window = UIMgr.Ins.OpenView<ChatWindow>();
        Wait(600);
        return window;
    }
}
