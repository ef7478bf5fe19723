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

    public void GetServerOpenTime() => Ask("common.ServerOpenTime", time => serverOpenTime = time);

    private void SyncTime() => Ask("common.servertime", time => serverTime = time);

    private void Ask(string id, Action<long> store)
    {
        if (socket is { IsConnected: true })
            onSocketRPC(id, "{}", reply => store(Json.Read<RPCInfo<Moment>>(reply.Payload)!.data!.timestamp));
    }
}
