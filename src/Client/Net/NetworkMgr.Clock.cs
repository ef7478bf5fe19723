using System.Text.Json;

namespace Toybox.Client;

public sealed partial class NetworkMgr
{
    private sealed record Moment(long timestamp, int day = 0);

    private bool syncing;
    private int today;

    /// <summary>Asks for the server's clock once a second, from the first call on.</summary>
    public void StartSyncTime()
    {
        if (syncing) return;
        syncing = true;
        SyncTime();
        TimerManager.instance.doLoop(1000, SyncTime);
    }

    /// <summary>Asks once a second until the server has answered; the socket may not be there yet.</summary>
    public async void GetServerOpenTime()
    {
        while (serverOpenTime == 0)
        {
            Ask("common.ServerOpenTime", time => serverOpenTime = time.timestamp);
            await GameTask.Delay(1000);
        }
    }

    private void SyncTime() => Ask("common.servertime", time =>
    {
        serverTime = time.timestamp;
        if (time.day == today) return;
        bool isNew = today != 0;
        today = time.day;
        if (isNew) StartDay();
    });

    /// <summary>A game that is left open sees what a new day gives, too.</summary>
    private void StartDay()
    {
        foreach (var status in (Func<Task>[])[RefreshAfk, getDailyGiftInfo, getNewbeeSevenInfo, getRentInfo]) Quietly(status).Forget();
    }

    private void Ask(string id, Action<Moment> store)
    {
        if (socket is { IsConnected: true })
            onSocketRPC(id, "{}", reply =>
            {
                if (Json.Read<RPCInfo<Moment>>(reply.Payload) is { code: httpRes.Ok, data: { } moment }) store(moment);
            });
    }
}
