using Main;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// The base of tests with a real server and a logged-in player, as <see cref="PlayerScene"/> is for scenes. A test runs inside the game, and
/// fails on any logged error.
/// </summary>
public abstract class PlayerTest : IDisposable
{
    private readonly GameContext.Scope entered;
    private readonly GameWithServer game;
    private readonly SynchronizationContext? mainThread;

    /// <param name="proxy">Returns the address where the game connects to its server.</param>
    protected PlayerTest(Func<Uri, Uri>? proxy = null)
    {
        entered = Host.Enter();
        mainThread = SynchronizationContext.Current;
        game = new(Wait, proxy: proxy);
    }

    protected HeadlessHost Host { get; } = new();
    protected PlayerSetup Player => OnMainThread(game.Player);
    protected ServerFixture Server => game.Server;
    protected TouchSimulator Finger => OnMainThread(new TouchSimulator(Wait));

    protected StartUI OpenHub() => OnMainThread(game).OpenHub();

    protected void Wait(double ms) => OnMainThread(Host).Advance(ms);

    /// <summary>Taps, and then waits, so that dialogs can open and the server's replies can arrive.</summary>
    protected void Tap(UiObject target, double thenMs = 600)
    {
        Finger.Tap(target);
        Wait(thenMs);
    }

    protected void Tap(string path, double thenMs = 600) => Tap(UiPath.Find(path), thenMs);

    /// <summary>Fails if this text can't be read anywhere on the screen.</summary>
    protected static void ExpectText(string text) => Assert.Contains(UiReader.Texts(), seen => seen.Contains(text, StringComparison.Ordinal));

    /// <summary>
    /// The test runner sets its own synchronisation context between the constructor and the test. Under that context, awaits in the game
    /// would continue on another thread, or make the runner wait forever. So everything that a test uses of the game goes through here and sets
    /// the game's context again.
    /// </summary>
    private T OnMainThread<T>(T part)
    {
        SynchronizationContext.SetSynchronizationContext(mainThread);
        return part;
    }

    public void Dispose()
    {
        var errors = Host.Log.Errors.ToList();
        entered.Dispose();
        Host.Dispose();
        Assert.Empty(errors);
    }
}
