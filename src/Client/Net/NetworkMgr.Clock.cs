namespace Toybox.Client;

public sealed partial class NetworkMgr
{
    private sealed record ServerTime(long timestamp);

    // So far the server's clock may run ahead of the game's between two answers. Further, and the computer has slept.
    private const double LongestStutter = 60;

    private const string OtherVersion = "你的游戏和服务器版本不同，英雄和价格可能对不上。请大家更新到同一个版本。";

    private bool syncing;
    private double toldAt;
    private string? serverVersion;

    /// <summary>Requests the server time once a second, from the first call on.</summary>
    public void StartSyncTime()
    {
        if (syncing) return;
        syncing = true;
        GetServerTime();
        TimerManager.instance.doLoop(1000, GetServerTime);
    }

    /// <summary>Asks once a second until the server has answered, because the socket may not be connected yet.</summary>
    public void GetServerOpenTime() => AwaitServerOpenTime().Forget();

    private async Task AwaitServerOpenTime()
    {
        while (serverOpenTime == 0)
        {
            Ask<ServerTime>("common.ServerOpenTime", time => serverOpenTime = time.timestamp);
            await GameTask.Delay(1000);
        }
    }

    /// <summary>A reply also shows that the server can be reached.</summary>
    private void GetServerTime() => Ask<HttpCalendar>("common.servertime", calendar =>
    {
        StoreCalendar(calendar);
        CatchUp().Forget();
    });

    private void StoreCalendar(HttpCalendar calendar)
    {
        double now = GameClock.Current.RealTime;
        bool hasSlept = isLoginin && (calendar.timestamp - serverTime) / 1000.0 - (now - toldAt) > LongestStutter;
        (serverTime, toldAt) = (calendar.timestamp, now);
        // Only what the heroes earn meanwhile is counted by the game's clock.
        if (hasSlept) ReadQuietly(CheckAfkList).Forget("the idle time");
        if (ServerCalendar.inst.Turn(calendar)) needsCatchUp = isNewDay = true;
        CompareVersions(calendar.version);
    }

    /// <summary>Tells the player once per login, and when the server has been updated meanwhile.</summary>
    private void CompareVersions(string server)
    {
        if (server == serverVersion) return;
        serverVersion = server;
        if (server != GameContext.Current.Get<NetworkSettings>().Version) Screens.AskToUpdate(OtherVersion, quitGame);
    }

    private void Ask<T>(string id, Action<T> store)
    {
        if (socket is { IsConnected: true })
            onSocketRPC(id, "{}", reply =>
            {
                if (Json.Read<RPCInfo<T>>(reply.Payload) is { code: httpRes.Ok, data: { } data }) store(data);
            });
    }
}
