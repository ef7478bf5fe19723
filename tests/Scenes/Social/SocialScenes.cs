/*
 * Three scenes play through the friend list, the mailbox and the chat, as a player with a server
 * and other players around him. Steps lists named actions and, with Until, the conditions that
 * must come true; each step starts from the state and the open windows that the ones before it
 * left, so their order can't be changed freely. Other players act in two ways: a change on the
 * server, which the client must then fetch or be told about, or a chat message handed straight to
 * the client. Where the server's socket brings the news, OtherPlayers.WaitForNotice lets the game
 * run until it has arrived.
 */
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Friends: finding them, answering requests, blocking, and sending coins.</summary>
public sealed class FriendScene : PlayerScene<FriendUI>
{
    /// <summary>From how many friends the player can receive coins each day.</summary>
    private const int DailyGifts = 50;

    private static NetworkFriend Service => NetworkFriend.inst;

    protected override void Steps()
    {
        Step("no friends yet", () =>
        {
            Player.Stage(12);
            UIMgr.Ins.OpenFeature(E_SYSTEM_TYPE.Friend);
        });
        Step("recommendations", () => Tap(Screen.m_findBtn));
        Step("send a request to a player, and search for him", () =>
        {
            Wait(600);
            // The id is read from the row whose button is tapped next, so the search is for the
            // same player who gets the request.
            string uid = Find<FriendManagerNode>("FriendManagerUI.m_list[0]").friend.user.id;
            Tap("FriendManagerUI.m_list[0].m_addBtn");
            Type(Find<UiInput>("FriendManagerUI.m_idInput"), uid);
            Tap("FriendManagerUI.m_query");
        });
        Step("no requests", () => Tap("FriendManagerUI.m_applicationTab"));
        Step("requests arrive", () =>
        {
            // Accept means that a request has arrived, so these seven players each have one
            // waiting for this player.
            foreach (var card in Server.Inhabitants().Take(7)) Server.SetRelation(Player.Uid, card.Uid(), FriendShipState.Accept);
            // One of the seven gets a very long name, to show how a row copes with it.
            Server.Change(Server.Inhabitants()[0].Uid(), static account => account.Profile.displayName = "名字特别特别长的发条骑士");
            // SetRelation notifies nobody, so the client has to ask for the list itself. This
            // comes after both changes, so that the answer contains them.
            Player.Await(() => Service.OnGetFriendsList(FriendShipState.Accept));
        });
        Step("accept all; nobody is blocked", () =>
        {
            Tap("FriendManagerUI.m_allAgree");
            Tap("FriendManagerUI.m_blackTab");
        });
        // The last inhabitant is taken because the first ones have just become friends.
        Step("a blocked player", () => Player.Await(() => Service.OnBlackFriend(Server.Inhabitants()[^1].Uid(), FriendAddType.Uid)));
        Step("friends who have sent coins", () =>
        {
            Tap("FriendManagerUI.m_dialog.m_closeButton");
            Player.PassTime(TimeSpan.FromSeconds(5));
            // TrueForAll is also true for an empty list, so this wait only means something because
            // the requests were accepted before.
            OtherPlayers.WaitForNotice(Wait, () => Screen.list.TrueForAll(friend => friend.user.MetaData!.friendCoinStatus.friendCoinToMe.count > 0));
        });
        Step("receive coins from the first, send coins to the second", () =>
        {
            Tap("FriendUI.m_friendList[0].m_leftBtn");
            Tap("FriendUI.m_friendList[1].m_RightBtn");
        });
        Step("receive and send all coins", () => Tap(Screen.m_fullAuto));
        // One gift from each friend counts against the limit, including the one received by a
        // single tap before. With seven friends in the list, 50 - 7 = 43 must be shown.
        Until("the daily limit is updated", () => Screen.m_receiveCount.text == $"{DailyGifts - Screen.list.Count}");
    }
}

/// <summary>The mailbox, and mails with and without rewards.</summary>
public sealed class MailScene : PlayerScene<MailUI>
{
    protected override void Steps()
    {
        // Only two mails are sent here. The third is the welcome mail, which the account already
        // has.
        Step("three mails", () =>
        {
            Player.Change(static account =>
            {
                account.SendMail("今晚停服维护", string.Concat(Enumerable.Repeat("发条需要上油，玩具们今晚早点休息。", 24)));
                // This mail carries eight rewards: a hero, gold, and 300 of each of six items. It
                // is sent last and so gets row 0, above the long mail in row 1.
                account.SendMail("竞技场赛季奖励：恭喜你进入了前一百名", "你在上个赛季排在第[color=#AE2701]37[/color]名。",
                    [TestReward.Hero(30001), TestReward.Item(E_ITEM_EASY.gold, 12_860_000),
                        .. new[] { 2, 4, 6, 201, 202, 204 }.Select(static item => TestReward.Item(item, 300))]);
            });
            UIMgr.Ins.OpenFeature(E_SYSTEM_TYPE.Mail);
        });
        // The newest mail is at the top, so the first one is the last row.
        Step("open the welcome mail", () => Tap(Screen.m_list.ChildAt(2)));
        Step("claim its rewards", () => Tap("MailInfoUI.m_button"));
        Step("the rewards are claimed", () => UIMgr.Ins.CloseView<RewardUI>());
        Step("a long mail without rewards", () => OpenNext(row: 1));
        Step("a mail with many rewards", () => OpenNext(row: 0));
        Step("all mails are read", () => Tap("MailInfoUI.m_dialog.m_closeButton"));
        // All three mails have been opened by now, but only the welcome mail's rewards were
        // claimed. The one with many rewards must survive this.
        Step("delete the read mails", () => Tap(Screen.m_deleteRead));
        Until("the mail with unclaimed rewards stays", () => Screen.m_list.numItems == 1);
        Step("claim all", () => Tap(Screen.m_allReceive));
        Step("the mailbox is empty", () =>
        {
            // The reward window has to go first, since Tap throws when something covers its
            // target.
            UIMgr.Ins.CloseView<RewardUI>();
            Tap(Screen.m_deleteRead);
        });
        Until("a hint says so", () => Screen.m_status.SelectedPage == "NoMail");
    }

