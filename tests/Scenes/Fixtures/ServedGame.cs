using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Game;

namespace Toybox.Tests;

/// <summary>
/// Turns the current game into one with the real tables, a real server and a logged-in newcomer whose services have started.
/// No screen is open, and none pops up. It is ten in the morning, so that no day ends unasked, and the server's dice are seeded.
/// </summary>
public sealed class ServedGame : IDisposable
{
    // Tables never change once they are read.
    private static readonly Lazy<TableSet> Tables = new(static () => TableSet.Load(GameTables.Text));

    private readonly GameClock clock = GameClock.Current;

    /// <param name="pass">Lets so many milliseconds of the game pass.</param>
    /// <param name="tutorial">The account begins with the forced guide.</param>
    /// <param name="road">Gives the address at which the game finds its server.</param>
    public ServedGame(Action<double> pass, bool tutorial = false, Func<Uri, Uri>? road = null)
    {
        var game = GameContext.Current;
        Server = new(settings => settings with { Tutorial = tutorial }, Tables.Value);
        // The game ends its server.
        game.Set(this);
        clock.SetDate(Server.World.Clock.UtcNow, TimeZoneInfo.Utc);
        game.Get<NetworkSettings>().Address = road?.Invoke(Server.Server.Address) ?? Server.Server.Address;
        GameParts.AddToGame();
        HubPopUps.Current.SkipAll();
        game.Set(Tables.Value);
        SoundManager.inst.Create();
        Player = new(game, () => Server.World, pass, MoveClocks);
        Player.Await(LogIn);
    }

    public ServerFixture Server { get; }
    public PlayerSetup Player { get; }

    /// <summary>Loads the town and opens the hub over it.</summary>
    public StartUI OpenHub()
    {
        Player.Await(static () => ResourceManager.inst.LoadLabelScene("Menu"));
        Player.Await(static () => StartServices.Current.Run(LoadingStep.Scene));
        return UIMgr.Ins.OpenView<StartUI>();
    }

    public void Dispose() => Server.Dispose();

    private static async Task LogIn()
    {
        var services = StartServices.Current;
        await services.Run(LoadingStep.BaseInfo);
        await services.Run(LoadingStep.Resources);
        await services.Run(LoadingStep.Login);
        await NetworkMgr.inst.Login("爱逛街的小满", "secret");
        await services.Run(LoadingStep.GlobalInfo);
        NetworkMgr.inst.GetServerOpenTime();
        await services.Run(LoadingStep.UserInfo);
    }

    private void MoveClocks(TimeSpan time)
    {
        Server.Advance(time);
        clock.SetDate(clock.UtcNow + time);
    }
}
