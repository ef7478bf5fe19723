namespace Toybox.Client;

public sealed partial class NetworkMgr
{
    /// <summary>Seconds between the attempts to reconnect. After the third one, the player is told.</summary>
    private static readonly double[] Pauses = [0.5, 1, 2, 4, 8];

    private const int AttemptsBeforeAsking = 3;
    private const string Disconnected = "与服务器断开连接", TakenOver = "账号已在其他地方登录";

    private bool replaced, isReconnecting;

    /// <summary>Counts the sockets. Only the newest may stay open, even if an older one connects later.</summary>
    private int socketCount;

    private ServerSocket Socket => socket ?? throw new ServerError("连接不上服务器");

    /// <summary>Opens the realtime socket and joins the world's chat room.</summary>
    public async Task OnSocket()
    {
        CloseSocket();
        int own = socketCount;
        var opened = await ServerSocket.Connect(getClient());
        if (own != socketCount)
        {
            opened.Close();
            return;
        }
        socket = opened;
        socket.MessageReceived += receiveChatMsg;
        socket.Closed += onSocketClosed;
        await enterRoom();
    }

    private void CloseSocket()
    {
        socketCount++;
        socket?.Close();
    }

    /// <summary>Opens the first socket after a login. The game continues without it until it is connected.</summary>
    private async Task StartSocket()
    {
        try
        {
            await OnSocket();
        }
        catch (ServerError e)
        {
            Log.Info("There is no socket yet: " + e.Message);
            await Reconnect();
        }
    }

    public void onSocketClosed(bool byOther)
    {
        Log.Info(Disconnected);
        if (byOther) OnReplaced();
        else Reconnect().Forget();
    }

    /// <summary>
    /// Reconnects automatically. The server then sends all missed notifications, and the player continues where
    /// he was. If that takes more than a few seconds, he is asked what to do, while the attempts continue.
    /// </summary>
    private async Task Reconnect()
    {
        // If a new socket is lost immediately, the running loop tries again.
        if (isReconnecting) return;
        isReconnecting = true;
        try
        {
            await TryUntilBack();
        }
        finally
        {
            isReconnecting = false;
        }
    }

    private async Task TryUntilBack()
    {
        int attempt = 0;
        for (; !replaced; attempt++)
        {
            if (attempt == AttemptsBeforeAsking) Screens.AskToRestart(Disconnected, quitGame, ResartApp);
            double next = GameClock.Current.RealTime + Pauses[Math.Min(attempt, Pauses.Length - 1)];
            await GameTask.WaitUntil(() => GameClock.Current.RealTime >= next);
            // A new login has opened one meanwhile.
            if (socket is { IsConnected: true }) break;
            try
            {
                // Renews the session if it has ended meanwhile.
                await getClient().Account();
                await OnSocket();
                if (!Socket.IsConnected) continue;
                // The server sends the missed notifications itself. Everything else must be read again.
                needsCatchUp = true;
                if (isLoginin) GetServerTime();
                break;
            }
            catch (ServerError e)
            {
                Log.Info("The server can't be reached yet: " + e.Message);
            }
        }
        if (attempt >= AttemptsBeforeAsking && !replaced) Screens.CloseConfirm();
    }

    public void quitGame() => GameContext.Current.Get<ProgramControl>().Quit();

    public static void ResartApp()
    {
        Log.Info(" ResartApp");
        GameContext.Current.Get<ProgramControl>().Restart();
    }

    /// <summary>A client that was replaced by another one must not reconnect automatically: the two would disconnect each other for ever.</summary>
    private void OnReplaced()
    {
        if (replaced) return;
        replaced = true;
        CloseSocket();
        Screens.AskToRestart(TakenOver, quitGame, ResartApp);
    }
}
