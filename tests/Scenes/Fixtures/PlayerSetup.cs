using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Game;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// Changes the account of a logged-in player on the server, and returns when the client has the new state:
/// <c>Player.Stage(40).Team(60).Item(204, 10)</c>.
/// </summary>
/// <param name="pass">Lets this many milliseconds of game time pass.</param>
/// <param name="moveClocks">Advances the date of server and client by this time.</param>
public sealed class PlayerSetup(GameContext game, Func<World> world, Action<double> pass, Action<TimeSpan> moveClocks)
{
    private const double FrameMs = 1000 / 60.0, LongestRequestMs = 60_000;

    // The client reads the server's clock every second.
    private const double ClockSyncMs = 1100;

    /// <summary>The player who is logged in in this program.</summary>
    public static PlayerSetup Of(GameProgram program) =>
        new(program.Host.Context, () => WorldOf(program), program.Pass, program.MoveClocks);

    public string Uid => game.Get<NetworkMgr>().GetUserId();

    /// <summary>Makes this the next stage to fight, and gives the player the level that it needs.</summary>
    public PlayerSetup Stage(int stage) => Change(account => account.SetStage(stage));

    /// <summary>Puts five good heroes of this level into every line-up.</summary>
    public PlayerSetup Team(int level) => Change(account => account.SetTeam(level));

    /// <summary>Sets the number of an item.</summary>
    public PlayerSetup Item(int item, long count) => Change(account => account.SetItem(item, count));

    /// <summary>Adds unworn pieces of a gear row.</summary>
    public PlayerSetup Gear(int equipmentId, int count = 1) => Change(account => account.AddGear(equipmentId, count));

    /// <summary>Adds a hero and returns his uid.</summary>
    public string Hero(int heroId, int level = 1, int star = 0) => Add(account => account.AddGrownHero(heroId, level, star).id);

    /// <summary>Adds a rune and returns its uid.</summary>
    public string Rune(int runeId) => Add(account => account.AddRune(runeId).id);

    /// <summary>Makes any other change. Then the client loads the state that most tests need; a test must load any other state itself.</summary>
    public PlayerSetup Change(Action<Player> change)
    {
        string uid = Uid;
        ServerFixture.Block(() => world().Change(uid, change));
        Await(CatchUp);
        return this;
    }

    /// <summary>Time passes for server and client; returns when the client has read the server's clock again.</summary>
    public PlayerSetup PassTime(TimeSpan time)
    {
        moveClocks(time);
        pass(ClockSyncMs);
        return this;
    }

    /// <summary>Sends a request as the game does, and returns its result.</summary>
    public T Await<T>(Func<Task<T>> request)
    {
        T result = default!;
        Await(async Task () => { result = await request(); });
        return result;
    }

    public void Await(Func<Task> request)
    {
        using var entered = game.Enter();
        var task = request();
        for (double passed = 0; !task.IsCompleted; passed += FrameMs)
        {
            if (passed > LongestRequestMs) throw new TimeoutException("The request doesn't end.");
            pass(FrameMs);
        }
        task.GetAwaiter().GetResult();
    }

    private static World WorldOf(GameProgram program)
    {
        var server = program.Server ?? throw new InvalidOperationException("The game uses the server of another program.");
        // Returns the running server if it has already started.
        return server.Start().GetAwaiter().GetResult().World;
    }

    /// <param name="add">Adds something to the account and returns its uid.</param>
    private string Add(Func<Player, string> add)
    {
        string uid = "";
        Change(account => uid = add(account));
        return uid;
    }

    // The reply to the first call also contains the server's notices about what has changed. The other calls load state for which there are no
    // notices.
    private static async Task CatchUp()
    {
        var net = NetworkMgr.inst;
        var account = await net.getClient().Account();
        // Set first, so that the client doesn't show a level-up.
        net.MetaData.level = UserInfo.Create(account.user).user.MetaData!.level;
        await GameTask.WhenAll(
            net.InBackground(net.refreshUserInfo), net.InBackground(net.CheckAfkList), net.InBackground(net.GetAllFormation),
            net.InBackground(net.getSyncInfo), net.InBackground(net.getAvatarList));
        if (!UIMgr.Ins.isOpen<StartUI>()) return;
        // The hub shows which features are unlocked, and red dots where there is something to do.
        var hub = UIMgr.Ins.getView<StartUI>()!;
        hub.setSystemLock();
        hub.refreshAllRed();
    }
}
