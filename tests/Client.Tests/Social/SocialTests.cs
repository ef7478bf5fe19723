using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.UiKit;
using Toybox.UiKit.Drawing;
using static Toybox.Config.FriendShipState;

namespace Toybox.Tests;

/// <summary>Friends, mail and chat, with other players on the same server.</summary>
public sealed class SocialTests : PlayerTest
{
    /// <summary>At this stage, all of these features are unlocked.</summary>
    private const int Stage = 12;

    public SocialTests() => Player.Stage(Stage);

    private static NetworkFriend Service => NetworkFriend.inst;
    private static NetworkMgr Net => NetworkMgr.inst;

    [Fact]
    public void Requests_coins_and_the_end_of_a_friendship_arrive_while_the_game_runs()
    {
        using var other = LogInOtherPlayer();
        var thePlayer = new { ids = new[] { Player.Uid } };
        other.Call("friend.Add", thePlayer);
        // "Accept" are the requests that the player can accept.
        WaitForNotice(() => Service.friendsCount(Accept) == 1);
        // A player who is also found by a search is still only one entry, and adding him accepts his request.
        var found = Assert.Single(Player.Await(() => Service.OnSearch(other.Uid))!);
        Player.Await(() => Service.OnAddFirend(other.Uid, FriendAddType.Uid));
        Assert.Equal([found], Service.OnGetFriendInfo(Friends));

        var screen = UIMgr.Ins.OpenView<FriendUI>();
        Wait(600);
        var row = (FriendManagerNode)screen.m_friendList.ChildAt(0);
        Assert.False(row.m_leftBtn.visible);
        other.Call("friend.SendFriendCoin", new { uid = Player.Uid });
        WaitForNotice(() => row.m_leftBtn.visible);
        Tap(row.m_leftBtn);
        Tap(row.m_RightBtn);
        Assert.False(row.m_leftBtn.visible);
        Assert.False(row.m_RightBtn.visible);
        // The player can receive the coins of 50 friends a day.
        Assert.Equal("49", screen.m_receiveCount.text);

        Player.PassTime(TimeSpan.FromDays(1));
        Host.Until(() => row.m_RightBtn.visible && screen.m_receiveCount.text == "50");
        // The connection of the other player has ended during the day.
        using var otherAgain = Server.Login("other");
        otherAgain.Call("friend.Delete", thePlayer);
        WaitForNotice(() => screen.m_friendCount.text == "0/50");
    }

    [Fact]
    public void Two_invented_players_send_a_request_each_day_and_a_double_tap_answers_only_one()
    {
        WaitForNotice(() => Net.m_worldChannel != null);
        Player.PassTime(TimeSpan.FromMinutes(3));
        WaitForNotice(() => Service.friendsCount(Accept) == 2);
        UIMgr.Ins.OpenView<FriendManagerUI>();
        Wait(600);
        Tap("FriendManagerUI.m_list[0].m_RightBtn", thenMs: 100);
        Tap("FriendManagerUI.m_list[0].m_RightBtn");
        Player.PassTime(TimeSpan.FromHours(1));
        Player.Await(() => Service.OnGetFriendsList(Accept));
        Assert.Equal(1, Service.friendsCount(Accept));
        Player.PassTime(TimeSpan.FromDays(1));
        WaitForNotice(() => Service.friendsCount(Accept) == 3);
    }

    [Fact]
    public void A_found_player_can_get_a_request_after_he_was_unblocked()
    {
        using var other = LogInOtherPlayer();
        Player.Await(() => Service.OnBlackFriend(other.Uid, FriendAddType.Uid));
        var screen = UIMgr.Ins.OpenView<FriendManagerUI>();
        screen.m_status.SelectedPage = "Add";
        Wait(600);
        Finger.Type(screen.m_idInput, other.Uid);
        Tap(screen.m_query);
        Player.Await(() => Service.OnDeleteFriend(other.Uid, FriendAddType.Uid));
        Tap("FriendManagerUI.m_list[0].m_addBtn");
        ExpectText("已申请");
    }

    [Fact]
    public void New_mail_shows_a_red_dot_and_is_listed_only_once()
    {
        var hub = OpenHub();
        Player.Await(NetworkMail.inst.ReceiveAllRewards);
        Wait(100);
        Assert.Equal("normal", hub.m_mailBtn.m_rednewState.SelectedPage);
        Server.Change(Player.Uid, static account => account.SendMail("通知", "没有附件"));
        // New mail is read every five minutes.
        Host.Until(() => hub.m_mailBtn.m_rednewState.SelectedPage == "red", 301_000);
        // The welcome mail and the new one.
        Player.Await(() => NetworkMail.inst.MailById([1, 2]));
        Assert.Equal([2, 1], NetworkMail.inst.mails.Select(mail => mail.id));
        var letter = UIMgr.Ins.OpenView<MailInfoUI>(view => view.onOpened(NetworkMail.inst.mails[0]));
        Assert.False(letter.m_button.IsShown);
        // It is a few minutes after ten, and minutes have two digits.
        Assert.Matches(@"^\d+:0\d ", letter.m_daily.text);
    }

    [Fact]
    public void Typed_markup_stays_text_and_only_emoji_codes_become_pictures()
    {
        const string Smile = "<img src='kit://Main/emoji_1'width='48' height='48'/>";
        Assert.Equal($"{Smile}好{Smile}", ChatText.replaceEmojis("[微笑]好[微笑]"));
        // Escaping puts this character behind the brackets, so that they don't begin a mark.
        const string Invisible = "\u2060";
        foreach (string typed in new[] { "[不是表情][微笑]", "]微笑[", "[color=#ff0000]x", "x[/color]", Smile })
            Assert.Equal(typed, RichText.WithoutMarks(ChatText.replaceEmojis(typed)).Replace(Invisible, ""));
    }

