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

    public long last;
    public List<Notice> open = [];

    /// <summary>The client has applied everything up to this number.</summary>
    internal void Acknowledge(long number) => open.RemoveAll(notice => notice.number <= number);

    internal bool HasEventUpTo(long number) => open.Exists(notice => notice.subject == null && notice.number <= number);

    /// <summary>
    /// A new client reads all state by itself, so only notices about events are kept. Returns the number of the last notice that it has
    /// seen.
    /// </summary>
    internal long BeginSession()
    {
        open.RemoveAll(notice => notice.subject != null);
        return (open.Count > 0 ? open[0].number : last + 1) - 1;
    }

    /// <summary>Adds a notice about new state. Without content, the state is written when the notice is sent.</summary>
    internal void AddState(E_SOCKET_NOTIFICATION code, string subject = "", string? content = null)
    {
        int at = open.FindIndex(notice => notice.subject == subject && Group(notice.code) == Group((int)code));
        if (at >= 0)
        {
            // If the client hasn't been told that the hero was created yet, it must still be told.
            if (code == Code.NOTIFICATION_CODE_HERO_LEVEL_CHANGE && open[at].code == (int)Code.NOTIFICATION_CODE_HERO_CREATE)
                code = Code.NOTIFICATION_CODE_HERO_CREATE;
            open.RemoveAt(at);
        }
        open.Add(new() { number = ++last, code = (int)code, subject = subject, content = content });
    }

    internal void AddItems(IEnumerable<int> ids)
    {
        var known = open.Find(notice => notice.code == (int)Code.NOTIFICATION_CODE_ITEM_CHANGE);
        var all = ids.Select(id => id.ToString(CultureInfo.InvariantCulture));
        if (known != null)
        {
            open.Remove(known);
            all = known.subject!.Split(' ').Union(all);
        }
        open.Add(new() { number = ++last, code = (int)Code.NOTIFICATION_CODE_ITEM_CHANGE, subject = string.Join(' ', all) });
    }

    /// <summary>Adds a notice about an event that can't be seen from the state.</summary>
    internal void AddEvent(E_SOCKET_NOTIFICATION code, string content)
    {
        if (open.Count(notice => notice.subject == null) >= MaxEvents) open.Remove(open.First(notice => notice.subject == null));
        open.Add(new() { number = ++last, code = (int)code, content = content });
    }

    /// <summary>Writes the open notices after a number as the member "notices"; nothing when there are none.</summary>
    internal void Write(Utf8JsonWriter json, Player player, long after)
    {
        bool any = false;
        foreach (var notice in open)
        {
            if (notice.number <= after) continue;
            if (!any) json.WriteStartArray("notices");
            any = true;
            json.WriteStartObject();
            json.WriteNumber("id", notice.number);
            json.WriteNumber("code", notice.code);
            json.WritePropertyName("content");
            if (notice.content != null) json.WriteRawValue(notice.content);
            else WriteState(json, player, notice);
            json.WriteEndObject();
        }
        if (any) json.WriteEndArray();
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
                json.WriteNumberValue(player.Profile.CE);
                break;
            case Code.NOTIFICATION_CODE_HERO_CREATE or Code.NOTIFICATION_CODE_HERO_LEVEL_CHANGE:
                JsonSerializer.Serialize(json, player.Heroes.ReadOnly(subject), Json.RequestOptions);
                break;
            case Code.NOTIFICATION_CODE_SYNC_CHANGE:
                JsonSerializer.Serialize(json, player.ReadOnly<Resonance>().info, Json.RequestOptions);
                break;
            case Code.NOTIFICATION_CODE_HERO_EQUIPMENT_CHANGE or Code.NOTIFICATION_CODE_HERO_EQUIPMENT_CREATE:
                JsonSerializer.Serialize<IEnumerable<HttpEquipInfo>>(json, player.Gear, Json.RequestOptions);
                break;
            case Code.NOTIFICATION_CODE_HERO_RUNE_CREATED or Code.NOTIFICATION_CODE_HERO_RUNE_CHANGED:
                JsonSerializer.Serialize(json, player.Runes.ReadOnly(subject), Json.RequestOptions);
                break;
            default:
                json.WriteStringValue(subject);
                break;
        }
        json.WriteEndObject();
    }

    // The codes for created, changed and removed belong to one group, because they are about the same object.
    private static int Group(int code) => code switch
    {
        1201 or 1202 or 1203 or 1206 => 1201,
        1204 or 1205 or 1207 => 1204,
        1209 or 1210 or 1211 => 1209,
        _ => code,
    };
}

public sealed class Notice
{
    public long number;
    public int code;

    /// <summary>The object that the notice is about; null for an event.</summary>
    public string? subject;

    public string? content;
}
