using System.Reflection;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;
using Module = Toybox.Server.Module;

namespace Toybox.Tests;

// An advanced account has all features unlocked. Each request is first sent with one invalid value, so that only this value can be the
// reason for a refusal.
public sealed partial class HostileClientTests
{
    /// <summary>ENEMY_ROUNDS=60 makes a long run.</summary>
    private static readonly int Rounds = int.TryParse(Environment.GetEnvironmentVariable("ENEMY_ROUNDS"), out int rounds) ? rounds : 3;

    /// <summary>Members in which invalid values do no harm.</summary>
    private static readonly string[] Lenient =
    [
        // Any text will do.
        "user.SetGuide data", "user.UpdateDisplayName newName",
        // Null is an empty seat or slot, and the server keeps no helpers.
        "formation.updateformation heros", "formation.syncformation heros", "formation.updateformation helpers", "hero.UseEquipmentPlus equipmentUUIDs",
        // Entries that no longer exist are skipped.
        "mail.MarkAsRead mailIds", "mail.ReceiveRewards mailIds", "mail.Delete mailIds", "task.GetTaskById taskId", "worldBoss.Get bossId",
        // Some records are used in both directions or by several calls, and not all of their members are read.
        "samsaraChallenge.* (types|leaderboardId)", "samsaraChallenge.(Start|Finish).* waves", "samsaraChallenge.(Start|Receive).* wave",
        "expedition.DoNodeEvent (count|goodsId|heroId|enemyHp(id|hp|curHp|buffs|passive))",
        // A boss can heal more than he was hurt, so the damage is clamped.
        "worldBoss.Fight hpDamage",
    ];

    [Fact]
    public void One_spoilt_value_is_refused_with_a_sentence_and_changes_nothing()
    {
        using var client = new HostileClient();
        var server = client.Server;
        var dice = new Dice(5);
        var guesser = new RequestGenerator(server.World.Tables, dice);
        SortedDictionary<string, string> neverGranted =
            new(AllCalls().Select(call => call.Id).Except(Arranged.Select(row => row.Call)).ToDictionary(call => call, _ => ""),
                StringComparer.Ordinal);
        for (int round = 0; round < Rounds; round++)
        {
            server.Advance(TimeSpan.FromHours(13));
            foreach (var feature in AllCalls().GroupBy(call => call.Id.Split('.')[0]))
            {
                client.Change(account =>
                {
                    Assert.Equal("", Wrong(account));
                    if (account.Heroes.Count < 30 || account.Runes.Count < 20 || account.Items.Held(E_ITEM_EASY.gem) < 5000) account.MakeVeteran();
                    account.SendMail("礼物", "请收下", new rewardItem(1, E_ITEM_EASY.gem, 1, 0));
                    guesser.BeginRound(account);
                });
                // Calls that only read come first, because their replies contain ids.
                foreach (var (call, request) in feature.OrderBy(call => call.Request != null))
                    for (int tries = request == null ? 1 : 8; tries > 0; tries--)
                    {
                        var body = request == null ? new JsonObject() : guesser.Guess(call, request);
                        foreach (var (member, spoilt) in SomeSpoilt(body, client.Foreign, dice))
                            if (Send(call, spoilt).HasChanged && !IsLenient(call, member))
                                client.Faults.TryAdd($"{call} {member} was granted", spoilt);
                        if (!Send(call, body.ToJsonString()).IsGranted) continue;
                        guesser.Favour(call, body);
                        if (dice.Range(0, 2) == 0) break;
                    }
            }
        }
        output.WriteLine("Never granted:\n" + string.Join("\n", neverGranted));
        client.AssertNoFaults();
        // If this fails, the guesses no longer pass the first checks. A call that they keep missing should be added to Arranged.
        Assert.InRange(neverGranted.Count, 0, 10);

        HostileClient.Outcome Send(string call, string body)
        {
            var outcome = client.Send(call, body);
            if (outcome.IsGranted)
            {
                neverGranted.Remove(call);
                guesser.Hear(call, outcome.Data);
            }
            else if (neverGranted.ContainsKey(call)) neverGranted[call] = outcome.Sentence;
            return outcome;
        }
    }

    private static bool IsLenient(string call, string member) => Lenient.Any(pattern => Regex.IsMatch($"{call} {member}", $"^{pattern}$"));

    private static IEnumerable<(string Member, string Body)> SomeSpoilt(JsonNode request, string[] foreign, Dice dice)
    {
        var all = CorruptedRequests.Copies(request, foreign).ToList();
        for (int i = 0; i < Math.Min(all.Count, 4); i++) yield return all[dice.Range(0, all.Count)];
    }

    private static List<(string Id, Type? Request)> AllCalls() =>
    [
        .. typeof(Module).Assembly.GetTypes().Where(type => type.IsSubclassOf(typeof(Module))).OrderBy(type => type.Name, StringComparer.Ordinal)
            .SelectMany(type => type.GetMethods(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic)
                .OrderBy(method => method.MetadataToken))
            .Where(method => method.GetCustomAttribute<CallAttribute>() is { Developer: false })
            .Select(method => (method.GetCustomAttribute<CallAttribute>()!.Id, method.GetParameters().ElementAtOrDefault(1)?.ParameterType)),
    ];
}
