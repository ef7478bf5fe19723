namespace Toybox.Client;

/// <summary>The realtime socket, over which the server sends notifications and chat messages: connects, and reconnects when it is lost.</summary>
public sealed partial class NetworkMgr
{
    /// <summary>Seconds before each attempt to reconnect. The last number counts for all further attempts.</summary>
    private static readonly double[] PausesBetweenAttempts = [0.5, 1, 2, 4, 8];

    /// <summary>After this many failed attempts, the player is asked what to do.</summary>
    private const int AttemptsBeforeAsking = 3;

    private const string Disconnected = "与服务器断开连接", TakenOver = "账号已在其他地方登录",
        SessionLost = "登录已失效：账号在其他地方登录过，或者服务器换了存档";

    /// <summary>Whether this client has lost its session for good.</summary>
    private bool isReplaced;

    private bool isReconnecting;

    /// <summary>Counts the sockets. Only the newest may stay open, even if an older one connects later.</summary>
    private int socketCount;

    private ServerSocket Socket => socket ?? throw new ServerError("连接不上服务器");

    /// <summary>Opens the realtime socket and joins the world's chat room.</summary>
    public async Task OnSocket()
    {
        CloseSocket();
        int number = socketCount;
        var opened = await ServerSocket.Connect(getClient());
        // A newer socket was requested while this one connected.
        if (number != socketCount)
        {
            opened.Close();
            return;
        }
        socket = opened;
        socket.MessageReceived += receiveChatMsg;
        socket.Closed += onSocketClosed;
        await enterRoom();
    }

    /// <summary>Closes the socket on purpose. It then raises no Closed event, so nothing reconnects.</summary>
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

    /// <param name="byOther">Whether another client has logged in with this account.</param>
    public void onSocketClosed(bool byOther)
    {
        Log.Info(Disconnected);
        if (byOther) OnReplaced(TakenOver);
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
        for (; !isReplaced; attempt++)
        {
            if (attempt == AttemptsBeforeAsking) Screens.AskToRestart(Disconnected, quitGame, ResartApp, canWait: true);
            double pause = PausesBetweenAttempts[Math.Min(attempt, PausesBetweenAttempts.Length - 1)];
            double nextAttempt = GameClock.Current.RealTime + pause;
            await GameTask.WaitUntil(() => GameClock.Current.RealTime >= nextAttempt);
            // A new login may have opened a socket in the meantime.
            if (socket is { IsConnected: true }) break;
            try
            {
                // The data isn't needed, but this call renews the session if it has ended in the meantime.
                await getClient().Account();
                await OnSocket();
                // The new socket was lost immediately.
                if (!Socket.IsConnected) continue;
                // The server sends the missed notifications itself. Everything else must be read again.
                needsCatchUp = true;
                // The reply to this call starts the reading: see CatchUp. During a login, the login itself reads everything.
                if (isLoginin) GetServerTime();
                break;
            }
            catch (ServerError e)
            {
                Log.Info("The server can't be reached yet: " + e.Message);
            }
        }
        bool wasAsked = attempt >= AttemptsBeforeAsking;
        if (wasAsked && !isReplaced) Screens.CloseConfirm();
    }

    public void quitGame() => GameContext.Current.Get<ProgramControl>().Quit();

    /// <summary>Restarts the game in the same program.</summary>
    public static void ResartApp()
    {
        Log.Info(" ResartApp");
        GameContext.Current.Get<ProgramControl>().Restart();
    }

    /// <summary>
    /// Called when another client has logged in with this account, or when an older copy of the world was restored. This client must not
    /// reconnect automatically, because two clients would disconnect each other again and again.
    /// </summary>
    /// <param name="reason">What the player is told.</param>
    private void OnReplaced(string reason)
    {
        if (isReplaced) return;
        isReplaced = true;
        CloseSocket();
        Screens.AskToRestart(reason, quitGame, ResartApp, canWait: false);
    }
}
