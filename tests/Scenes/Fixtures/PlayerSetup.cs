using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Game;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// "A player who has…": changes the account of a logged-in game on its server, and returns when the client knows it.
/// <c>Player.Stage(40).Team(60).Item(204, 10)</c>.
/// </summary>
/// <param name="pass">Lets so many milliseconds of the game pass.</param>
/// <param name="moveClocks">Moves the date of server and client.</param>
public sealed class PlayerSetup(GameContext game, Func<World> world, Action<double> pass, Action<TimeSpan> moveClocks)
{
    private const double FrameMs = 1000 / 60.0, PatienceMs = 60_000, ClockSyncMs = 1100;

    /// <summary>The player of a whole program.</summary>
    public static PlayerSetup Of(GameProgram program) =>
        new(program.Host.Context, () => WorldOf(program), program.Pass, program.MoveClocks);

    public string Uid => game.Get<NetworkMgr>().GetUserId();

    /// <summary>Stands before this stage, with the player level that belongs to it.</summary>
    public PlayerSetup Stage(int stage) => Change(account => account.StandAt(stage));

    /// <summary>Five good heroes of this level stand in every line-up.</summary>
    public PlayerSetup Team(int level) => Change(account => account.FieldTeam(level));

    /// <summary>Holds exactly so many of an item.</summary>
    public PlayerSetup Item(int item, long count) => Change(account => account.Hold(item, count));

    /// <summary>Gets free pieces of a row of gear.</summary>
    public PlayerSetup Gear(int equipmentId, int count = 1) => Change(account => account.AddGear(equipmentId, count));

    /// <summary>Gets a hero, and gives his uid.</summary>
    public string Hero(int heroId, int level = 1, int star = 0) => Made(account => account.AddGrownHero(heroId, level, star).id);

    /// <summary>Gets a rune, and gives its uid.</summary>
    public string Rune(int runeId) => Made(account => account.AddRune(runeId).id);

    /// <summary>Any other change. What the server doesn't push, a feature's service must read again itself.</summary>
    public PlayerSetup Change(Action<Player> change)
    {
        string uid = Uid;
        ServerFixture.Block(() => world().Change(uid, change));
        Await(CatchUp);
        return this;
    }

    /// <summary>Time passes for server and client; returns when the client has read the server's clock again.</summary>
    public PlayerSetup Rest(TimeSpan time)
    {
        moveClocks(time);
        pass(ClockSyncMs);
        return this;
    }

    /// <summary>Runs a request of the game to its end.</summary>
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
            if (passed > PatienceMs) throw new TimeoutException("The request doesn't end.");
            pass(FrameMs);
        }
        task.GetAwaiter().GetResult();
    }

    private static World WorldOf(GameProgram program) =>
        (program.Server ?? throw new InvalidOperationException("The game plays on a server elsewhere.")).Start().GetAwaiter().GetResult().World;

    private string Made(Func<Player, string> make)
    {
        string uid = "";
        Change(account => uid = make(account));
        return uid;
    }

    // The first reply brings all notices; the rest is state that has none.
    private static async Task CatchUp()
    {
        var net = NetworkMgr.inst;
        var account = await net.getClient().Account();
        // Stored first, so that no level is celebrated.
        net.MetaData.level = UserInfo.Create(account.user).user.MetaData!.level;
        await GameTask.WhenAll(
            net.Quietly(net.refreshUserInfo), net.Quietly(net.CheckAfkList), net.Quietly(net.GetAllFormation),
            net.Quietly(net.getSyncInfo), net.Quietly(net.getAvatarList));
        if (!UIMgr.Ins.isOpen<StartUI>()) return;
        var hub = UIMgr.Ins.getView<StartUI>()!;
        hub.setSystemLock();
        hub.refreshAllRed();
    }
}
