using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Helpers for tests with other players.</summary>
public static class OtherPlayers
{
    /// <summary>The invented players who live in the server's world, in a fixed order.</summary>
    public static List<Card> Inhabitants(this ServerFixture server) =>
        [.. server.World.People.Values.Where(card => card.invented).OrderBy(card => card.id)];

    /// <summary>Sets the relation between two players without notifying them.</summary>
    /// <param name="state">What the other player is for the first one.</param>
    public static void SetRelation(this ServerFixture server, string uid, string otherUid, FriendShipState state) => server.Change(uid, player =>
        server.World.Relations.Change(player, store =>
        {
            // What the first player is for the other one. Accept: a request has arrived. Request: a request was sent.
            var oppositeState = state switch
            {
                FriendShipState.Accept => FriendShipState.Request,
                FriendShipState.Request => FriendShipState.Accept,
                FriendShipState.Black => FriendShipState.Stranger,
                _ => state,
            };
            store(server.World.Relations[uid, otherUid] with { State = state });
            store(server.World.Relations[otherUid, uid] with { State = oppositeState });
        }));

    /// <summary>Waits for a notice from the server's socket. That takes real time, while the game's clock stands still.</summary>
    /// <param name="pass">Lets the game run for a number of milliseconds.</param>
    public static void WaitForNotice(Action<double> pass, Func<bool> condition)
    {
        long started = System.Diagnostics.Stopwatch.GetTimestamp();
        while (!condition())
        {
            if (System.Diagnostics.Stopwatch.GetElapsedTime(started).TotalSeconds > 60)
                throw new TimeoutException("The expected notice didn't arrive.");
            Thread.Sleep(1);
            pass(1);
        }
    }

    /// <summary>A message in the world chat, as if the server had sent it.</summary>
    public static void Says(string uid, ChatContent content) =>
        NetworkMgr.inst.receiveChatMsg(new() { channel_id = SocketChannelMsg.World, sender_id = uid, content = Json.Write(content) });

    /// <summary>A message from one of the invented players.</summary>
    public static void Says(this Card speaker, string text) =>
        Says(speaker.Uid(), new() { message = text, senderName = speaker.name, senderAvater = $"{speaker.avatar}", senderLv = speaker.level });
}
