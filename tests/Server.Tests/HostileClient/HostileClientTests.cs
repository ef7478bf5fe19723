/*
 * Fuzzes the server's calls as one logged-in player and judges the result by the server's log and
 * the account's records. The loop picks a random call, RandomValue builds its request by
 * reflection on the request type, and the body is posted as JSON. Between batches CheckAndEnrich
 * first runs FindInvalid, then lets Enrich refill the account, and finally reloads the id lists
 * from which RandomText draws. These lists are shared local variables, so CheckAndEnrich has to
 * run before the first request is built.
 */
using System.Collections;
using System.Reflection;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// Simulates a client that sends random requests, valid and invalid ones. The server must always give a proper answer, and accounts must stay
/// valid.
/// </summary>
public sealed partial class HostileClientTests(Xunit.Abstractions.ITestOutputHelper output)
{
    /// <summary>
    /// With a check before every 20th call, this makes 40 checks in the loop and one after it.
    /// </summary>
    private const int Calls = 800;

    private static readonly long[] ExtremeNumbers = [0, -1, -5, 1000, int.MaxValue, int.MinValue, long.MaxValue, long.MinValue];

    [Theory, InlineData(1, false), InlineData(2, true)]
    public void Random_requests_never_make_an_account_invalid(ulong seed, bool usesRealTables)
    {
        using var server = new ServerFixture(settings => settings with { Developers = [], DetectsUntrackedChanges = false },
            usesRealTables ? TableSet.Load(GameTables.Text) : null);
        using var player = server.Login();
        using var otherPlayer = server.Login("somebody else");
        var dice = new Dice(seed);
        var tables = server.World.Tables;
        // Calls without a request type are left out, as there is nothing to randomize in them.
        var calls = AllCalls().FindAll(call => call.Request != null);
        // Ids that the requests use: the player's own, and those of the other player.
        string[] heroes = [], gear = [], runes = [], foreignIds = [];
        Dictionary<string, string> failures = [];
        for (int i = 0; i < Calls; i++)
        {
            // Also true for i = 0, which fills the id lists: RandomText would otherwise index
            // empty arrays.
            if (i % 20 == 0) CheckAndEnrich();
            var (id, request) = calls[dice.Range(0, calls.Count)];
            string body = Json.Write(RandomValue(request!, id));
            player.Post("call/" + id, body);
            // Refusals are not looked at, only log entries. TryAdd keeps the first failing body of
            // each call, and clearing the log afterwards keeps an entry from being blamed on the
            // next call.
            if (server.Log.Count > 0) failures.TryAdd(id, $"{body}\n{server.Log[0]}");
            server.Log.Clear();
        }
        // The last check in the loop comes before call 780, so the final 20 calls are only covered
        // by this one.
        CheckAndEnrich();
        Assert.Empty(failures);

        void CheckAndEnrich()
        {
            // Read again each time, because the requests may affect this account too. Its uid
            // comes first, so the list is never empty.
            server.Change(otherPlayer.Uid,
                account => foreignIds = [account.Uid, .. account.Heroes.Select(hero => hero.id), .. account.Runes.Select(rune => rune.id)]);
            server.Change(player.Uid, account =>
            {
                // Must come before Enrich, so that the state checked is the one that the requests
                // left behind.
                Assert.Equal("", FindInvalid(account));
                Enrich(account, dice);
                heroes = [.. account.Heroes.Select(hero => hero.id)];
                // Pieces with an empty id are addressed by their equipmentId, written as text.
                gear = [.. account.Gear.Select(piece => piece.id.Length > 0 ? piece.id : $"{piece.equipmentId}")];
                runes = [.. account.Runes.Select(rune => rune.id)];
            });
        }

        // "path" is the id of the call, followed by the names of the members that lead to this value.
        object? RandomValue(Type type, string path)
        {
            // A nullable number or flag is treated as its plain type, so it is never null here.
            // Null comes only from RandomText and, once in 30 times, for arrays, maps and objects.
            type = Nullable.GetUnderlyingType(type) ?? type;
            if (type == typeof(int)) return RandomNumber(int.MinValue, int.MaxValue);
            if (type == typeof(long)) return RandomNumber(long.MinValue, long.MaxValue);
            if (type == typeof(bool)) return dice.Range(0, 4) > 0;
            if (type == typeof(string)) return RandomText(path);
            if (dice.Range(0, 30) == 0) return null;
            int count = dice.Range(0, 7);
            if (type.IsArray) return Enumerable.Range(0, count).Select(_ => RandomValue(type.GetElementType()!, path)).ToArray();
            // Maps get 0 to 2 entries: a count of 5 gives 5 % 3 = 2. Distinct is needed because
            // ToDictionary throws on a repeated key.
            if (type.IsAssignableTo(typeof(IDictionary)))
                return Enumerable.Range(0, count % 3).Select(_ => $"{RandomNumber(0, int.MaxValue)}").Distinct()
                    .ToDictionary(key => key, _ => RandomValue(type.GenericTypeArguments[1], path));
            // Sometimes a member is missing.
            return type.GetMembers(BindingFlags.Instance | BindingFlags.Public)
                .Where(member => member is FieldInfo or PropertyInfo && dice.Range(0, 40) > 0)
                .ToDictionary(member => member.Name,
                    member => RandomValue(member is FieldInfo field ? field.FieldType : ((PropertyInfo)member).PropertyType, path + " " + member.Name));
        }

        // Half of the numbers are 1 to 5, the rest mostly ids from the tables. Clamping makes each
        // one fit its member: for an int, long.MaxValue becomes int.MaxValue, and for a map key,
        // -5 becomes 0.
        object RandomNumber(long from, long to) => Math.Clamp(dice.Range(0, 10) switch
        {
            0 => ExtremeNumbers[dice.Range(0, ExtremeNumbers.Length)],
            1 => tables.taskCfg.cfgData[dice.Range(0, tables.taskCfg.cfgData.Count)].id,
            2 or 3 => tables.itemCfg.cfgData[dice.Range(0, tables.itemCfg.cfgData.Count)].id,
            4 => tables.equipCfg.cfgData[dice.Range(0, 4)].id,
            _ => dice.Range(1, 6),
        }, from, to);

        string? RandomText(string path)
        {
            // "quip" is in the names of all calls and members about equipment, with and without a capital E.
            string[] ownIds = heroes;
            // The end of the path decides before the rest of it, so "hero.UseEquipmentPlus heroId"
            // gets a hero's id although the path contains "quip".
            bool isHero = new[] { "hero", "Hero", "heroId", "heroUUID", "heros" }.Any(path.EndsWith);
            if (!isHero && path.Contains("rune")) ownIds = runes;
            else if (!isHero && path.Contains("quip")) ownIds = gear;
            // Of 25 outcomes, 15 are the player's own ids, 5 are numbers as text, and one each is
            // null, empty, a chat message, a channel and a foreign id.
            return dice.Range(0, 25) switch
            {
                0 => null,
                1 => "",
                2 => "{\"message\":null}",
                3 => SocketChannelMsg.World,
                4 => foreignIds[dice.Range(0, foreignIds.Length)],
                < 10 => $"{RandomNumber(int.MinValue, int.MaxValue)}",
                _ => ownIds[dice.Range(0, ownIds.Length)],
            };
        }
    }

