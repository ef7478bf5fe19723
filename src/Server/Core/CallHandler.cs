using System.Buffers;
using System.Text.Json;

namespace Toybox.Server;

/// <summary>Answers the clients' calls. Each call is one transaction: either all its changes are stored or none.</summary>
internal sealed class CallHandler(World world, Accounts accounts, Dictionary<string, Call> calls)
{
    /// <summary>Replies are built in it. Each thread has its own and uses it again for the next reply.</summary>
    [ThreadStatic] private static ArrayBufferWriter<byte>? buffer;

    public bool HasCall(string id) => calls.ContainsKey(id);

    /// <summary>
    /// The reply as the client reads it: {"reply":{code, msg, data}, "notices":[...], "at":NOTICE}. The notices are all those
    /// that the client hasn't seen yet, so it knows what a call has changed before the call ends. A client that has seen
    /// later ones than "at" knows more than this reply. A call with a key that has changed something also says "changed", and
    /// gets the same reply whenever it comes again, then marked "again".
    /// </summary>
    /// <param name="number">The client numbers its calls, and they run in this order; 0 for a call without a number.</param>
    /// <param name="seenNotice">The number of the last notice that the client has applied.</param>
    /// <param name="messageId">For a call over the socket: the reply repeats it as "re", so that the client can match them.</param>
    /// <param name="key">A repeated call has the same key; empty for a call that is never repeated.</param>
    public Task<byte[]> Handle(Session session, string id, ReadOnlyMemory<byte> payload, long number, long seenNotice,
        long messageId = 0, string key = "") =>
        accounts.RunInOrder(session.Account, number, player =>
        {
            if (seenNotice > player.ReadOnly<Notices>().last) throw new OlderWorldException();
            player.AcknowledgeNotices(seenNotice);
            if (key != "" && player.StoredReplies.Find(key, id) is { } firstReply)
            {
                byte[] sameReply = Write(player, httpRes.Ok, "", firstReply.data, firstReply, seenNotice, messageId, isAgain: true);
                var changesOfRepeat = player.Accept();
                // The first answer may have failed because the disk refused the write. So this answer waits for the disk, too: any change
                // makes it wait, even an empty one.
                changesOfRepeat.AddDatabaseChange(static _ => { });
                return (sameReply, changesOfRepeat);
            }

            var call = calls[id];
            Changes? changes = null;
            object? data = null;
            var (code, message) = (httpRes.Ok, "");
            try
            {
                Refusal.If(call.Developer && !player.MayDevelop, "没有权限");
                // If the call is refused, a new day that begins here is undone with it, and begins again with the next call.
                accounts.BeginDayIfDue(player, isOnline: true);
                data = call.Run(player, payload.Span);
                changes = player.Accept();
                if (world.Settings.DetectsUntrackedChanges && player.Data.FindUntrackedChange() is { } changedRecord)
                    throw new InvalidOperationException($"{changedRecord} was changed, but only fetched to be looked at.");
            }
            catch (Exception e)
            {
                player.Undo();
                (code, message) = ToError(id, e);
                (changes, data) = (null, null);
            }

            // Written only after Accept, which still updates what the call returns, such as the combat power of a hero.
            string? dataText = code == httpRes.Ok && call.ResultType != null ? JsonSerializer.Serialize(data, call.ResultType) : null;
            StoredReply? stored = null;
            if (key != "" && changes is { HasEffect: true })
            {
                stored = new() { key = key, call = id, data = dataText, at = player.ReadOnly<Notices>().last };
                player.StoredReplies.Add(stored, changes);
            }
            return (Write(player, code, message, dataText, stored, seenNotice, messageId), changes);
        });

    /// <summary>The code and the message with which the client is told that its call failed.</summary>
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

    private static byte[] Write(Player player, int code, string message, string? data, StoredReply? stored, long seenNotice,
        long messageId, bool isAgain = false)
    {
        buffer ??= new(16 * 1024);
        buffer.ResetWrittenCount();
        using var json = new Utf8JsonWriter(buffer, new() { Encoder = Json.Options.Encoder, SkipValidation = true });
        json.WriteStartObject();
        if (messageId != 0) json.WriteNumber("re", messageId);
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
        notices.Write(json, player, after: seenNotice);
        json.WriteNumber("at", stored?.at ?? notices.last);
        if (stored != null) json.WriteBoolean("changed", true);
        if (isAgain) json.WriteBoolean("again", true);
        json.WriteEndObject();
        json.Flush();
        return buffer.WrittenSpan.ToArray();
    }
}

/// <summary>
/// The client has seen later notices than there are, because an older copy of the world's file was restored. It must load everything again.
/// </summary>
internal sealed class OlderWorldException : Exception;
