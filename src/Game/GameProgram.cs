using System.Security.Cryptography;
using SkiaSharp;
using Toybox.Client;
using Toybox.Content;
using Toybox.Content.Scenes;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.UiKit;
using Toybox.UiKit.Drawing;

namespace Toybox.Game;

/// <summary>
/// Puts the whole game together: its server, its content, the client, and optionally a window. Without a window it runs on a clock that the
/// caller advances. If a game asks for a restart, a new one replaces it.
/// </summary>
public sealed class GameProgram : IDisposable
{
    /// <summary>The time per frame for building scenes, in a game with a window.</summary>
    public static readonly TimeSpan TimeForScenes = TimeSpan.FromMilliseconds(8);

    private readonly GameOptions options;
    private readonly bool hasWindow;
    private readonly Control control;
    private readonly LogFile log;
    private GameWindow? window;

    /// <summary>An invisible window that takes pictures of a game without one.</summary>
    private GameWindow? camera;

    /// <param name="window">The program disposes it.</param>
    public GameProgram(GameOptions options, GameWindow? window = null) : this(options, hasWindow: window != null)
    {
        this.window = window;
        ShowInWindow();
    }

    private GameProgram(GameOptions options, bool hasWindow)
    {
        (this.options, this.hasWindow) = (options, hasWindow);
        control = new(this) { IsNewPlayer = options.NewPlayer };
        if (options.User is { } user) control.Player = new(user, Password: "", HasStarted: false);
        Directory.CreateDirectory(options.Folder);
        log = new(options.Folder);
        // The server is only started by the game, so there is a host when it reports something.
        if (options.Server == null) Server = new(options, line => Host!.Log.Write(new(LogLevel.Error, line, "server")));
        Host = Begin();
    }

    /// <summary>The running game.</summary>
    public GameHost Host { get; private set; }

    /// <summary>The game's own server, if it has one.</summary>
    public LocalServer? Server { get; }

    /// <summary>The window shows something.</summary>
    public bool IsSeen => window?.FramesShown > 0;

    /// <summary>True after the player has left the game.</summary>
    public bool IsOver { get; private set; }

    /// <summary>Every line of every game's log.</summary>
    public event Action<LogEntry>? Logged;

    /// <summary>Opens the game for a player. Opening the window takes longest, so the game is set up at the same time.</summary>
    /// <exception cref="NoWindowException">There is no display, or its driver can't draw the game.</exception>
    public static GameProgram Open(GameOptions options, string title)
    {
        Task.Run(FindFont);
        var made = Task.Run(() =>
        {
            var program = new GameProgram(options, hasWindow: true);
            // The first frame already builds the first scene.
            program.Host.Frame(seconds: 0);
            return program;
        });
        var window = GameWindow.Open(title);
        var program = made.GetAwaiter().GetResult();
        program.window = window;
        program.ShowInWindow();
        return program;
    }

    /// <summary>Lays out a text without drawing it, so that the font is already loaded when the game needs it.</summary>
    private static void FindFont()
    {
        using var host = new HeadlessHost();
        host.Run(static () => TextBlock.Make("玩", new()));
    }

    /// <summary>Plays until the window is closed.</summary>
    public void Run()
    {
        try
        {
            while (!IsOver)
            {
                window!.Run(Host);
                if (!control.WantsNew) IsOver = true;
                Renew();
            }
        }
        catch (Exception e)
        {
            // Written here, because nothing that would write it runs after a crash.
            log.Write(new(LogLevel.Error, "The game has crashed", Exception: e));
            log.Dispose();
            throw;
        }
    }

    /// <summary>Ends the game after the present frame. May be called from any thread.</summary>
    public void Leave() => control.Quit();

    /// <summary>Lets game time pass; with a window, in real time.</summary>
    public void Pass(double ms)
    {
        Renew();
        if (Host is HeadlessHost headless) headless.Advance(ms);
        else PassInWindow(ms, static () => false);
    }

    /// <summary>Moves the date of the game and of its own server, without playing the time in between.</summary>
    public void MoveClocks(TimeSpan time)
    {
        Server?.Advance(time);
        Host.Clock.SetDate(Host.Clock.UtcNow + time);
    }

    /// <summary>Runs the game until the condition is true, even across a restart.</summary>
    /// <exception cref="TimeoutException">The condition wasn't true in time.</exception>
    public void Until(Func<bool> condition, double limitMs, string what)
    {
        while (true)
        {
            Renew();
            if (Host is HeadlessHost headless) headless.Until(() => control.WantsNew || condition(), limitMs, what);
            else if (!PassInWindow(limitMs, () => control.WantsNew || condition()))
                throw new TimeoutException($"After {limitMs} ms still not: {what}.");
            if (!control.WantsNew) return;
        }
    }

    /// <summary>A picture of what the player currently sees. For a game without a window, an invisible window renders it.</summary>
    public SKBitmap Shot()
    {
        if (window != null) return window.Screenshot();
        camera ??= GameWindow.Offscreen();
        if (camera.Layer == null) ShowIn(camera);
        // The first frame requests photos for the interface, and the second one shows them.
        camera.Frame(Host, seconds: 0);
        camera.RenderAllPhotos(Host);
        camera.Frame(Host, seconds: 0);
        return camera.Screenshot();
    }

    public void Dispose()
    {
        IsOver = true;
        Host.Dispose();
        camera?.Dispose();
        window?.Dispose();
        Server?.Dispose();
        log.Dispose();
    }

