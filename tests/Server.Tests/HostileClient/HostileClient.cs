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
    private string stored = "";
    private long lastNotice;

    public HostileClient()
    {
        Server = new(settings => settings with { Developers = [], Seed = 5, HasTicker = false, SessionLife = TimeSpan.FromDays(999) },
            TableSet.Load(GameTables.Text));
        Player = Server.Login();
        Other = Server.Login("somebody else");
        file = new($"Data Source={Server.File};Pooling=False;Mode=ReadOnly");
        file.Open();
        Server.Change(Other.Uid, account =>
        {
            account.MakeVeteran();
            Foreign = [account.Heroes.Last().id, account.Runes.Last().id, account.Gear.Last(piece => piece.id.Length > 0).id];
        });
        Change(AccountGrants.MakeVeteran);
    }

    public ServerFixture Server { get; }
    public Caller Player { get; }
    public Caller Other { get; }

    /// <summary>A hero, a rune and a piece of gear of the other player.</summary>
    public string[] Foreign { get; private set; } = [];

    public SortedDictionary<string, string> Faults { get; } = [];

    private Dictionary<int, long> Held => Server.World.ReadAccount(Player.Uid)!.Items.ToDictionary();

    /// <summary>Changes the account. The changes in the file aren't attributed to the next call.</summary>
    public void Change(Action<Player> change)
    {
        Server.Change(Player.Uid, change);
        stored = Stored();
    }

    public Outcome Send(string call, string body)
    {
        var held = Held;
        var (status, text) = Player.Post($"call/{call}?seen={lastNotice}", body);
        Assert.Equal(HttpStatusCode.OK, status);
        var message = JsonNode.Parse(text)!;
        lastNotice = (long)message["at"]!;
        var reply = message["reply"]!;
        string before = stored;
        stored = Stored();
        var outcome = new Outcome((int)reply["code"]! == httpRes.Ok, stored != before, (string?)reply["msg"] ?? "", reply["data"]);
        if (Server.Log.Count > 0) Faults.TryAdd(call + " failed", $"{body}\n{Server.Log[0]}");
        Server.Log.Clear();
        if (outcome.IsGranted)
        {
            var left = outcome.HasChanged ? Held : held;
            bool hasPaid = held.Any(item => left.GetValueOrDefault(item.Key) < item.Value);
            if (hasPaid && !PriceTests.Calls.Contains(call)) Faults.TryAdd(call + " charges, and no test knows its price: PriceTests lists them", body);
            bool hasWon = left.Any(item => held.GetValueOrDefault(item.Key) < item.Value);
            if (hasWon && !RewardTests.Calls.Contains(call)) Faults.TryAdd(call + " gives, and no test knows what: RewardTests lists it", body);
            return outcome;
        }
        if (!outcome.Sentence.Any(letter => letter > 0x4E00)) Faults.TryAdd($"{call} said \"{outcome.Sentence}\"", body);
        if (outcome.HasChanged) Faults.TryAdd(call + " refused and changed something", body);
        return outcome;
    }

    public void AssertNoFaults() =>
        Assert.True(Faults.Count == 0,
            string.Join("\n", Faults.Select(fault => $"{fault.Key}: {fault.Value[..Math.Min(fault.Value.Length, 1500)]}")));

    public void Dispose()
    {
        file.Dispose();
        Other.Dispose();
        Player.Dispose();
        Server.Dispose();
    }

    /// <summary>
    /// Everything in the file that a call of this player can change. Changes that exist only in memory would make the next granted call
    /// fail. The arena's news for other players is excluded, because it is removed from the file some time after the call.
    /// </summary>
    private string Stored()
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

    public sealed record Outcome(bool IsGranted, bool HasChanged, string Sentence, JsonNode? Data);
}
