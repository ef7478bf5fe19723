using System.Net;
using System.Reflection;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Microsoft.Data.Sqlite;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Server;
using Module = Toybox.Server.Module;

namespace Toybox.Tests;

// A grown account gets past the locks. Each request is first sent with one value spoilt, so that only this value stands in its way.
public sealed partial class EnemyTests
{
    /// <summary>ENEMY_ROUNDS=60 makes a long run.</summary>
    private static readonly int Rounds = int.TryParse(Environment.GetEnvironmentVariable("ENEMY_ROUNDS"), out int rounds) ? rounds : 3;

    /// <summary>Members whose odd values do no harm.</summary>
    private static readonly string[] Lenient =
    [
        // Any text will do.
        "user.SetGuide data", "user.UpdateDisplayName newName",
        // Null is an empty seat or slot, and the server keeps no helpers.
        "formation.updateformation heros", "formation.syncformation heros", "formation.updateformation helpers", "hero.UseEquipmentPlus equipmentUUIDs",
        // A list passes over what is no longer there.
        "mail.MarkAsRead mailIds", "mail.ReceiveRewards mailIds", "mail.Delete mailIds", "task.GetTaskById taskId", "worldBoss.Get bossId",
        // Records that travel both ways, or serve several calls, have members that are not read.
        "samsaraChallenge.* (types|leaderboardId)", "samsaraChallenge.(Start|Finish).* waves", "samsaraChallenge.(Start|Receive).* wave",
        "expedition.DoNodeEvent (count|goodsId|heroId|enemyHp(id|hp|curHp|buffs|passive))",
        // A boss can heal more than he was hurt, so the damage is clamped.
        "worldBoss.Fight hpDamage",
    ];

    [Fact]
    public void One_spoilt_value_is_refused_with_a_sentence_and_changes_nothing()
    {
        using var server = new ServerFixture(settings => settings with { Developers = [], Seed = 5, TicksByItself = false, SessionLife = TimeSpan.FromDays(999) },
            TableSet.Load(GameTables.Text));
        using var player = server.Login();
        using var other = server.Login("somebody else");
        using var file = new SqliteConnection($"Data Source={server.File};Pooling=False;Mode=ReadOnly");
        file.Open();
        var dice = new Dice(5);
        var guesser = new Guesser(server.World.Tables, dice);
        string[] foreign = [];
        server.Change(other.Uid, account =>
        {
            account.GrowUp();
            foreign = [account.Heroes.Last().id, account.Runes.Last().id, account.Gear.Last(piece => piece.id.Length > 0).id];
        });
        server.Change(player.Uid, AccountGrants.GrowUp);
        SortedDictionary<string, string> faults = [];
        SortedDictionary<string, string> neverGranted = new(AllCalls().ToDictionary(call => call.Id, _ => ""), StringComparer.Ordinal);
        string stored = "";
        for (int round = 0; round < Rounds; round++)
        {
            server.Advance(TimeSpan.FromHours(13));
            foreach (var feature in AllCalls().GroupBy(call => call.Id.Split('.')[0]))
            {
                server.Change(player.Uid, account =>
                {
                    Assert.Equal("", Wrong(account));
                    if (account.Heroes.Count < 30 || account.Runes.Count < 20 || account.Items.Held(E_ITEM_EASY.gem) < 5000) account.GrowUp();
                    account.SendMail("礼物", "请收下", new rewardItem(1, E_ITEM_EASY.gem, 1, 0));
                    guesser.BeginRound(account);
                });
                stored = Stored(file, player.Uid);
                // What only reads comes first, and tells the ids.
                foreach (var (call, request) in feature.OrderBy(call => call.Request != null))
                    for (int tries = request == null ? 1 : 8; tries > 0; tries--)
                    {
                        var body = request == null ? new JsonObject() : guesser.Guess(call, request);
                        foreach (var (member, spoilt) in Spoil(body, foreign, dice))
                            if (Send(call, spoilt).HasChanged && !Lenient.Any(pattern => Regex.IsMatch($"{call} {member}", $"^{pattern}$"))) faults.TryAdd($"{call} {member} was granted", spoilt);
                        if (!Send(call, body.ToJsonString()).IsGranted) continue;
                        guesser.Favour(call, body);
                        if (dice.Range(0, 2) == 0) break;
                    }
            }
        }
        output.WriteLine("Never granted:\n" + string.Join("\n", neverGranted));
        Assert.True(faults.Count == 0, string.Join("\n", faults));
        // Else the guesses no longer get past the first checks.
        Assert.InRange(neverGranted.Count, 0, AllCalls().Count / 3);

        (bool IsGranted, bool HasChanged) Send(string call, string body)
        {
            // A client that has seen all notices gets short replies.
            var (status, text) = player.Post($"call/{call}?seen={int.MaxValue}", body);
            Assert.Equal(HttpStatusCode.OK, status);
            var reply = JsonNode.Parse(text)!["reply"]!;
            bool isGranted = (int)reply["code"]! == httpRes.Ok;
            string before = stored;
            stored = Stored(file, player.Uid);
            if (server.Log.Count > 0) faults.TryAdd(call + " failed", $"{body}\n{server.Log[0]}");
            server.Log.Clear();
            if (isGranted)
            {
                neverGranted.Remove(call);
                guesser.Hear(call, reply["data"]);
                return (true, stored != before);
            }
            string sentence = (string)reply["msg"]!;
            if (neverGranted.ContainsKey(call)) neverGranted[call] = sentence;
            if (!sentence.Any(letter => letter > 0x4E00)) faults.TryAdd($"{call} said \"{sentence}\"", body);
            if (stored != before) faults.TryAdd(call + " refused and changed something", body);
            return (false, false);
        }
    }