    /// <summary>Creates a game and gives it everything that it needs.</summary>
    private GameHost Begin()
    {
        var host = hasWindow ? new GameHost() : new HeadlessHost();
        host.Log.Written += log.Write;
        host.Log.Written += entry => Logged?.Invoke(entry);
        host.Run(AddServices);
        return host;
    }

    private void ShowInWindow()
    {
        if (window == null) return;
        ShowIn(window);
        window.FrameRate = control.FrameRate;
    }

    private void ShowIn(GameWindow shown) => shown.Layer = Host.Run(static () =>
    {
        // The first camera may have woken before it was known what draws its picture.
        Detail.Current.Smooth = GameSettings.Current.antialiasing;
        return new StageLayer();
    });

    private void AddServices()
    {
        var context = GameContext.Current;
        GameClock.Current.SetDate(DateTimeOffset.Now + (Server?.ClockOffset ?? TimeSpan.Zero), TimeZoneInfo.Local);
        if (hasWindow)
        {
            // After a slow frame the game continues slightly late, but never skips a large part.
            GameClock.Current.MaxFrameSeconds = .1;
            SceneWorld.Current.BuildBudget = TimeForScenes;
        }
        context.Set<IPreferenceStore>(new FilePreferences(Path.Combine(options.Folder, "settings.json")));
        context.Set(new Credentials(new FilePreferences(Path.Combine(options.Folder, "session.json"))));
        context.Set(new ComputerKey(options.Folder));
        context.Set(new OldKeyFile(options.Folder));
        context.Set<ProgramControl>(control);
        // FindServer completes this when the game's own server has started.
        context.Set(new NetworkSettings
        {
            Address = options.Server ?? new("http://127.0.0.1"), OwnerSecret = Server?.Secret,
            // The game's own server has the same tables.
            Version = options.Server == null ? "" : GameTables.Version(),
        });
        GameParts.AddToGame();
        context.Set(AccountServiceSettings.From(Environment.GetEnvironmentVariable));
        if (options.ConfigBrowser) TestJson.PlaceAfterLoading().Forget();
        if (options.NoPopUps) Main.HubPopUps.Current.SkipAll();
        if (control.Player is { } player) LoadingManager.inst.player = player;
        if (Server != null)
        {
            StartServices.Current.Add(LoadingStep.Login, "服务器", FindServer);
            StartServer().Forget();
        }
        if (hasWindow) Preload().Forget();
        SceneWorld.Current.Load(options.TestBench ? FirstScene.TestKey : FirstScene.Key, additive: false);
    }

    /// <summary>The server starts after something is visible, but early enough for the login.</summary>
    private async Task StartServer()
    {
        await GameTask.WaitFrames(2);
        // A failure is reported when the player logs in.
        _ = Server!.Start();
    }

    /// <summary>Preloads while the player logs in, so that neither the login nor the first opening of each screen is slow.</summary>
    private async Task Preload()
    {
        await GameTask.WaitUntil(static () => UIMgr.Ins.isOpen<Main.LoginUI>());
        await Task.Run(async () =>
        {
            // Each of these is slow when it is done for the first time.
            RandomNumberGenerator.GetBytes(1);
            Json.Read<Config.HttpRoleInfo>(Json.Write(new { name = "" }));
            UiFactory.PreloadLayouts(typeof(UIMgr).Assembly);
            RedDots.FindRules();
            if (Server != null) await Server.WarmUp();
        });
    }

    /// <summary>Waits until the game's own server has started, and stores its address and its players.</summary>
    private async Task FindServer()
    {
        using var work = ExternalWork.Current.Begin("the start of the server");
        var settings = GameContext.Current.Get<NetworkSettings>();
        settings.Address = await Server!.Find();
        settings.Players = Server.Players;
    }

    /// <summary>Plays in the window until the condition is true or the time is over. Returns whether the condition was true.</summary>
    private bool PassInWindow(double ms, Func<bool> condition)
    {
        // On a machine that draws too slowly the game falls behind real time.
        double end = Host.Clock.UnscaledTime + ms / 1000;
        // The condition is checked after each frame.
        bool isMet = false;
        bool isOpen = window!.Run(Host, () => (isMet = Host.Run(condition)) || Host.Clock.UnscaledTime >= end);
        if (!isOpen && !control.WantsNew) IsOver = true;
        return isMet;
    }

    /// <summary>Starts a new game if the last one has asked for it.</summary>
    private void Renew()
    {
        if (!control.WantsNew) return;
        control.WantsNew = false;
        // The flag was only set to end the last game. The window stays for the new one.
        if (window != null) window.IsClosing = false;
        Host.Dispose();
        Host = Begin();
        ShowInWindow();
    }

    private sealed class Control(GameProgram program) : ProgramControl
    {
        public bool WantsNew { get; set; }

        public override int FrameRate
        {
            get;
            set
            {
                field = value;
                if (program.window != null) program.window.FrameRate = value;
            }
        } = 60;

        public override bool HasCard => (program.window ?? program.camera) is { IsSoftware: false };

        public override void FreeMemory()
        {
            if (program.window != null) ProcessMemory.CollectGarbage();
        }

        public override void FreePictures() => program.window?.FreeUnusedPictures();

        public override void Quit()
        {
            program.IsOver = true;
            Close();
        }

        public override void Restart()
        {
            WantsNew = true;
            Close();
        }

        private void Close()
        {
            if (program.window != null) program.window.IsClosing = true;
        }
    }
}
