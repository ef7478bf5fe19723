using System.Text.Json;

namespace Toybox.Client;

public sealed partial class NetworkMgr
{
    private sealed record Moment(long timestamp);

    private bool syncing;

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
            Ask("common.ServerOpenTime", time => serverOpenTime = time);
            await GameTask.Delay(1000);
        }
    }

    private void SyncTime() => Ask("common.servertime", time => serverTime = time);

    private void Ask(string id, Action<long> store)
    {
        if (socket is { IsConnected: true })
            onSocketRPC(id, "{}", reply =>
            {
                if (Json.Read<RPCInfo<Moment>>(reply.Payload) is { code: httpRes.Ok, data: { } moment }) store(moment.timestamp);
            });
    }
}