    [Fact]
    public void The_world_channel_scrolls_to_new_messages_unless_the_player_reads_old_ones()
    {
        var list = OpenChat().m_worldList;
        var speaker = Server.Inhabitants()[0];
        // Messages of one, two and three lines.
        for (int i = 0; i < 30; i++) speaker.Says(new string('长', i % 3 * 30 + 1));
        Assert.Equal(1, list.scrollPane!.percY);
        Assert.All(Enumerable.Range(0, list.ChildCount).Select(i => (ChatLine)list.ChildAt(i)), line =>
        {
            const float maxTextWidth = 550, aroundText = 68;
            Assert.InRange(line.m_msgLine.m_msgText.width, 1, maxTextWidth);
            Assert.Equal(aroundText + line.m_msgLine.m_msgText.height, line.height, .01);
        });
        list.scrollPane.ScrollY = 300;
        speaker.Says("又一句");
        Assert.Equal(300, list.scrollPane.ScrollY);
    }

    [Fact]
    public void A_message_that_is_refused_as_too_early_stays_in_the_input()
    {
        Send(OpenChat(), "一");
        WaitForNotice(() => Net.worldCMDataHistory.Count == 1);
        UIMgr.Ins.CloseView<ChatWindow>();
        var window = OpenChat();
        // The server requires a pause of five seconds. This keeps the pause from ending while a slow test opens the window.
        Server.Change(Player.Uid, static account => account.Part<Server.ChatState>().lastInWorld = account.World.Clock.Now);
        Send(window, "二");
        ExpectText("你发送得太快了");
        Assert.Equal("二", window.m_chatInput.m_inputText.text);
        Assert.DoesNotContain(Net.worldCMDataHistory, static line => line.content.message == "二");
    }

    [Fact]
    public void Invented_players_answer_in_the_world_channel_only_once_and_then_leave_it_to_players()
    {
        var window = OpenChat();
        // Now they notice that a player is there.
        Player.PassTime(TimeSpan.FromSeconds(1));
        Send(window, "有人吗，救救我");
        Player.PassTime(TimeSpan.FromSeconds(10));
        WaitForNotice(() => Net.worldCMDataHistory.Count == 2);
        Assert.Contains("看不懂你写的话", Net.worldCMDataHistory[1].content.message);
        // Usually they write at least every two minutes. They only do so again after the fifth step.
        for (int step = 0; step < 5; step++) Player.PassTime(TimeSpan.FromMinutes(2));
        WaitForNotice(() => Net.worldCMDataHistory.Count > 2);
        Assert.Equal(3, Net.worldCMDataHistory.Count);
    }

    [Fact]
    public void Messages_from_the_time_offline_are_marked_as_unread_until_the_conversation_is_opened()
    {
        using var other = LogInOtherPlayer();
        string channel = other.Call<ChatChannel>("chat.JoinTalk", new { uid = Player.Uid }).id;
        void Write() => other.Call("chat.Write", new { channel, content = """{"message":"在吗"}""" });
        Net.recentsDic[other.Uid] = "先下了";
        Net.Logout();
        Write();
        Player.Await(Net.OnSocket);
        Player.Await(Net.checkUnreadMsg);

        var window = OpenChat();
        Assert.Equal("red", window.m_talkTagBtn.m_rednewState.SelectedPage);
        Tap(window.m_talkTagBtn);
        Assert.True(((talkLine)window.m_talkList.ChildAt(0)).m_red.visible);
        ExpectText("给你发来了消息");
        Tap(window.m_talkList.ChildAt(0));
        Write();
        Write();
        WaitForNotice(() => window.m_chatList.numItems == 3);
        Wait(100);
        Assert.Empty(Net.unreadList);
        Assert.Empty(Player.Await(Net.checkUnreadMsg)!);

        // After the player has left the conversation, new messages are unread again.
        Tap(window.m_targetBackBtn);
        Write();
        WaitForNotice(() => window.m_chatList.numItems == 4);
        Wait(100);
        Assert.True(ChatTitle.HasUnread());
    }

    [Fact]
    public void The_chat_ticker_of_the_hub_pauses_while_the_chat_window_is_open()
    {
        var ticker = OpenHub().m_chatTitle;
        var speaker = Server.Inhabitants()[0];
        Wait(1000);
        Tap(ticker.m_chatBtn);
        speaker.Says("一");
        Assert.False(ticker.isBubbleOpen);
        Tap("ChatWindow.m_closeBtn");
        speaker.Says("二");
        // A message stays in the ticker for four seconds.
        Wait(3900);
        Assert.True(ticker.isBubbleOpen);
        Wait(200);
        Assert.False(ticker.isBubbleOpen);
    }

    private Caller LogInOtherPlayer()
    {
        var other = Server.Login("other");
        Server.Change(other.Uid, static account => account.SetStage(Stage));
        WaitForNotice(() => Net.m_worldChannel != null);
        return other;
    }

    private ChatWindow OpenChat()
    {
        WaitForNotice(() => Net.m_worldChannel != null);
        var window = UIMgr.Ins.OpenView<ChatWindow>();
        Wait(600);
        return window;
    }

    private void Send(ChatWindow window, string text)
    {
        Finger.Type(window.m_chatInput.m_inputText, text);
        Tap(window.m_chatInput.m_sendBtn);
    }

    private void WaitForNotice(Func<bool> condition) => OtherPlayers.WaitForNotice(Wait, condition);
}
