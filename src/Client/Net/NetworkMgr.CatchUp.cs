namespace Toybox.Client;

/// <summary>Reads the state for which the server sends no notifications: after a lost reply, after reconnecting, and when a new day begins.</summary>
public sealed partial class NetworkMgr
{
    private readonly List<Func<Task>> serviceReads = [];
    private bool needsCatchUp, isNewDay, isCatchingUp, needsLevelCatchUp;

    /// <summary>The error of the latest call without a reply.</summary>
    private ServerError? lastUnanswered;

    /// <summary>Each read makes only one call, so that <see cref="InBackground"/> applies to it.</summary>
    private Func<Task>[] OwnReads =>
    [
        ReadLevel, CheckAfkList, getDailyGiftInfo, getNewbeeSevenInfo, getRentInfo, getGrowRoadInfo, getHeroLimit, getAvatarList, checkUnreadMsg,
        getBeastInfo,
        () => getSummonInfo(1), () => getSummonInfo(2), () => getSummonInfo(3),
        () => Announced(getSyncInfo, E_HttpEvent.REFRESH_SYNCINFO),
        () => Announced(getSyncCell, E_HttpEvent.REFRESH_SYNCCELL),
    ];

    /// <summary>Called when a fight is left without a confirmed report. The server may have accepted it, with a new level.</summary>
    internal void LeaveUnreported() => needsCatchUp = needsLevelCatchUp = true;

    private async Task ReadLevel()
    {
        if (!needsLevelCatchUp) return;
        await refreshUserInfo();
        needsLevelCatchUp = false;
    }

    internal void RepeatOnCatchUp(Func<Task> read)
    {
        if (!serviceReads.Contains(read)) serviceReads.Add(read);
    }

    /// <summary>Throws when any call got no reply during the read, even if its caller has ignored that.</summary>
    internal async Task ThrowIfUnanswered(Func<Task> read)
    {
        var before = lastUnanswered;
        await read();
        if (lastUnanswered != before) throw lastUnanswered!;
    }

    private async Task CatchUp()
    {
        if (!needsCatchUp || isCatchingUp) return;
        (needsCatchUp, isCatchingUp) = (false, true);
        try
        {
            foreach (var read in OwedSaves.Concat(OwnReads).Concat(serviceReads).ToList())
            {
                await ReadQuietly(read);
                // The connection was lost again, or another day has begun. Everything is read again after the next reply with the server time.
                if (needsCatchUp) return;
            }
        }
        finally
        {
            isCatchingUp = false;
        }
        if (!isNewDay) return;
        isNewDay = false;
        EventMgr.Ins.Send(E_CalendarEvent.NEW_DAY);
    }

    private async Task ReadQuietly(Func<Task> read)
    {
        try
        {
            await InBackground(() => IgnoreLostConnection(read));
        }
        catch (Exception e)
        {
            // One service's error must not stop the others from updating.
            Log.Error(e, Guard.NameOf(read));
        }
    }

    private static async Task Announced(Func<Task<bool>> read, E_HttpEvent change)
    {
        if (await read()) Send(change);
    }
}
