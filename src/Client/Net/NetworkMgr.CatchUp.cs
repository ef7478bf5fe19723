namespace Toybox.Client;

/// <summary>State that no notice tells is read again after a lost call, a lost socket and at the start of a day.</summary>
public sealed partial class NetworkMgr
{
    private readonly List<Func<Task>> serviceReads = [];
    private bool isBehind, isNewDay, isCatchingUp, isLevelBehind;

    /// <summary>The error of the latest call that got no answer.</summary>
    private ServerError? lastLoss;

    /// <summary>Each makes one call, so that <see cref="Quietly"/> covers it.</summary>
    private Func<Task>[] OwnReads =>
    [
        ReadLevel, CheckAfkList, getDailyGiftInfo, getNewbeeSevenInfo, getRentInfo, getGrowRoadInfo, getHeroLimit, getAvatarList, checkUnreadMsg,
        getBeastInfo,
        () => getSummonInfo(1), () => getSummonInfo(2), () => getSummonInfo(3),
        () => Announced(getSyncInfo, E_HttpEvent.REFRESH_SYNCINFO),
        () => Announced(getSyncCell, E_HttpEvent.REFRESH_SYNCCELL),
    ];

    /// <summary>A fight was left whose report the server may have taken. With that may have come a level.</summary>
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

    /// <summary>Fails when a call went unanswered meanwhile, also one whose caller has put up with that.</summary>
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
                // The connection was lost again, or another day has begun: then all is read anew after the clock's next answer.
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
            // One service's fault must not leave the others stale.
            Log.Error(e, Guard.NameOf(read));
        }
    }

    private static async Task Announced(Func<Task<bool>> read, E_HttpEvent change)
    {
        if (await read()) Send(change);
    }
}