    /// <summary>Gives the account enough of everything, so that many calls pass their price and their conditions.</summary>
    private static void Enrich(Player player, Dice dice)
    {
        var tables = player.World.Tables;
        foreach (var item in tables.itemCfg.cfgData) player.Give(Player.ItemReward(item.id, 100_000));
        // Items and gear are added at every call, whereas runes and heroes are only topped up to
        // 30, replacing those that requests used up.
        foreach (var piece in tables.equipCfg.cfgData.Take(4)) player.AddGear(piece.id, 20);
        while (player.Runes.Count < 30) player.AddRune(1 + player.Runes.Count % 3);
        var kinds = tables.roleCfg.cfgData.Where(hero => hero.IsHero).Take(4).ToList();
        while (player.Heroes.Count < 30)
        {
            // The count drives the variety: with 17 heroes the next one is of kind 17 % 4 = 1,
            // with 1 + 17 % 15 = 3 as second argument. The tables must contain at least four
            // heroes.
            var hero = player.AddHero(kinds[player.Heroes.Count % 4].id, 1 + player.Heroes.Count % 15);
            // Level and advance are set together, so that the advance is the one the tables
            // require for level 50.
            if (dice.Range(0, 2) == 0) (hero.level, hero.advance) = (50, tables.getLvNeedAdv(50));
        }
    }

    /// <summary>
    /// Finds a record that is invalid, or that doesn't match another one: a hero who wears a rune that isn't his, for example. Returns an empty
    /// text if there is none.
    /// </summary>
    private static string FindInvalid(Player player)
    {
        foreach (var (id, count) in player.Items)
            if (count < 0) return $"{count} of item {id}";
        // Positions start at 1, so a piece at position 3 must be in equipment[2] of its wearer. An
        // owner who doesn't exist yields null, which also counts as a mismatch.
        foreach (var piece in player.Gear)
            if (piece.count < 1 || piece.heroId.Length > 0 && player.Heroes.ReadOnly(piece.heroId)?.equipment[piece.position - 1] != piece.id)
                return "the gear " + Json.Write(piece);
        foreach (var rune in player.Runes)
            if (rune.heroId.Length > 0 && player.Heroes.ReadOnly(rune.heroId)?.runes[rune.position - 1] != rune.id)
                return "the rune " + Json.Write(rune);
        // The opposite direction of the two checks above: whatever a hero's slots name must exist
        // and name this hero as its wearer. Empty slots are valid.
        foreach (var hero in player.Heroes)
            if (hero.level < 1 || hero.star < 0 || hero.equipment.Any(key => key.Length > 0 && player.Gear.ReadOnly(key)?.heroId != hero.id)
                || hero.runes.Any(uid => uid.Length > 0 && player.Runes.ReadOnly(uid)?.heroId != hero.id)) return "the hero " + Json.Write(hero);
        // The pattern also fails for null, so a slot is invalid both when its hero is gone and
        // when that hero's sync is not positive.
        foreach (var cell in player.ReadOnly<Resonance>().cells)
            if (!string.IsNullOrEmpty(cell.sync_hero_id) && player.Heroes.ReadOnly(cell.sync_hero_id) is not { sync: > 0 })
                return "the slot " + Json.Write(cell);
        foreach (var lineUp in player.ReadOnly<FormationState>().modes.Values)
        {
            // On an expedition, hired heroes can fight, whom the player doesn't own.
            bool mayHaveHiredHeroes = lineUp.battlefieldId == (int)E_BATTLE_STAGE.Explore;
            if (!mayHaveHiredHeroes && lineUp.heros.Any(uid => uid.Length > 0 && !player.Heroes.Has(uid))) return "the line-up " + Json.Write(lineUp);
        }
        return "";
    }
}
