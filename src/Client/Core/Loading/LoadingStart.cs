namespace Toybox.Client;

/// <summary>The entry point, in the first scene: prepares the basics of the whole game and starts loading.</summary>
public sealed class LoadingStart : SceneComponent
{
    private const string FirstStart = "isClientNewbee";

    private sealed class Shared
    {
        public bool BulletDestroy = true;
    }

    /// <summary>Loads the test bench for battles in place of the hub.</summary>
    public bool isTest;

    /// <summary>A camera of the first scene that survives scene changes.</summary>
    public SceneObject? stageCamera;

    public bool _isBulletDestroy = true;

    /// <summary>Set by the first scene. Nothing reads it: projectiles are always destroyed, except in the test bench.</summary>
    public static bool isBulletDestroy
    {
        get => GameContext.Current.Get<Shared>().BulletDestroy;
        set => GameContext.Current.Get<Shared>().BulletDestroy = value;
    }

    /// <summary>Called by the program to pass in the player's login. It is never logged, and ignored during or after a login.</summary>
    public void login(string userName) => login(new PlayerLogin(userName, "", false));

    public void login(PlayerLogin player)
    {
        Log.Info("host_Login");
        if (!LoadingManager.inst.isLoginin) LoadingManager.inst.player ??= player;
    }

    protected override void OnStart()
    {
        isBulletDestroy = _isBulletDestroy;
        var tracks = TrakMgr.inst;
        tracks.Init();
        tracks.isNewbee = Preferences.GetString(FirstStart).Length == 0;
        string today = GameClock.Current.LocalNow.ToString("yyyy年MM月dd日", System.Globalization.CultureInfo.InvariantCulture);
        Preferences.SetString(FirstStart, today);
        Object.KeepAcrossScenes();
        tracks.traceEvent("loading_start", today);
        LoadingManager.inst.loadStart(isTest);
        stageCamera?.KeepAcrossScenes();
        UiRoot.Ins.TouchEnded.Add(stageOnClick);
    }

    protected override void OnQuit() => NetworkMgr.inst.Logout();

    private void stageOnClick()
    {
        const string Effect = "Eff_UIclick";
        var at = UiStage.Current.LastTouchPosition;
        if (AssetCatalog.Current.HasTemplate(Effect))
            UIMgr.Ins.CreateVFX(Effect, new Vector2(at.X, GameScreen.Current.Height - at.Y), Vector3.One, 600, 0).Forget();
    }
}

/// <summary>The login of a player, when the program knows it before the login screen opens.</summary>
/// <param name="Password">Empty for an account that is tied to this computer.</param>
/// <param name="HasStarted">The player has been in the game already, and wants to go on without another tap.</param>
public sealed record PlayerLogin(string Name, string Password, bool HasStarted);

/// <summary>Counts the first two frames of its object, then removes itself.</summary>
public sealed class CheckFrame : SceneComponent
{
    public int frameCnt;

    protected override void OnFrame()
    {
        if (++frameCnt == 2) Remove();
    }
}
