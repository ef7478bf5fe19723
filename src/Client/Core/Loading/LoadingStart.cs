namespace Toybox.Client;

/// <summary>The entry point, in the first scene: prepares the basics of the whole game and starts loading.</summary>
public sealed class LoadingStart : SceneComponent
{
    /// <summary>The key in the preferences under which the date of the latest start is stored. It is missing at the first start.</summary>
    private const string LatestStartKey = "isClientNewbee";

    /// <summary>
    /// Holds <see cref="isBulletDestroy"/>. It is stored in the <see cref="GameContext"/> and not in a static field, because tests run several
    /// games at once.
    /// </summary>
    private sealed class Shared
    {
        public bool BulletDestroy = true;
    }

    /// <summary>Loads the test bench for battles in place of the hub.</summary>
    public bool isTest;

    /// <summary>A camera of the first scene that survives scene changes.</summary>
    public SceneObject? stageCamera;

    /// <summary>The start value of <see cref="isBulletDestroy"/>.</summary>
    public bool _isBulletDestroy = true;

    /// <summary>Nothing reads it: projectiles are always destroyed, except in the test bench.</summary>
    public static bool isBulletDestroy
    {
        get => GameContext.Current.Get<Shared>().BulletDestroy;
        set => GameContext.Current.Get<Shared>().BulletDestroy = value;
    }

    /// <summary>
    /// Nothing calls it: the program sets <see cref="LoadingManager.player"/> itself. Sets the player who will log in. Only the first call
    /// counts, and none after a login.
    /// </summary>
    public void login(string userName)
    {
        // Without the name, which must not be in the log.
        Log.Info("host_Login");
        if (!LoadingManager.inst.isLoginin) LoadingManager.inst.player ??= new(userName, Password: "", HasStarted: false);
    }

    protected override void OnStart()
    {
        isBulletDestroy = _isBulletDestroy;
        // Events go to the log file.
        var events = TrakMgr.inst;
        events.Init();
        events.isNewbee = Preferences.GetString(LatestStartKey).Length == 0;
        string today = GameClock.Current.LocalNow.ToString("yyyy年MM月dd日", System.Globalization.CultureInfo.InvariantCulture);
        Preferences.SetString(LatestStartKey, today);
        Object.KeepAcrossScenes();
        events.traceEvent("loading_start", today);
        LoadingManager.inst.loadStart(isTest);
        stageCamera?.KeepAcrossScenes();
        UiRoot.Ins.TouchEnded.Add(stageOnClick);
    }

    protected override void OnQuit() => NetworkMgr.inst.Logout();

    /// <summary>Shows a small effect wherever the player taps.</summary>
    private void stageOnClick()
    {
        const string Effect = "Eff_UIclick";
        const int EffectMs = 600;
        // The first taps may come before the effects are loaded.
        if (!AssetCatalog.Current.HasTemplate(Effect)) return;
        // Effects are placed by their distance from the lower edge.
        var tap = UiStage.Current.LastTouchPosition;
        var position = new Vector2(tap.X, GameScreen.Current.Height - tap.Y);
        UIMgr.Ins.CreateVFX(Effect, position, Vector3.One, EffectMs, zOrder: 0).Forget();
    }
}

/// <summary>The login of a player, when the program knows it before the login screen opens.</summary>
/// <param name="Password">Empty for an account that is tied to this computer.</param>
/// <param name="HasStarted">Whether the player was in the game before it restarted, so that it continues without a tap on start.</param>
public sealed record PlayerLogin(string Name, string Password, bool HasStarted);

/// <summary>Nothing uses it. Counts the first two frames of its object, then removes itself.</summary>
public sealed class CheckFrame : SceneComponent
{
    public int frameCnt;

    protected override void OnFrame()
    {
        if (++frameCnt == 2) Remove();
    }
}
