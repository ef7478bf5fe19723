using Main;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The equivalent of <see cref="PlayerScene"/> for tests. A test runs inside the game, and fails on any logged error.</summary>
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

    /// <summary>Taps, and lets dialogs open and answers come.</summary>
    protected void Tap(UiObject target, double thenMs = 600)
    {
        Finger.Tap(target);
        Wait(thenMs);
    }

    protected void Tap(string path, double thenMs = 600) => Tap(UiPath.Find(path), thenMs);

    /// <summary>This can be read somewhere on the screen.</summary>
    protected static void ExpectText(string text) => Assert.Contains(UiReader.Texts(), seen => seen.Contains(text, StringComparison.Ordinal));

    /// <summary>
    /// The test runner sets its own synchronisation context between the constructor and the test. Under that context, awaits in the game
    /// would continue on another thread, or make the runner wait forever.
    /// </summary>
    private T OnMainThread<T>(T tool)
    {
        SynchronizationContext.SetSynchronizationContext(mainThread);
        return tool;
    }

    public void Dispose()
    {
        var errors = Host.Log.Errors.ToList();
        entered.Dispose();
        Host.Dispose();
        Assert.Empty(errors);
    }
}
