namespace Toybox.Client;

/// <summary>Reads the state for which the server sends no notifications: after a lost reply, after reconnecting, and when a new day begins.</summary>
public sealed partial class NetworkMgr
{
    /// <summary>The reads of other services, which they have passed to <see cref="RepeatOnCatchUp"/>.</summary>
    private readonly List<Func<Task>> serviceReads = [];

    /// <summary>Whether the state must be read again as soon as the server answers.</summary>
    private bool needsCatchUp;

    /// <summary>Whether the player's level and experience must be read again too. That may open the level-up dialog.</summary>
    private bool needsLevelCatchUp;

    /// <summary>Whether a day has begun whose data isn't read yet.</summary>
    private bool isNewDay;

    private bool isCatchingUp;

    /// <summary>The error of the latest call without a reply.</summary>
    private ServerError? lastUnanswered;

    /// <summary>The reads of this class. Each makes only one call, because <see cref="InBackground"/> applies only to the first.</summary>
    private Func<Task>[] ReadsOfThisClass =>
    [
        ReadLevel, CheckAfkList, getDailyGiftInfo, getNewbeeSevenInfo, getRentInfo, getGrowRoadInfo, getHeroLimit, getAvatarList, checkUnreadMsg,
        getBeastInfo,
        () => getSummonInfo(SummonPools.Normal), () => getSummonInfo(SummonPools.High), () => getSummonInfo(SummonPools.Friend),
        () => ReadAndSend(getSyncInfo, E_HttpEvent.REFRESH_SYNCINFO),
        () => ReadAndSend(getSyncCell, E_HttpEvent.REFRESH_SYNCCELL),
    ];

    /// <summary>Called when a fight is left without a confirmed report. The server may have accepted it, with a new level.</summary>
    internal void LeaveUnreported() => needsCatchUp = needsLevelCatchUp = true;

    private async Task ReadLevel()
    {
        if (!needsLevelCatchUp) return;
        await refreshUserInfo();
        needsLevelCatchUp = false;
    }

    /// <summary>Adds a read of another service, to be repeated whenever the state must be read again.</summary>
    internal void RepeatOnCatchUp(Func<Task> read)
    {
        if (!serviceReads.Contains(read)) serviceReads.Add(read);
    }

    /// <summary>Runs a read, and throws when any call got no reply during it, even if its caller has ignored that.</summary>
    internal async Task ThrowIfUnanswered(Func<Task> read)
    {
        var before = lastUnanswered;
        await read();
        if (lastUnanswered != before) throw lastUnanswered!;
    }

    /// <summary>Called after every reply with the server time. If something may have been missed, reads everything again.</summary>
    private async Task CatchUp()
    {
        if (!needsCatchUp || isCatchingUp) return;
        needsCatchUp = false;
        isCatchingUp = true;
        try
        {
            // Saves without a reply are repeated first, so that the reads return what was saved. ToList, because each save changes their collection.
            foreach (var read in SavesToRepeat.Concat(ReadsOfThisClass).Concat(serviceReads).ToList())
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

    private static async Task ReadAndSend(Func<Task<bool>> read, E_HttpEvent changeEvent)
    {
        if (await read()) Send(changeEvent);
    }
}
