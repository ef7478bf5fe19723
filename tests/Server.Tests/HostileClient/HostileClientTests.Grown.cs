using System.Reflection;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;
using Module = Toybox.Server.Module;

namespace Toybox.Tests;

// Makes all calls with random requests that are likely to be valid, as an advanced account, which has unlocked all features. Each request is
// first sent with one invalid value.
public sealed partial class HostileClientTests
{
    /// <summary>More rounds find more. To make a long run, set the environment variable ENEMY_ROUNDS to 60.</summary>
    private static readonly int Rounds = int.TryParse(Environment.GetEnvironmentVariable("ENEMY_ROUNDS"), out int rounds) ? rounds : 3;

    /// <summary>Calls and members in which invalid values do no harm, as regular expressions.</summary>
    private static readonly string[] HarmlessMembers =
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
    public void A_random_request_with_one_invalid_value_is_refused_and_changes_nothing()
    {
        using var client = new HostileClient();
        var server = client.Server;
        var dice = new Dice(5);
        var generator = new RequestGenerator(server.World.Tables, dice);
        // The calls that weren't granted yet, with the last refusal.
        var otherCalls = AllCalls().Select(call => call.Id).Except(Arranged.Select(row => row.Call));
        SortedDictionary<string, string> neverGranted = new(otherCalls.ToDictionary(call => call, _ => ""), StringComparer.Ordinal);
        for (int round = 0; round < Rounds; round++)
        {
            // About half a day, so that daily limits and countdowns end from time to time.
            server.Advance(TimeSpan.FromHours(13));
            foreach (var feature in AllCalls().GroupBy(call => call.Id.Split('.')[0]))
            {
                client.Change(account =>
                {
                    Assert.Equal("", FindInvalid(account));
                    bool hasTooLittle = account.Heroes.Count < 30 || account.Runes.Count < 20 || account.Items.Held(E_ITEM_EASY.gem) < 5000;
                    if (hasTooLittle) account.MakeVeteran();
                    account.SendMail("礼物", "请收下", Player.ItemReward(E_ITEM_EASY.gem, 1));
                    generator.BeginRound(account);
                });
                // Calls without a request come first, because their replies contain ids that other calls need.
                foreach (var (call, requestType) in feature.OrderBy(call => call.Request != null))
                    for (int tries = requestType == null ? 1 : 8; tries > 0; tries--)
                    {
                        var body = requestType == null ? new JsonObject() : generator.Create(call, requestType);
                        foreach (var (member, invalidBody) in SomeInvalidCopies(body, client.ForeignIds, dice))
                            if (Send(call, invalidBody).HasChanged && !IsHarmlessMember(call, member))
                                client.Faults.TryAdd($"{call} was granted with an invalid {member}", invalidBody);
                        if (!Send(call, body.ToJsonString()).IsGranted) continue;
                        generator.Prefer(call, body);
                        bool makesNextCall = dice.Range(0, 2) == 0;
                        if (makesNextCall) break;
                    }
            }
        }
        output.WriteLine("Never granted:\n" + string.Join("\n", neverGranted));
        client.AssertNoFaults();
        // If this fails, too few of the random requests are valid. A call for which they never are should be added to Arranged.
        Assert.InRange(neverGranted.Count, 0, 10);

        HostileClient.Outcome Send(string call, string body)
        {
            var outcome = client.Send(call, body);
            if (outcome.IsGranted)
            {
                neverGranted.Remove(call);
                generator.Remember(call, outcome.Data);
            }
            else if (neverGranted.ContainsKey(call)) neverGranted[call] = outcome.Message;
            return outcome;
        }
    }

    private static bool IsHarmlessMember(string call, string member) => HarmlessMembers.Any(pattern => Regex.IsMatch($"{call} {member}", $"^{pattern}$"));

    private static IEnumerable<(string Member, string Body)> SomeInvalidCopies(JsonNode request, string[] foreignIds, Dice dice)
    {
        var all = CorruptedRequests.Copies(request, foreignIds).ToList();
        for (int i = 0; i < Math.Min(all.Count, 4); i++) yield return all[dice.Range(0, all.Count)];
    }

    /// <summary>The calls that players can make, with the types of their requests. The order is always the same, so that a seed repeats a run.</summary>
    private static List<(string Id, Type? Request)> AllCalls() =>
    [
        .. typeof(Module).Assembly.GetTypes().Where(type => type.IsSubclassOf(typeof(Module))).OrderBy(type => type.Name, StringComparer.Ordinal)
            .SelectMany(type => type.GetMethods(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic)
                .OrderBy(method => method.MetadataToken))
            .Where(method => method.GetCustomAttribute<CallAttribute>() is { Developer: false })
            .Select(method => (method.GetCustomAttribute<CallAttribute>()!.Id, method.GetParameters().ElementAtOrDefault(1)?.ParameterType)),
    ];
}