    /// <summary>A few copies of a request, each with one value that no honest game sends.</summary>
    private static IEnumerable<(string Member, string Body)> Spoil(JsonNode request, string[] foreign, Dice dice)
    {
        int count = Values(request).Count();
        for (int i = 0; i < Math.Min(count * 2, 4); i++)
        {
            var copy = request.DeepClone();
            var value = Values(copy).ElementAt(dice.Range(0, count));
            string member = new([.. value.GetPath().Where(char.IsAsciiLetter)]);
            JsonNode?[] odd = value.GetValueKind() switch
            {
                System.Text.Json.JsonValueKind.Number => [-1, -1, int.MinValue, int.MaxValue, int.MaxValue, long.MaxValue, 1.5, "x", null],
                System.Text.Json.JsonValueKind.String => [.. foreign.Select(id => (JsonNode)id), new string('长', 20_000), new JsonArray(), null],
                _ => ["x", -1],
            };
            value.ReplaceWith(odd[dice.Range(0, odd.Length)]);
            yield return (member, copy.ToJsonString());
        }

        static IEnumerable<JsonNode> Values(JsonNode node) =>
            (node switch { JsonObject members => members.Select(member => member.Value!), JsonArray many => many!, _ => [] }).SelectMany(inner => Values(inner).Prepend(inner));
    }

    /// <summary>All that a call of this player changes in the file. What it has changed only in memory fails the next granted call.</summary>
    private static string Stored(SqliteConnection file, string uid)
    {
        using var command = file.CreateCommand();
        command.CommandText = """
            SELECT concat(
                (SELECT group_concat(data) FROM part WHERE account = $uid AND name <> 'notices'),
                (SELECT group_concat(data) FROM world),
                (SELECT group_concat(concat_ws(' ', other, state, sent_day, collected_day)) FROM relation WHERE owner = $uid),
                (SELECT count(*) FROM message WHERE sender = $uid))
            """;
        command.Parameters.AddWithValue("$uid", long.Parse(uid, System.Globalization.CultureInfo.InvariantCulture));
        return (string)command.ExecuteScalar()!;
    }

    private static List<(string Id, Type? Request)> AllCalls() =>
    [
        .. typeof(Module).Assembly.GetTypes().Where(type => type.IsSubclassOf(typeof(Module))).OrderBy(type => type.Name, StringComparer.Ordinal)
            .SelectMany(type => type.GetMethods(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic).OrderBy(method => method.MetadataToken))
            .Where(method => method.GetCustomAttribute<CallAttribute>() is { Developer: false })
            .Select(method => (method.GetCustomAttribute<CallAttribute>()!.Id, method.GetParameters().ElementAtOrDefault(1)?.ParameterType)),
    ];
}
