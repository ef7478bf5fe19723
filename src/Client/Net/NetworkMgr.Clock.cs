namespace Toybox.Client;

/// <summary>The server's clock and calendar. Each answer also brings the server's version.</summary>
public sealed partial class NetworkMgr
{
    private sealed record ServerTime(long timestamp);

    /// <summary>
    /// The game's clock stands still while the computer sleeps. If the server's clock has moved
    /// this many seconds more between two answers, the computer has slept.
    /// </summary>
    private const double MaxClockDifference = 60;

    private const string OtherVersion = "你的游戏和服务器版本不同，英雄和价格可能对不上。请大家更新到同一个版本。";

    private bool isSyncing;

    /// <summary>When the server's time was received last, in seconds of the game's real time.</summary>
    private double timeReceivedAt;

    private string? serverVersion;

    /// <summary>Requests the server time once a second, from the first call on.</summary>
    public void StartSyncTime()
    {
        if (isSyncing) return;
        isSyncing = true;
        GetServerTime();
        TimerManager.instance.doLoop(1000, GetServerTime);
    }

    /// <summary>Asks once a second until the server has answered, because the socket may not be connected yet.</summary>
    public void GetServerOpenTime() => AwaitServerOpenTime().Forget();

    private async Task AwaitServerOpenTime()
    {
        while (serverOpenTime == 0)
        {
            AskOverSocket<ServerTime>("common.ServerOpenTime", time => serverOpenTime = time.timestamp);
            await GameTask.Delay(1000);
        }
    }

    /// <summary>A reply also shows that the server can be reached, so <see cref="CatchUp"/> then reads what may have been missed.</summary>
    private void GetServerTime() => AskOverSocket<HttpCalendar>("common.servertime", calendar =>
    {
        StoreCalendar(calendar);
        CatchUp().Forget();
    });

    private void StoreCalendar(HttpCalendar calendar)
    {
        double now = GameClock.Current.RealTime;
        double serverSeconds = (calendar.timestamp - serverTime) / 1000.0, gameSeconds = now - timeReceivedAt;
        bool hasSlept = isLoginin && serverSeconds - gameSeconds > MaxClockDifference;
        serverTime = calendar.timestamp;
        timeReceivedAt = now;
        // The idle rewards and the waits for free summons are all that the game counts by its own clock, so read them again.
        if (hasSlept)
        {
            ReadQuietly(CheckAfkList).Forget("the idle time");
            ReadQuietly(GetSummonInfos).Forget("the free summons");
        }
        if (ServerCalendar.inst.Update(calendar)) needsCatchUp = isNewDay = true;
        CompareVersions(calendar.version);
    }

    /// <summary>
    /// Tells the player if the server has another version than the game: once
    /// after the login, and again when the server is updated during the game.
    /// </summary>
    private void CompareVersions(string newServerVersion)
    {
        if (newServerVersion == serverVersion) return;
        serverVersion = newServerVersion;
        if (serverVersion != GameContext.Current.Get<NetworkSettings>().Version) Screens.AskToUpdate(OtherVersion, quitGame);
    }

    /// <summary>Makes a call without data, and stores the data of a successful reply. Does nothing while the socket isn't connected.</summary>
    private void AskOverSocket<T>(string id, Action<T> store)
    {
        if (socket is not { IsConnected: true }) return;
        onSocketRPC(id, "{}", reply =>
        {
            var answer = Json.Read<RPCInfo<T>>(reply.Payload);
            if (answer is { code: httpRes.Ok, data: { } data }) store(data);
        });
    }
}
