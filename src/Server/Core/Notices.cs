using System.Globalization;
using System.Text.Json;
using Code = Toybox.Config.E_SOCKET_NOTIFICATION;

namespace Toybox.Server;

/// <summary>
/// The notices that the client hasn't seen yet, numbered for each account. A notice about state only names what has changed; its content is
/// written when it is sent. So a newer notice replaces an older one about the same thing, and the list stays short.
/// </summary>
[Part("notices")]
public sealed class Notices
{
    private const int MaxEvents = 100;

    /// <summary>The number of the newest notice.</summary>
    public long last;

    /// <summary>The notices that the client hasn't seen yet, the oldest first.</summary>
    public List<Notice> open = [];

    /// <summary>The client has applied everything up to this number.</summary>
    internal void Acknowledge(long number) => open.RemoveAll(notice => notice.number <= number);

    /// <summary>Whether an event would be acknowledged, which must be stored: an event may not be sent twice.</summary>
    internal bool HasEventUpTo(long number) => open.Exists(notice => notice.IsEvent() && notice.number <= number);

    /// <summary>
    /// A new client reads all state by itself, so only notices about events are kept. Returns the number of the last notice that it has
    /// seen.
    /// </summary>
    internal long BeginSession()
    {
        open.RemoveAll(notice => !notice.IsEvent());
        return open.Count > 0 ? open[0].number - 1 : last;
    }

    /// <summary>Adds a notice about new state. It replaces an older one about the same object.</summary>
    /// <param name="subject">The uid of the object; empty when there is only one with this code.</param>
    /// <param name="content">Without it, the state is written when the notice is sent.</param>
    internal void AddState(Code code, string subject = "", string? content = null)
    {
        int index = open.FindIndex(notice => notice.subject == subject && KindOf((Code)notice.code) == KindOf(code));
        if (index >= 0)
        {
            // If the client hasn't been told that the hero was created yet, it must still be told. For gear and runes, it treats both codes
            // alike.
            if (code == Code.NOTIFICATION_CODE_HERO_LEVEL_CHANGE && open[index].code == (int)Code.NOTIFICATION_CODE_HERO_CREATE)
                code = Code.NOTIFICATION_CODE_HERO_CREATE;
            open.RemoveAt(index);
        }
        open.Add(new() { number = ++last, code = (int)code, subject = subject, content = content });
    }

    /// <summary>Adds a notice about changed items. All of them share one notice, and its subject is a list of their ids.</summary>
    internal void AddItems(IEnumerable<int> itemIds)
    {
        var older = open.Find(notice => notice.code == (int)Code.NOTIFICATION_CODE_ITEM_CHANGE);
        var ids = itemIds.Select(id => id.ToString(CultureInfo.InvariantCulture));
        if (older != null)
        {
            open.Remove(older);
            ids = older.subject!.Split(' ').Union(ids);
        }
        open.Add(new() { number = ++last, code = (int)Code.NOTIFICATION_CODE_ITEM_CHANGE, subject = string.Join(' ', ids) });
    }

    /// <summary>Adds a notice about an event that can't be seen from the state. If there are too many, the oldest is lost.</summary>
    internal void AddEvent(Code code, string content)
    {
        if (open.Count(notice => notice.IsEvent()) >= MaxEvents) open.Remove(open.First(notice => notice.IsEvent()));
        open.Add(new() { number = ++last, code = (int)code, content = content });
    }

    /// <summary>
    /// Writes the open notices with a number above <paramref name="after"/> as the member "notices"; nothing when there are none.
    /// </summary>
    internal void Write(Utf8JsonWriter json, Player player, long after)
    {
        bool hasBegun = false;
        foreach (var notice in open)
        {
            if (notice.number <= after) continue;
            if (!hasBegun) json.WriteStartArray("notices");
            hasBegun = true;
            json.WriteStartObject();
            json.WriteNumber("id", notice.number);
            json.WriteNumber("code", notice.code);
            json.WritePropertyName("content");
            if (notice.content != null) json.WriteRawValue(notice.content);
            else WriteState(json, player, notice);
            json.WriteEndObject();
        }
        if (hasBegun) json.WriteEndArray();
    }

