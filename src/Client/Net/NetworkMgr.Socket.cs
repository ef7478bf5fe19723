namespace Toybox.Client;

public sealed partial class NetworkMgr
{
    /// <summary>Seconds between the attempts to come back; the player hears of it after the third.</summary>
    private static readonly double[] Pauses = [0.5, 1, 2, 4, 8];

    private const int QuietAttempts = 3;
    private const string Disconnected = "与服务器断开连接", TakenOver = "账号已在其他地方登录";

    private bool replaced;

    /// <summary>Opens the realtime socket and joins the world's chat room.</summary>
    public async Task OnSocket()
    {
        socket?.Close();
        socket = await ServerSocket.Connect(getClient());
        socket.MessageReceived += receiveChatMsg;
        socket.Closed += onSocketClosed;
        await enterRoom();
    }

    /// <summary>
    /// Comes back by itself: the server then tells everything that was missed, and the player stands where he stood. Only
    /// when that doesn't work for some seconds he's asked what to do, and meanwhile it goes on trying.
    /// </summary>
    public async void onSocketClosed(bool byOther)
    {
        Log.Info(Disconnected);
        if (byOther)
        {
            OnReplaced();
            return;
        }
        for (int attempt = 0; !replaced; attempt++)
        {
            if (attempt == QuietAttempts) Screens.AskToRestart(Disconnected, quitGame, ResartApp);
            double next = GameClock.Current.RealTime + Pauses[Math.Min(attempt, Pauses.Length - 1)];
            await GameTask.WaitUntil(() => GameClock.Current.RealTime >= next);
            try
            {
                // Renews the session if it has ended meanwhile.
                await getClient().Account();
                await OnSocket();
                if (attempt >= QuietAttempts) Screens.CloseConfirm();
                return;
            }
            catch (ServerError e)
            {
                Log.Info("The server can't be reached yet: " + e.Message);
            }
        }
    }

    public void quitGame() => GameContext.Current.Get<ProgramControl>().Quit();

    public static void ResartApp()
    {
        Log.Info(" ResartApp");
        GameContext.Current.Get<ProgramControl>().Restart();
    }

    /// <summary>Who was replaced doesn't come back by himself, or two clients would throw each other out for ever.</summary>
    private void OnReplaced()
    {
        if (replaced) return;
        replaced = true;
        socket?.Close();
        Screens.AskToRestart(TakenOver, quitGame, ResartApp);
    }
}
