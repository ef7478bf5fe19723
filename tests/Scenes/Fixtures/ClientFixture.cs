using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>The network part of a real game, without any screens, on a clock that the test advances.</summary>
public sealed class ClientFixture : IDisposable
{
    private readonly ServerFixture server;

    /// <param name="login">Whether the player logs in immediately.</param>
    public ClientFixture(ServerFixture server, string name = "旅人甲乙丙", bool login = true)
    {
        this.server = server;
        Host = new();
        Host.Run(() =>
        {
            GameContext.Current.Set(TestTables.All);
            GameContext.Current.Set(new NetworkSettings { Address = server.Server.Address });
            Screens = (ShownScreens)GameContext.Current.Set<NetworkScreens>(new ShownScreens());
        });
        if (login) Host.Wait(() => Net.Login(name));
    }

    public HeadlessHost Host { get; }
    public NetworkMgr Net => Host.Run(() => NetworkMgr.inst);
    public ShownScreens Screens { get; private set; } = null!;
    public string Uid => Host.Run(() => Net.GetUserId());

    /// <summary>Sends a request as the game does, and returns its result.</summary>
    public T Do<T>(Func<NetworkMgr, Task<T>> request) => Host.Wait(() => request(NetworkMgr.inst));

    public void Do(Func<NetworkMgr, Task> request) => Host.Wait(() => request(NetworkMgr.inst));

    /// <summary>Waits for a notice from the server, while the game's clock stands still.</summary>
    /// <param name="what">What the test waits for, in the message if it doesn't come.</param>
    public void WaitForNotice(Func<NetworkMgr, bool> condition, string what = "the notice")
    {
        long started = System.Diagnostics.Stopwatch.GetTimestamp();
        while (!Host.Run(() => condition(NetworkMgr.inst)))
        {
            if (System.Diagnostics.Stopwatch.GetElapsedTime(started).TotalSeconds > 60) throw new TimeoutException("This hasn't come: " + what);
            Thread.Sleep(1);
            Host.Frame(seconds: 0);
        }
    }

    /// <summary>The events that the game has sent to its screens during the action.</summary>
    public List<E_HttpEvent> Events(Action action)
    {
        List<E_HttpEvent> sent = [];
        Host.Run(() =>
        {
            foreach (var type in Enum.GetValues<E_HttpEvent>()) EventMgr.Ins.On(type, caller: sent, () => sent.Add(type));
        });
        action();
        Host.Run(() => EventMgr.Ins.RemoveAll(sent));
        return sent;
    }

    public void Dispose() => Host.Dispose();

    /// <summary>Records the messages and windows that the player would have seen.</summary>
    public sealed class ShownScreens : NetworkScreens
    {
        public List<string> Toasts { get; } = [];
        public List<List<HttpResultItem>> Rewards { get; } = [];

        /// <summary>The player's level before each level-up.</summary>
        public List<int> LevelUps { get; } = [];

        /// <summary>The open question, with the actions of its two buttons.</summary>
        public (string Message, Action Cancel, Action Confirm)? Question { get; private set; }

        /// <summary>The result screens after fights, each with whether the player has won.</summary>
        public List<bool?> Results { get; } = [];

        public override void ShowBattleResult(bool? won) => Results.Add(won);
        public override void ShowToast(string text) => Toasts.Add(text);
        public override void ShowRewards(List<HttpResultItem> rewards) => Rewards.Add(rewards);
        public override void ShowLevelUp(int oldLevel) => LevelUps.Add(oldLevel);
        public override void Confirm(string message, Action cancel, Action confirm) => Question = (message, cancel, confirm);
        public override void CloseConfirm() => Question = null;
    }
}
