using System.Buffers;
using System.Text.Json;

namespace Toybox.Server;

/// <summary>Answers calls: each is one transaction of its player.</summary>
internal sealed class CallHandler(World world, Accounts accounts, Dictionary<string, Call> calls)
{
    [ThreadStatic] private static ArrayBufferWriter<byte>? buffer;

    public bool HasCall(string id) => calls.ContainsKey(id);

    /// <summary>
    /// The reply as the client reads it: {"reply":{code, msg, data}, "notices":[...], "at":NOTICE}. The notices are all those
    /// that the client hasn't seen yet, so it knows what a call has changed before the call ends. A client that has seen
    /// later ones than "at" knows more than this reply. A call with a key that has changed something also says "changed", and
    /// gets the same reply whenever it comes again, then marked "again".
    /// </summary>
    public Task<byte[]> Handle(Session session, string id, ReadOnlyMemory<byte> payload, long number, long seen,
        long question = 0, string key = "") =>
        accounts.RunInOrder(session.Account, number, player =>
        {
            player.AcknowledgeNotices(seen);
            if (key != "" && player.StoredReplies.Find(key, id) is { } first)
            {
                byte[] reply = Write(player, httpRes.Ok, "", first.data, first, seen, question, isAgain: true);
                var acknowledged = player.Accept();
                // The first answer may have failed because the disk refused the write. So this answer waits for the disk, too.
                acknowledged.AddDatabaseChange(static _ => { });
                return (reply, acknowledged);
            }
            var call = calls[id];
            Changes? changes = null;
            object? data = null;
            var (code, message) = (httpRes.Ok, "");
            try
            {
                Refusal.If(call.Developer && !player.MayDevelop, "没有权限");
                accounts.BeginDayIfDue(player, isOnline: true);
                data = call.Run(player, payload.Span);
                changes = player.Accept();
                if (world.Settings.DetectsUntrackedChanges && player.Data.FindUntrackedChange() is { } forgotten)
                    throw new InvalidOperationException($"{forgotten} was changed, but only fetched to be looked at.");
            }
            catch (Exception e)
            {
                player.Undo();
                (code, message) = ToError(id, e);
                (changes, data) = (null, null);
            }
            string? text = code == httpRes.Ok && call.Result != null ? JsonSerializer.Serialize(data, call.Result) : null;
            StoredReply? stored = null;
            if (key != "" && changes is { HasEffect: true })
            {
                stored = new() { key = key, call = id, data = text, at = player.ReadOnly<Notices>().last };
                player.StoredReplies.Add(stored, changes);
            }
            return (Write(player, code, message, text, stored, seen, question), changes);
        });

    private (int, string) ToError(string id, Exception e)
    {
        switch (e)
        {
            case Refusal refusal:
                return (refusal.Code, refusal.Message);
            case JsonException:
                return (400, "请求格式不正确");
            default:
                world.Settings.Log($"{id}: {e}");
                return (500, WorldFileException.MessageForPlayers(e));
        }
    }

    private static byte[] Write(Player player, int code, string message, string? data, StoredReply? stored, long seen, long question,
        bool isAgain = false)
    {
        buffer ??= new(16 * 1024);
        buffer.ResetWrittenCount();
        using var json = new Utf8JsonWriter(buffer, new() { Encoder = Json.Options.Encoder, SkipValidation = true });
        json.WriteStartObject();
        if (question != 0) json.WriteNumber("re", question);
        json.WriteStartObject("reply");
        json.WriteNumber("code", code);
        json.WriteString("msg", message);
        if (data != null)
        {
            json.WritePropertyName("data");
            json.WriteRawValue(data, skipInputValidation: true);
        }
        json.WriteEndObject();
        var notices = player.ReadOnly<Notices>();
        notices.Write(json, player, seen);
        json.WriteNumber("at", stored?.at ?? notices.last);
        if (stored != null) json.WriteBoolean("changed", true);
        if (isAgain) json.WriteBoolean("again", true);
        json.WriteEndObject();
        json.Flush();
        return buffer.WrittenSpan.ToArray();
    }
}
