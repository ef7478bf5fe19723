using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Helpers for tests with other players.</summary>
public static class OtherPlayers
{
    public static List<Card> Inhabitants(this ServerFixture server) =>
        [.. server.World.People.Values.Where(card => card.invented).OrderBy(card => card.id)];

    /// <summary>Sets the relation between two players without notifying them.</summary>
    public static void SetRelation(this ServerFixture server, string one, string other, FriendShipState state) => server.Change(one, player =>
        server.World.Relations.Change(player, set =>
        {
            var mirrored = state switch
            {
                FriendShipState.Accept => FriendShipState.Request,
                FriendShipState.Request => FriendShipState.Accept,
                FriendShipState.Black => FriendShipState.Stranger,
                _ => state,
            };
            set(server.World.Relations[one, other] with { State = state });
            set(server.World.Relations[other, one] with { State = mirrored });
        }));

    /// <summary>Waits for a notice from the server's socket. That takes real time, while the game's clock stands still.</summary>
    public static void WaitForNotice(Action<double> pass, Func<bool> condition)
    {
        long started = System.Diagnostics.Stopwatch.GetTimestamp();
        while (!condition())
        {
            if (System.Diagnostics.Stopwatch.GetElapsedTime(started).TotalSeconds > 60) throw new TimeoutException("The awaited news never came.");
            Thread.Sleep(1);
            pass(1);
        }
    }

    /// <summary>A message in the world chat, as if the server had sent it.</summary>
    public static void Says(string uid, ChatContent content) =>
        NetworkMgr.inst.receiveChatMsg(new() { channel_id = SocketChannelMsg.World, sender_id = uid, content = Json.Write(content) });

    public static void Says(this Card speaker, string text) =>
        Says(speaker.Uid(), new() { message = text, senderName = speaker.name, senderAvater = $"{speaker.avatar}", senderLv = speaker.level });
}
