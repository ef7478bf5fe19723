using System.Collections;
using System.Reflection;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// Simulates a client that sends anything, half of it plausible. The server must always give a proper answer, and accounts must stay valid.
/// </summary>
public sealed partial class HostileClientTests(Xunit.Abstractions.ITestOutputHelper output)
{
    private const int Calls = 800;

    private static readonly long[] Odd = [0, -1, -5, 1000, int.MaxValue, int.MinValue, long.MaxValue, long.MinValue];

    [Theory, InlineData(1, false), InlineData(2, true)]
    public void No_request_breaks_an_account(ulong seed, bool realTables)
    {
        using var server = new ServerFixture(settings => settings with { Developers = [], DetectsUntrackedChanges = false },
            realTables ? TableSet.Load(GameTables.Text) : null);
        using var player = server.Login();
        using var other = server.Login("somebody else");
        var dice = new Dice(seed);
        var tables = server.World.Tables;
        var calls = AllCalls().FindAll(call => call.Request != null);
        string[] heroes = [], gear = [], runes = [], foreign = [];
        Dictionary<string, string> failures = [];
        for (int i = 0; i < Calls; i++)
        {
            if (i % 20 == 0) Look();
            var (id, request) = calls[dice.Range(0, calls.Count)];
            string body = Json.Write(Anything(request!, id));
            player.Post("call/" + id, body);
            if (server.Log.Count > 0) failures.TryAdd(id, $"{body}\n{server.Log[0]}");
            server.Log.Clear();
        }
        Look();
        Assert.Empty(failures);

        void Look()
        {
            server.Change(other.Uid,
                account => foreign = [account.Uid, .. account.Heroes.Select(hero => hero.id), .. account.Runes.Select(rune => rune.id)]);
            server.Change(player.Uid, account =>
            {
                Assert.Equal("", Wrong(account));
                Enrich(account, dice);
                heroes = [.. account.Heroes.Select(hero => hero.id)];
                gear = [.. account.Gear.Select(piece => piece.id.Length > 0 ? piece.id : $"{piece.equipmentId}")];
                runes = [.. account.Runes.Select(rune => rune.id)];
            });
        }

        object? Anything(Type type, string about)
        {
            type = Nullable.GetUnderlyingType(type) ?? type;
            if (type == typeof(int)) return Number(int.MinValue, int.MaxValue);
            if (type == typeof(long)) return Number(long.MinValue, long.MaxValue);
            if (type == typeof(bool)) return dice.Range(0, 4) > 0;
            if (type == typeof(string)) return Text(about);
            if (dice.Range(0, 30) == 0) return null;
            int count = dice.Range(0, 7);
            if (type.IsArray) return Enumerable.Range(0, count).Select(_ => Anything(type.GetElementType()!, about)).ToArray();
            if (type.IsAssignableTo(typeof(IDictionary)))
                return Enumerable.Range(0, count % 3).Select(_ => $"{Number(0, int.MaxValue)}").Distinct()
                    .ToDictionary(key => key, _ => Anything(type.GenericTypeArguments[1], about));
            // Sometimes a member is missing.
            return type.GetMembers(BindingFlags.Instance | BindingFlags.Public)
                .Where(member => member is FieldInfo or PropertyInfo && dice.Range(0, 40) > 0)
                .ToDictionary(member => member.Name,
                    member => Anything(member is FieldInfo field ? field.FieldType : ((PropertyInfo)member).PropertyType, about + " " + member.Name));
        }

        object Number(long from, long to) => Math.Clamp(dice.Range(0, 10) switch
        {
            0 => Odd[dice.Range(0, Odd.Length)],
            1 => tables.taskCfg.cfgData[dice.Range(0, tables.taskCfg.cfgData.Count)].id,
            2 or 3 => tables.itemCfg.cfgData[dice.Range(0, tables.itemCfg.cfgData.Count)].id,
            4 => tables.equipCfg.cfgData[dice.Range(0, 4)].id,
            _ => dice.Range(1, 6),
        }, from, to);

        string? Text(string about)
        {
            string[] known = about.EndsWith("hero", StringComparison.OrdinalIgnoreCase) || about.EndsWith("heroId")
                || about.EndsWith("heroUUID") || about.EndsWith("heros")
                ? heroes
                : about.Contains("rune") ? runes : about.Contains("quip") ? gear : heroes;
            return dice.Range(0, 25) switch
            {
                0 => null,
                1 => "",
                2 => "{\"message\":null}",
                3 => SocketChannelMsg.World,
                4 => foreign[dice.Range(0, foreign.Length)],
                < 10 => $"{Number(int.MinValue, int.MaxValue)}",
                _ => known[dice.Range(0, known.Length)],
            };
        }
    }

    /// <summary>Gives the account enough of everything, so that many calls pass their price and their conditions.</summary>
    private static void Enrich(Player player, Dice dice)
    {
        var tables = player.World.Tables;
        foreach (var item in tables.itemCfg.cfgData) player.Give(new rewardItem(1, item.id, 100_000, 0));
        foreach (var piece in tables.equipCfg.cfgData.Take(4)) player.AddGear(piece.id, 20);
        while (player.Runes.Count < 30) player.AddRune(1 + player.Runes.Count % 3);
        var kinds = tables.roleCfg.cfgData.Where(hero => hero.IsHero).Take(4).ToList();
        while (player.Heroes.Count < 30)
        {
            var hero = player.AddHero(kinds[player.Heroes.Count % 4].id, 1 + player.Heroes.Count % 15);
            if (dice.Range(0, 2) == 0) (hero.level, hero.advance) = (50, tables.getLvNeedAdv(50));
        }
    }

    /// <summary>Checks what no sequence of calls may cause; returns an empty text when everything is fine.</summary>
    private static string Wrong(Player player)
    {
        foreach (var (id, count) in player.Items)
            if (count < 0) return $"{count} of item {id}";
        foreach (var piece in player.Gear)
            if (piece.count < 1 || piece.heroId.Length > 0 && player.Heroes.ReadOnly(piece.heroId)?.equipment[piece.position - 1] != piece.id)
                return "the gear " + Json.Write(piece);
        foreach (var rune in player.Runes)
            if (rune.heroId.Length > 0 && player.Heroes.ReadOnly(rune.heroId)?.runes[rune.position - 1] != rune.id) return "the rune " + Json.Write(rune);
        foreach (var hero in player.Heroes)
            if (hero.level < 1 || hero.star < 0 || hero.equipment.Any(key => key.Length > 0 && player.Gear.ReadOnly(key)?.heroId != hero.id)
                || hero.runes.Any(uid => uid.Length > 0 && player.Runes.ReadOnly(uid)?.heroId != hero.id)) return "the hero " + Json.Write(hero);
        foreach (var cell in player.ReadOnly<Resonance>().cells)
            if (!string.IsNullOrEmpty(cell.sync_hero_id) && player.Heroes.ReadOnly(cell.sync_hero_id) is not { sync: > 0 })
                return "the slot " + Json.Write(cell);
        foreach (var mode in player.ReadOnly<FormationState>().modes.Values)
            if (mode.battlefieldId != 8 && mode.heros.Any(uid => uid.Length > 0 && !player.Heroes.Has(uid))) return "the line-up " + Json.Write(mode);
        return "";
    }
}
