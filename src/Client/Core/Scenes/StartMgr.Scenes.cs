using Main;

namespace Toybox.Client;

/// <summary>Switches between the town, the globe and the battlefields. It is created with the scene "Menu" and survives scene changes.</summary>
public sealed partial class StartMgr
{
    private sealed class Instance
    {
        public StartMgr? Component;
    }

    public static StartMgr inst
    {
        get
        {
            var here = GameContext.Current.Get<Instance>();
            // A game without the town, like the test bench, still has battles.
            return here.Component.IsNullOrDestroyed() ? here.Component = PersistentObject.Make<StartMgr>() : here.Component;
        }
    }

    /// <summary>The fog's colour in linear light, and the distances at which it begins and ends.</summary>
    public readonly Dictionary<string, float[]> SceneFog = new()
    {
        ["Menu"] = [.130963f, .130963f, .254717f, 2.9f, 247.3f],
        ["Earth"] = [.2798958f, .1470274f, .5283019f, 5.79f, 10.66f],
        ["Map"] = [0, .253162f, .6981132f, 550, 803],
        ["Ready"] = [0, .253162f, .6981132f, 600, 900],
    };

    // Set by the scene "Menu".
    public SceneObject? MenuNode;
    public Animator? cameraAni;
    public Camera? mainCamera;

    /// <summary>Houses that can be locked.</summary>
    public SceneObject? WorkShop, Shop, JJC, Tower, Ballon, Sync;

    /// <summary>The objects above which the houses' labels are shown.</summary>
    public SceneObject? zhBtn, sdBtn, yxczBtn, sqgfBtn, bgmBtn, jjcBtn, wjjqBtn, mxtzBtn, wgBtn;

    /// <summary>The places of the heroes in front of the resonance hall.</summary>
    public SceneObject? syncTop1, syncTop2, syncTop3, syncTop4, syncTop5, syncTopMax;

    /// <summary>Effects of a summon: the portal charges, and a card is about to open. They play when they are activated.</summary>
    public SceneObject? summonProVfx, summonBurstVfx;

    // Set by the scene "Earth".
    public SceneObject? EarthNode;
    public EarthControl? earthControl;
    public Camera? earthCamera;
    public SceneLoad? op;

    private int scene = 1;
    private bool isEarthWanted;
    private Tween? fog;

    public int lastSceneID { get; private set; } = 1;

    /// <summary>1 town, 2 globe, 3 battle.</summary>
    public int curSceneID
    {
        get => scene;
        set => (lastSceneID, scene) = (scene, value);
    }

    protected override void OnWake()
    {
        var here = GameContext.Current.Get<Instance>();
        // Another login loads the town again, with a new instance.
        if (here.Component != this && !here.Component.IsNullOrDestroyed()) here.Component.Object.Destroy();
        here.Component = this;
        if (Preferences.GetFloat(BattleControl.SpeedKey) == 0) Preferences.SetFloat(BattleControl.SpeedKey, 1);
        MenuNode?.Add(new TownSounds(this));
    }

    protected override void OnStart()
    {
        Object.KeepAcrossScenes();
        ShowOpenHouses();
    }

    protected override void OnDestroyed()
    {
        fog?.Kill();
        if (earthControl.IsNullOrDestroyed()) return;
        SceneWorld.Current.Unload(earthControl.Object.Scene);
    }

    /// <summary>Houses that the player hasn't unlocked are hidden; presents stand in their place.</summary>
    public void ShowOpenHouses()
    {
        foreach (var (house, feature) in ((SceneObject?, E_SYSTEM_TYPE)[])
            [(WorkShop, E_SYSTEM_TYPE.Beast), (Shop, E_SYSTEM_TYPE.Shop), (JJC, E_SYSTEM_TYPE.JJC), (Ballon, E_SYSTEM_TYPE.Adventure),
                (Tower, E_SYSTEM_TYPE.Tower), (Sync, E_SYSTEM_TYPE.Sync)])
            if (!house.IsNullOrDestroyed()) house.Active = UsefulStuff.checkOpen((int)feature);
    }

    public void TurnToMenu()
    {
        isEarthWanted = false;
        Show(EarthNode, false);
        ShowTown(true);
        curSceneID = 1;
        SetFogValue(SceneFog["Menu"]);
    }

    /// <summary>The town stays visible until the globe is loaded.</summary>
    public void TurnToEarth()
    {
        curSceneID = 2;
        isEarthWanted = EarthNode.IsNullOrDestroyed();
        if (isEarthWanted)
        {
            loadMapScene();
            return;
        }
        ShowTown(false);
        Show(EarthNode, true);
        SetFogValue(SceneFog["Earth"]);
    }

    public void CloseBase()
    {
        isEarthWanted = false;
        ShowTown(false);
        Show(EarthNode, false);
    }

    public void TurnToBattle()
    {
        curSceneID = 3;
        SetFogValue(SceneFog["Ready"]);
        CloseBase();
    }

    public void TurnToHero() => SetFogValue(SceneFog["Map"]);

    /// <summary>Loads the globe once, and keeps it hidden.</summary>
    public void loadMapScene()
    {
        if (!earthCamera.IsNullOrDestroyed() || op != null) return;
        op = SceneWorld.Current.Load("Earth");
        WaitForEarth(op).Forget("the globe");
    }

    /// <summary>The name of the scene object under the pointer.</summary>
    public string? shotClickRaycast() =>
        Camera.Main is { } eye && Colliders.Current.FindHit(eye.ScreenRay(Pointer)) is { } hit ? hit.Object.Name : null;

    /// <summary>The colour changes at once, the distances in half a second.</summary>
    public void SetFogValue(float[] preset)
    {
        var mist = Fog.Current;
        mist.Color = new(preset[0], preset[1], preset[2]);
        fog?.Kill();
        float start = mist.Start, end = mist.End;
        fog = Tween.Run(0, 1, .5, k => (mist.Start, mist.End) = (start + (preset[3] - start) * k, end + (preset[4] - end) * k));
    }

    // In pixels from the lower left corner, as the camera's rays need it.
    private static Vector2 Pointer => new(UiStage.Current.LastTouchPosition.X, GameScreen.Current.Height - UiStage.Current.LastTouchPosition.Y);

    private async Task WaitForEarth(SceneLoad loading)
    {
        try
        {
            loadSceneComplete(await loading.Task);
        }
        finally
        {
            // After a failure the next visit tries again.
            op = null;
        }
    }

    private void loadSceneComplete(Scene loaded)
    {
        if (IsReleased)
        {
            SceneWorld.Current.Unload(loaded);
            return;
        }
        if (loaded.FindRoot("EarthNode") is { } node)
        {
            (EarthNode, earthControl) = (node, node.Get<EarthControl>());
            earthCamera = earthControl?.earthCamera;
        }
        Show(EarthNode, false);
        if (isEarthWanted) TurnToEarth();
    }

    private void ShowTown(bool shown)
    {
        Show(MenuNode, shown);
        Show(mainCamera?.Object, shown);
    }

    private static void Show(SceneObject? o, bool shown)
    {
        if (!o.IsNullOrDestroyed()) o.Active = shown;
    }

    /// <summary>Animates the music stand, as long as the town is visible.</summary>
    private sealed class TownSounds(StartMgr owner) : SceneComponent
    {
        protected override void OnFrame() => owner.StepMusic();
    }
}