    /// <summary>Closes the open mail, and opens another one.</summary>
    private void OpenNext(int row)
    {
        Tap("MailInfoUI.m_dialog.m_closeButton");
        // Gives the closed mail time to disappear before a row beneath it is tapped.
        Wait(600);
        Tap(Screen.m_list.ChildAt(row));
    }
}

/// <summary>The chat: the world channel, private conversations, and the ticker in the hub.</summary>
public sealed class ChatScene : PlayerScene<ChatWindow>
{
    protected override void Steps()
    {
        Step("the ticker in the hub", () =>
        {
            Player.Stage(12);
            OpenHub();
            Wait(1000);
            // Says hands the message directly to the client's network manager, so there is no
            // notice to wait for.
            Server.Inhabitants()[0].Says("刚抽到新英雄[庆祝]，开心得转了三圈");
        });
        Step("the world channel", () =>
        {
            var people = Server.Inhabitants();
            people[1].Says("好");
            // An emoji code stands beside colour and image markup, to show what the chat makes of
            // each in a player's text.
            people[2].Says("[微笑][color=#ff0000]x[/color] <img src='kit://Main/gold'/>");
            // Six times eleven characters make 66, followed by two emoji codes, so the message is
            // a long one.
            people[3].Says(string.Concat(Enumerable.Repeat("幻境第九波到底怎么过啊", 6)) + "[大哭][大哭]");
            Tap("StartUI.m_chatTitle.m_chatBtn");
        });
        Step("pick an emoji", () =>
        {
            Type(Screen.m_chatInput.m_inputText, "大家好");
            Tap(Screen.m_chatInput.m_faceBtn);
            Wait(300);
            Tap("emojiUI.m_emojiList[1]");
        });
        // The four messages from other players, the one for the ticker included, and the player's
        // own make five.
        Step("send a message", () => Send(Screen.m_worldList, expectedLines: 5));
        Step("a speaker's card", () => Tap("ChatWindow.m_worldList[3].m_msgLine.m_talkUser"));
        Step("a private conversation with him", () => Tap("playerCard.m_chatBtn"));
        Step("he answers a message", () =>
        {
            // The server requires this pause between two messages.
            Wait(5000);
            Type(Screen.m_chatInput.m_inputText, "先把英雄升到二十级，再带上一个会治疗的，我就是这么过的[加油]");
            Send(Screen.m_chatList, expectedLines: 1);
            // Lets the game's time for an answer go by. The wait after it is for the socket, until
            // the list has the player's message and the reply.
            Player.PassTime(TimeSpan.FromSeconds(10));
            OtherPlayers.WaitForNotice(Wait, () => Screen.m_chatList.numItems == 2);
        });
        Step("recent contacts", () =>
        {
            // The task isn't awaited; the condition below shows its effect. This sender hasn't
            // spoken before, so he becomes the second contact beside the partner of the private
            // conversation.
            Server.World.Chat.SendAnswer(Server.Inhabitants()[5], Player.Uid, "在吗？[疑问]").Forget();
            OtherPlayers.WaitForNotice(Wait, () => NetworkMgr.inst.recentsDic.Count == 2);
            Tap(Screen.m_targetBackBtn);
        });
        Step("pick a friend", () =>
        {
            // Friends is the same state seen from both sides. As it is only set on the server, the
            // list is fetched before the picker opens.
            foreach (var card in Server.Inhabitants().Take(3)) Server.SetRelation(Player.Uid, card.Uid(), FriendShipState.Friends);
            Player.Await(() => NetworkFriend.inst.OnGetFriendsList(FriendShipState.Friends));
            Tap(Screen.m_startTalkBtn);
            Tap("ChatWindow.m_friendList[1]");
        });
        Step("a new conversation", () => Tap(Screen.m_createChatBtn));
        Until("it is with this friend", () => Screen.m_targetName.text == Screen.m_friendDatas[1].user.display_name);
        Step("there is no club", () => Tap(Screen.m_clubTagBtn));
    }

    /// <summary>
    /// Sends the text that is already in the input field, and waits until the list has at least the
    /// expected number of rows. Callers must count the rows that are there before, as a number that
    /// is too low ends the wait at once.
    /// </summary>
    private void Send(UiList list, int expectedLines)
    {
        Tap(Screen.m_chatInput.m_sendBtn);
        OtherPlayers.WaitForNotice(Wait, () => list.numItems >= expectedLines);
    }
}
