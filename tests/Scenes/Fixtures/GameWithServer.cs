using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Game;

namespace Toybox.Tests;

/// <summary>
/// Adds the real tables, a real server and a logged-in new player to the current game, and starts everything that a login starts. No screen
/// is open, and none opens by itself. It is ten in the morning, so that no day ends unexpectedly, and the server's random numbers have a
/// fixed seed.
/// </summary>
public sealed class GameWithServer : IDisposable
{
    // Tables never change once they are read.
    private static readonly Lazy<TableSet> Tables = new(static () => TableSet.Load(GameTables.Text));

    private readonly GameClock clock = GameClock.Current;

    /// <param name="pass">Lets this many milliseconds of game time pass.</param>
    /// <param name="tutorial">Whether the account starts with the tutorial.</param>
    /// <param name="proxy">Returns the address where the game connects to its server.</param>
    public GameWithServer(Action<double> pass, bool tutorial = false, Func<Uri, Uri>? proxy = null)
    {
        var game = GameContext.Current;
        Server = new(settings => settings with { Tutorial = tutorial }, Tables.Value);
        // The game disposes what is stored in it, so the server ends together with the game.
        game.Set(this);
        clock.SetDate(Server.World.Clock.UtcNow, TimeZoneInfo.Utc);
        game.Get<NetworkSettings>().Address = proxy?.Invoke(Server.Server.Address) ?? Server.Server.Address;
        GameParts.AddToGame();
        HubPopUps.Current.SkipAll();
        game.Set(Tables.Value);
        SoundManager.inst.Create();
        Player = new PlayerSetup(game, () => Server.World, pass, MoveClocks);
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

    /// <summary>The steps of the loading screen, in the same order, but without the screen.</summary>
    private static async Task LogIn()
    {
        var services = StartServices.Current;
        await services.Run(LoadingStep.BaseInfo);
        await services.Run(LoadingStep.Resources);
        await services.Run(LoadingStep.Login);
        await NetworkMgr.inst.Login("爱逛街的小满", "secret");
        await services.Run(LoadingStep.GlobalInfo);
        // Only starts this request. Its answer comes later, when the socket is connected.
        NetworkMgr.inst.GetServerOpenTime();
        await services.Run(LoadingStep.UserInfo);
    }

    private void MoveClocks(TimeSpan time)
    {
        Server.Advance(time);
        clock.SetDate(clock.UtcNow + time);
    }
}