    private static void WriteState(Utf8JsonWriter json, Player player, Notice notice)
    {
        string subject = notice.subject!;
        json.WriteStartObject();
        json.WritePropertyName("data");
        switch ((Code)notice.code)
        {
            case Code.NOTIFICATION_CODE_ITEM_CHANGE:
                json.WriteStartObject();
                foreach (string id in subject.Split(' '))
                    json.WriteNumber(id, player.Items.Held(int.Parse(id, CultureInfo.InvariantCulture)));
                json.WriteEndObject();
                break;
            case Code.NOTIFICATION_CODE_CE_CHANGE:
                json.WriteNumberValue(player.ReadOnly<Profile>().CE);
                break;
            case Code.NOTIFICATION_CODE_HERO_CREATE or Code.NOTIFICATION_CODE_HERO_LEVEL_CHANGE:
                JsonSerializer.Serialize(json, player.Heroes.ReadOnly(subject), Json.RequestOptions);
                break;
            case Code.NOTIFICATION_CODE_SYNC_CHANGE:
                JsonSerializer.Serialize(json, player.ReadOnly<Resonance>().info, Json.RequestOptions);
                break;
            case Code.NOTIFICATION_CODE_HERO_EQUIPMENT_CHANGE or Code.NOTIFICATION_CODE_HERO_EQUIPMENT_CREATE:
                // All pieces, even if only one has changed: the client replaces its whole list.
                JsonSerializer.Serialize<IEnumerable<HttpEquipInfo>>(json, player.Gear, Json.RequestOptions);
                break;
            case Code.NOTIFICATION_CODE_HERO_RUNE_CREATED or Code.NOTIFICATION_CODE_HERO_RUNE_CHANGED:
                JsonSerializer.Serialize(json, player.Runes.ReadOnly(subject), Json.RequestOptions);
                break;
            default:
                // For example a removed object: the client only needs its uid.
                json.WriteStringValue(subject);
                break;
        }
        json.WriteEndObject();
    }

    /// <summary>
    /// One code for all notices about the same kind of object, whether it was created, changed or removed. The server doesn't send all of them.
    /// </summary>
    private static Code KindOf(Code code) => code switch
    {
        Code.NOTIFICATION_CODE_HERO_CREATE or Code.NOTIFICATION_CODE_HERO_EXP_CHANGE or Code.NOTIFICATION_CODE_HERO_LEVEL_CHANGE
            or Code.NOTIFICATION_CODE_HERO_REMOVED => Code.NOTIFICATION_CODE_HERO_CREATE,
        Code.NOTIFICATION_CODE_HERO_EQUIPMENT_CHANGE or Code.NOTIFICATION_CODE_HERO_EQUIPMENT_CREATE
            or Code.NOTIFICATION_CODE_HERO_EQUIPMENT_PROP_CHANGED => Code.NOTIFICATION_CODE_HERO_EQUIPMENT_CHANGE,
        Code.NOTIFICATION_CODE_HERO_RUNE_CREATED or Code.NOTIFICATION_CODE_HERO_RUNE_REMOVE
            or Code.NOTIFICATION_CODE_HERO_RUNE_CHANGED => Code.NOTIFICATION_CODE_HERO_RUNE_CREATED,
        _ => code,
    };
}

public sealed class Notice
{
    /// <summary>Counted for each account. The client names the last number that it has seen.</summary>
    public long number;

    /// <summary>An <see cref="E_SOCKET_NOTIFICATION"/>.</summary>
    public int code;

    /// <summary>The object that the notice is about; null for an event.</summary>
    public string? subject;

    /// <summary>JSON text; null when the state is written only when the notice is sent.</summary>
    public string? content;

    /// <summary>Events are sent once; notices about state may be repeated.</summary>
    internal bool IsEvent() => subject == null;
}
