namespace Toybox.Client;

/// <summary>The first object of the first scene: prepares what the whole game stands on, and begins to load.</summary>
public sealed class LoadingStart : SceneComponent
{
    private const string FirstStart = "isClientNewbee";

    private sealed class Shared
    {
        public bool BulletDestroy = true;
    }

    /// <summary>Loads the test bench for battles in place of the hub.</summary>
    public bool isTest;

    /// <summary>A camera of the first scene that stays.</summary>
    public SceneObject? stageCamera;

    public bool _isBulletDestroy = true;

    /// <summary>Projectiles that have hit are hidden and go back to where they came from.</summary>
    public static bool isBulletDestroy
    {
        get => GameContext.Current.Get<Shared>().BulletDestroy;
        set => GameContext.Current.Get<Shared>().BulletDestroy = value;
    }

    /// <summary>The program says who plays. Nothing of it is logged, and during a login or after one it changes nothing.</summary>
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

/// <summary>Who plays, when the program knows it before the login screen does.</summary>
/// <param name="Password">Empty for an account of this computer.</param>
/// <param name="HasStarted">The player has been in the game already, and wants to go on without another tap.</param>
public sealed record PlayerLogin(string Name, string Password, bool HasStarted);

/// <summary>Counts the first frames of its object, then leaves it.</summary>
public sealed class CheckFrame : SceneComponent
{
    public int frameCnt;

    protected override void OnFrame()
    {
        if (++frameCnt == 2) Remove();
    }
}
