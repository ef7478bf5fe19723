using System.Collections;
using System.Reflection;
using System.Text.Json.Nodes;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Creates requests that are likely to be granted, from what the account owns and what earlier replies contained.</summary>
internal sealed class RequestGenerator(CfgMgr tables, Dice dice)
{
    private const int MaxRememberedValues = 60;

    /// <summary>Values in replies, by the first word of the call and the member's name: see <see cref="Key"/>.</summary>
    private readonly Dictionary<string, List<JsonNode>> remembered = [];

    /// <summary>Values used in granted requests of this round, so that one call can continue where another one ended.</summary>
    private readonly Dictionary<string, JsonNode> preferred = [];

    // Ids of what the account owns, and of players.
    private string[] heroes = [], gear = [], runes = [], people = [];
    private string bestHero = "";

    // Nodes of the expedition's map, and the next stage of the story.
    private int[] nodes = [];
    private int stage;

    public void BeginRound(Player account)
    {
        preferred.Clear();
        // Upgraded heroes and worn gear are more likely, because most calls apply to them.
        heroes = [.. account.Heroes.SelectMany(hero => Enumerable.Repeat(hero.id, hero.level > 1 ? 10 : 1))];
        gear = [.. account.Gear.SelectMany(piece => Enumerable.Repeat(piece.id.Length > 0 ? piece.id : $"{piece.equipmentId}",
            piece.heroId.Length > 0 ? 10 : 1))];
        int grade = Any([.. account.Runes]).runeId;
        runes = [.. account.Runes.Where(rune => rune.runeId == grade).Select(rune => rune.id)];
        people = [.. account.World.People.Keys.Order(StringComparer.Ordinal)];
        bestHero = account.Heroes.MaxBy(hero => hero.star)!.id;
        nodes = [.. account.ReadOnly<ExpeditionState>().run?.map.Take(3).SelectMany(floor => floor).Select(node => node.id) ?? [1]];
        stage = account.ReadOnly<Story>().stage;
    }

    /// <summary>Remembers all values in a reply, so that later requests can use them.</summary>
    public void Remember(string call, JsonNode? data, string member = "")
    {
        switch (data)
        {
            case JsonObject members:
                foreach (var (name, value) in members) Remember(call, value, name);
                break;
            case JsonArray many:
                foreach (var value in many) Remember(call, value, member);
                break;
            case JsonValue value when $"{value}" is not ("" or "0"):
                string key = Key(call, member);
                if (!remembered.TryGetValue(key, out var values)) remembered[key] = values = [];
                if (!values.Exists(known => JsonNode.DeepEquals(known, value))) values.Add(value.DeepClone());
                if (values.Count > MaxRememberedValues) values.RemoveAt(0);
                break;
        }
    }

    /// <summary>Creates a request, or the value of one of its members.</summary>
    public JsonNode Create(string call, Type type, string member = "")
    {
        type = Nullable.GetUnderlyingType(type) ?? type;
        // Most flags are usually true, but "skip" is usually false.
        if (type == typeof(bool)) return dice.Range(0, 5) > 0 != (member == "skip");
        if (type == typeof(string)) return $"{PreferredOr(call, member, () => Text(call, member))}";
        if (type.IsPrimitive || type.IsEnum)
            return long.TryParse($"{PreferredOr(call, member, () => Number(call, member))}", out long number) ? number : 1;
        if (type.IsAssignableTo(typeof(IDictionary)))
            return new JsonObject { [MapKey(call, member)] = dice.Range(1, 3) * (call == "item.MergeFragment" ? 10 : 1) };
        if (type.IsAssignableTo(typeof(IEnumerable)))
        {
            var element = type.GetElementType() ?? type.GenericTypeArguments[0];
            bool isLineUp = member is "heros" or "helpers" && call.StartsWith("formation", StringComparison.Ordinal);
            int count = member switch
            {
                _ when isLineUp => 5,
                "costRuneId" => 5,
                "equipmentUUIDs" => 4,
                _ => Any([1, 1, 1, 2, 3, 4, 5]),
            };
            return new JsonArray([.. Enumerable.Range(0, count).Select(_ => Create(call, element, member + "[]"))]);
        }
        var optional = type.GetConstructors()[0].GetParameters().Where(parameter => parameter.IsOptional)
            .Select(parameter => parameter.Name).ToList();
        var request = new JsonObject();
        foreach (var part in type.GetMembers(BindingFlags.Instance | BindingFlags.Public))
        {
            var partType = (part as FieldInfo)?.FieldType ?? (part as PropertyInfo)?.PropertyType;
            if (partType == null) continue;
            bool isLeftOut = optional.Contains(part.Name) && dice.Range(0, 2) == 0;
            if (!isLeftOut) request[part.Name] = Create(call, partType, part.Name);
        }
        return request;
    }

