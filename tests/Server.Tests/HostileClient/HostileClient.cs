using System.Net;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;
using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// Makes calls as an advanced account. Records each call that fails, that is refused without a message, or that is refused but changes the
/// file.
/// </summary>
internal sealed class HostileClient : IDisposable
{
    private readonly SqliteConnection file;

    /// <summary>What <see cref="ReadStored"/> returned after the last call or change.</summary>
    private string stored = "";

    /// <summary>The number of the last notice that the server has sent. The client confirms it with the next call.</summary>
    private long lastNotice;

    public HostileClient()
    {
        Server = new(settings => settings with { Developers = [], Seed = 5, HasTicker = false, SessionLife = TimeSpan.FromDays(999) },
            TableSet.Load(GameTables.Text));
        Player = Server.Login();
        OtherPlayer = Server.Login("somebody else");
        file = new($"Data Source={Server.File};Pooling=False;Mode=ReadOnly");
        file.Open();
        Server.Change(OtherPlayer.Uid, account =>
        {
            account.MakeVeteran();
            ForeignIds = [account.Heroes.Last().id, account.Runes.Last().id, account.Gear.Last(piece => piece.id.Length > 0).id];
        });
        Change(AccountGrants.MakeVeteran);
    }

    public ServerFixture Server { get; }
    public Caller Player { get; }
    public Caller OtherPlayer { get; }

    /// <summary>A hero, a rune and a piece of gear of the other player.</summary>
    public string[] ForeignIds { get; private set; } = [];

    /// <summary>What was wrong, with the first request that showed it.</summary>
    public SortedDictionary<string, string> Faults { get; } = [];

    private Dictionary<int, long> ItemsOfPlayer => Server.World.ReadAccount(Player.Uid)!.Items.ToDictionary();

    /// <summary>Changes the account. The changes in the file aren't attributed to the next call.</summary>
    public void Change(Action<Player> change)
    {
        Server.Change(Player.Uid, change);
        stored = ReadStored();
    }

    /// <summary>Makes a call, and records what is wrong with the reply.</summary>
    public Outcome Send(string call, string body)
    {
        var itemsBefore = ItemsOfPlayer;
        var (status, text) = Player.Post($"call/{call}?seen={lastNotice}", body);
        Assert.Equal(HttpStatusCode.OK, status);
        var message = JsonNode.Parse(text)!;
        lastNotice = (long)message["at"]!;
        var reply = message["reply"]!;
        string storedBefore = stored;
        stored = ReadStored();
        var outcome = new Outcome(IsGranted: (int)reply["code"]! == httpRes.Ok, HasChanged: stored != storedBefore,
            Message: (string?)reply["msg"] ?? "", reply["data"]);
        if (Server.Log.Count > 0) Faults.TryAdd(call + " failed", $"{body}\n{Server.Log[0]}");
        Server.Log.Clear();
        if (outcome.IsGranted)
        {
            var itemsAfter = outcome.HasChanged ? ItemsOfPlayer : itemsBefore;
            bool hasPaid = itemsBefore.Any(item => itemsAfter.GetValueOrDefault(item.Key) < item.Value);
            if (hasPaid && !PriceTests.Calls.Contains(call)) Faults.TryAdd(call + " takes items: add its price to PriceTests", body);
            bool hasGained = itemsAfter.Any(item => itemsBefore.GetValueOrDefault(item.Key) < item.Value);
            if (hasGained && !RewardTests.Calls.Contains(call)) Faults.TryAdd(call + " gives items: add its reward to RewardTests", body);
            return outcome;
        }
        const char FirstChineseLetter = '\u4e00';
        bool isForPlayers = outcome.Message.Any(letter => letter >= FirstChineseLetter);
        if (!isForPlayers) Faults.TryAdd($"{call} was refused with the message \"{outcome.Message}\", which isn't Chinese", body);
        if (outcome.HasChanged) Faults.TryAdd(call + " was refused, but has changed something", body);
        return outcome;
    }

    public void AssertNoFaults() =>
        Assert.True(Faults.Count == 0,
            string.Join("\n", Faults.Select(fault => $"{fault.Key}: {fault.Value[..Math.Min(fault.Value.Length, 1500)]}")));

    public void Dispose()
    {
        file.Dispose();
        OtherPlayer.Dispose();
        Player.Dispose();
        Server.Dispose();
    }

    /// <summary>
    /// Everything in the file that a call of this player can change. Changes that exist only in memory would make the next granted call
    /// fail. The arena's news for other players is excluded, because it is removed from the file some time after the call.
    /// </summary>
    private string ReadStored()
    {
        using var command = file.CreateCommand();
        command.CommandText = """
            SELECT concat(
                (SELECT group_concat(data) FROM part WHERE account = $uid AND name <> 'notices'),
                (SELECT group_concat(data) FROM world WHERE name <> 'arenaNews'),
                (SELECT group_concat(concat_ws(' ', other, state, sent_day, collected_day)) FROM relation WHERE owner = $uid),
                (SELECT count(*) FROM message WHERE sender = $uid))
            """;
        command.Parameters.AddWithValue("$uid", long.Parse(Player.Uid, System.Globalization.CultureInfo.InvariantCulture));
        return (string)command.ExecuteScalar()!;
    }

    public sealed record Outcome(bool IsGranted, bool HasChanged, string Message, JsonNode? Data);
}
