namespace Toybox.Client;

/// <summary>Reads the state for which the server sends no notifications: after a lost reply, after reconnecting, and when a new day begins.</summary>
public sealed partial class NetworkMgr
{
    private readonly List<Func<Task>> serviceReads = [];
    private bool isBehind, isNewDay, isCatchingUp, isLevelBehind;

    /// <summary>The error of the latest call without a reply.</summary>
    private ServerError? lastLoss;

    /// <summary>Each read makes only one call, so that <see cref="Quietly"/> applies to it.</summary>
    private Func<Task>[] OwnReads =>
    [
        ReadLevel, CheckAfkList, getDailyGiftInfo, getNewbeeSevenInfo, getRentInfo, getGrowRoadInfo, getHeroLimit, getAvatarList, checkUnreadMsg,
        getBeastInfo,
        () => getSummonInfo(1), () => getSummonInfo(2), () => getSummonInfo(3),
        () => Announced(getSyncInfo, E_HttpEvent.REFRESH_SYNCINFO),
        () => Announced(getSyncCell, E_HttpEvent.REFRESH_SYNCCELL),
    ];

    /// <summary>Called when a fight is left without a confirmed report. The server may have accepted it, with a new level.</summary>
    internal void LeaveUnreported() => isBehind = isLevelBehind = true;

    private async Task ReadLevel()
    {
        if (!isLevelBehind) return;
        await refreshUserInfo();
        isLevelBehind = false;
    }

    internal void ReadAgain(Func<Task> read)
    {
        if (!serviceReads.Contains(read)) serviceReads.Add(read);
    }

    /// <summary>Throws when any call got no reply during the read, even if its caller has ignored that.</summary>
    internal async Task Insist(Func<Task> read)
    {
        var before = lastLoss;
        await read();
        if (lastLoss != before) throw lastLoss!;
    }

    private async Task CatchUp()
    {
        if (!isBehind || isCatchingUp) return;
        (isBehind, isCatchingUp) = (false, true);
        try
        {
            foreach (var read in OwedSaves.Concat(OwnReads).Concat(serviceReads).ToList())
            {
                await ReadQuietly(read);
                // The connection was lost again, or another day has begun. Everything is read again after the next reply with the server time.
                if (isBehind) return;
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
            await Quietly(() => Settled(read));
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