    /// <summary>Uses the values of a granted request again in this round.</summary>
    public void Prefer(string call, JsonNode request)
    {
        if (request is not JsonObject members) return;
        foreach (var (member, value) in members)
            if (value is JsonValue) preferred[PreferredKey(call, member)] = value;
    }

    private JsonNode PreferredOr(string call, string member, Func<JsonNode> createNew) =>
        preferred.TryGetValue(PreferredKey(call, member), out var value) && dice.Range(0, 3) > 0 ? value : createNew();

    private static string PreferredKey(string call, string member) => IsAboutGear(call) ? "gear " + member : member;

    private static bool IsAboutGear(string call) => call.Contains("Equipment", StringComparison.Ordinal);

    /// <summary>A text that is likely to be valid for this member.</summary>
    private JsonNode Text(string call, string member) => (call.Split('.')[0], member.TrimEnd('[', ']')) switch
    {
        (_, "equipmentUUIDs") when dice.Range(0, 4) > 0 => "",
        (_, "runeId" or "costRuneId") => Any(runes),
        (_, "equipmentUUID" or "equipmentUUIDs" or "costEquipment") => Any(gear),
        ("hero", "id") when IsAboutGear(call) => Any(gear),
        ("hero", "uid") when call.Contains("Top", StringComparison.Ordinal) => Any(people),
        (_, "helpers") => "",
        ("hero", "uid") when dice.Range(0, 3) > 0 => bestHero,
        ("hero" or "rune" or "sync" or "formation", _) or (_, "heros" or "heroId") => Any(heroes),
        (_, "uid" or "uids" or "ids" or "enemyUid" or "key") => Recall(call, "uid", "id") ?? Any(people),
        (_, "taskId" or "taskIds") => Recall(call, "id") ?? "",
        (_, "channel") => SocketChannelMsg.World,
        (_, "content") => """{"message":"你好"}""",
        (_, "newName") => $"小木马{dice.Range(0, 1000)}",
        _ => Recall(call, member, "id") ?? $"{dice.Range(1, 6)}",
    };

    /// <summary>A number that is likely to be valid for this member.</summary>
    private JsonNode Number(string call, string member) => member.TrimEnd('[', ']') switch
    {
        "stageId" when call.StartsWith("hangon", StringComparison.Ordinal) => stage,
        "stageId" when call.StartsWith("samsara", StringComparison.Ordinal) => Any(tables.phantomCfg.cfgData.FindAll(row => row is { type: 0, lv: < 3 })).id,
        "nodeId" => Any(nodes),
        "bid" => Any(tables.beastCfg.cfgData).id,
        "heroId" => Any(tables.roleCfg.cfgData).id,
        "itemId" => Any(tables.itemCfg.cfgData.FindAll(item => item.itemType == E_ItemType.自选礼包5)).id,
        "wave" or "waves" => dice.Range(1, 5) * PhantomInfo.WavesPerChoice,
        "medalCount" => dice.Range(1, 6) * 20,
        "tid" when call.Contains("Talent", StringComparison.Ordinal) => Any(tables.runeSkillCfg.cfgData).id,
        "count" or "level" or "pos" or "position" or "day" or "type" or "formationId" => Any([1, 1, 2, 3, 5, 10]),
        _ => Recall(call, member, "id") ?? Any([1, 1, 2, 3, 4, 5]),
    };

    /// <summary>Maps in requests have ids as keys, and counts or health as values.</summary>
    private string MapKey(string call, string member) => member switch
    {
        "heroHp" => Any(heroes),
        "costEquipmentType" => $"{Any(tables.equipCfg.cfgData).id}",
        "costItem" => $"{dice.Range(E_ITEM_EASY.equipExp1, E_ITEM_EASY.equipExp3 + 1)}",
        "items" => $"{dice.Range(E_ITEM_EASY.all5, E_ITEM_EASY.all9 + 1)}",
        // The ids of reward boxes begin after 400, and those of hero fragments after 500.
        _ => $"{Any(tables.itemCfg.cfgData.FindAll(item => item.id > (call == "item.MergeFragment" ? 500 : 400))).id}",
    };

    /// <summary>A value that an earlier reply had in one of these members, if there is any.</summary>
    private JsonNode? Recall(string call, params string[] members)
    {
        var known = members.Select(member => remembered.GetValueOrDefault(Key(call, member))).OfType<List<JsonNode>>().ToList();
        return known.Count == 0 || dice.Range(0, 4) == 0 ? null : Any(Any(known));
    }

    /// <summary>Without brackets and the plural's "s", so that "taskIds[]" finds the values of "taskId".</summary>
    private static string Key(string call, string member) => call.Split('.')[0] + " " + member.TrimEnd('[', ']', 's').ToLowerInvariant();

    private T Any<T>(IReadOnlyList<T> all) => all[dice.Range(0, all.Count)];
}
