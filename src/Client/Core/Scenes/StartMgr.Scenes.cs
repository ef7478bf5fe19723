using Main;

namespace Toybox.Client;

/// <summary>Switches between the town, the globe and the battlefields. It is created with the scene "Menu" and survives scene changes.</summary>
public sealed partial class StartMgr
{
    /// <summary>Holds the game's current instance. Each login brings a new one.</summary>
    private sealed class Instance
    {
        public StartMgr? Component;
    }

    public static StartMgr inst
    {
        get
        {
            var instance = GameContext.Current.Get<Instance>();
            // A game without the town, like the test bench, still has battles.
            if (instance.Component.IsNullOrDestroyed()) instance.Component = PersistentObject.Make<StartMgr>();
            return instance.Component;
        }
    }

    // The values of curSceneID.
    private const int TownScene = 1, GlobeScene = 2, BattleScene = 3;

    /// <summary>
    /// The fog of each scene, as five numbers: red, green and blue in linear light, and the distances at which the fog begins and ends.
    /// "Menu" is the town, "Earth" the globe, "Map" the background of the hero screens, and "Ready" a battlefield.
    /// </summary>
    public readonly Dictionary<string, float[]> SceneFog = new()
    {
        ["Menu"] = [.130963f, .130963f, .254717f, 2.9f, 247.3f],
        ["Earth"] = [.2798958f, .1470274f, .5283019f, 5.79f, 10.66f],
        ["Map"] = [0, .253162f, .6981132f, 550, 803],
        ["Ready"] = [0, .253162f, .6981132f, 600, 900],
    };

    // Set by the scene "Menu", which is the town.
    public SceneObject? MenuNode;
    public Animator? cameraAni;
    public Camera? mainCamera;

    /// <summary>Houses that can be locked: beasts, shop, arena (竞技场), tower, adventures and resonance.</summary>
    public SceneObject? WorkShop, Shop, JJC, Tower, Ballon, Sync;

    /// <summary>
    /// The objects above which the labels are shown, by the first letters of their Chinese names: summons, shop,
    /// hero hall, beasts, music stand, arena, tower, adventures and resonance.
    /// </summary>
    public SceneObject? zhBtn, sdBtn, yxczBtn, sqgfBtn, bgmBtn, jjcBtn, wjjqBtn, mxtzBtn, wgBtn;

    /// <summary>The places of the heroes in front of the resonance hall.</summary>
    public SceneObject? syncTop1, syncTop2, syncTop3, syncTop4, syncTop5, syncTopMax;

    /// <summary>Effects of a summon: the portal charges, and a card is about to open. They play when they are activated.</summary>
    public SceneObject? summonProVfx, summonBurstVfx;

    // Set by the scene "Earth".
    public SceneObject? EarthNode;
    public EarthControl? earthControl;
    public Camera? earthCamera;

    /// <summary>The loading of the scene "Earth", while it runs.</summary>
    public SceneLoad? op;

    private int scene = TownScene;

    /// <summary>Whether the globe must be shown as soon as it is loaded.</summary>
    private bool isEarthWanted;

    private Tween? fogChange;

    public int lastSceneID { get; private set; } = TownScene;

    /// <summary>What the player sees: 1 for the town, 2 for the globe, 3 for a battle. <see cref="StartUI.curSceneID"/> has other numbers.</summary>
    public int curSceneID
    {
        get => scene;
        set => (lastSceneID, scene) = (scene, value);
    }

    protected override void OnWake()
    {
        var instance = GameContext.Current.Get<Instance>();
        // Another login has loaded the town again, with this new instance in it.
        if (instance.Component != this && !instance.Component.IsNullOrDestroyed()) instance.Component.Object.Destroy();
        instance.Component = this;
        // The speed of fights is 0 until it is stored for the first time.
        if (Preferences.GetFloat(BattleControl.SpeedKey) == 0) Preferences.SetFloat(BattleControl.SpeedKey, 1);
        MenuNode?.Add(new MusicStandMotion(this));
    }

    protected override void OnStart()
    {
        Object.KeepAcrossScenes();
        ShowOpenHouses();
    }

    protected override void OnDestroyed()
    {
        fogChange?.Kill();
        if (earthControl.IsNullOrDestroyed()) return;
        SceneWorld.Current.Unload(earthControl.Object.Scene);
    }

    /// <summary>Houses that the player hasn't unlocked are hidden; presents stand in their place.</summary>
    public void ShowOpenHouses()
    {
        (SceneObject? House, E_SYSTEM_TYPE Feature)[] houses =
        [
            (WorkShop, E_SYSTEM_TYPE.Beast), (Shop, E_SYSTEM_TYPE.Shop), (JJC, E_SYSTEM_TYPE.JJC),
            (Ballon, E_SYSTEM_TYPE.Adventure), (Tower, E_SYSTEM_TYPE.Tower), (Sync, E_SYSTEM_TYPE.Sync),
        ];
        foreach (var (house, feature) in houses)
            if (!house.IsNullOrDestroyed()) house.Active = UsefulStuff.checkOpen((int)feature);
    }

    /// <summary>Shows the town.</summary>
    public void TurnToMenu()
    {
        isEarthWanted = false;
        SetActive(EarthNode, false);
        ShowTown(true);
        curSceneID = TownScene;
        SetFogValue(SceneFog["Menu"]);
    }

    /// <summary>Shows the globe. The town stays visible until the globe is loaded.</summary>
    public void TurnToEarth()
    {
        curSceneID = GlobeScene;
        isEarthWanted = EarthNode.IsNullOrDestroyed();
        if (isEarthWanted)
        {
            loadMapScene();
            return;
        }
        ShowTown(false);
        SetActive(EarthNode, true);
        SetFogValue(SceneFog["Earth"]);
    }

    /// <summary>Hides the town and the globe.</summary>
    public void CloseBase()
    {
        isEarthWanted = false;
        ShowTown(false);
        SetActive(EarthNode, false);
    }

    public void TurnToBattle()
    {
        curSceneID = BattleScene;
        SetFogValue(SceneFog["Ready"]);
        CloseBase();
    }

    /// <summary>Changes only the fog. The hero screens cover the town.</summary>
    public void TurnToHero() => SetFogValue(SceneFog["Map"]);

    /// <summary>Loads the globe once, and keeps it hidden.</summary>
    public void loadMapScene()
    {
        if (!earthCamera.IsNullOrDestroyed() || op != null) return;
        op = SceneWorld.Current.Load("Earth");
        WaitForEarth(op).Forget("the globe");
    }

    /// <summary>The name of the scene object under the pointer.</summary>
    public string? shotClickRaycast()
    {
        if (Camera.Main is not { } camera) return null;
        return Colliders.Current.FindHit(camera.ScreenRay(Pointer))?.Object.Name;
    }

    /// <summary>Changes the fog to a row of <see cref="SceneFog"/>: the colour at once, the distances in half a second.</summary>
    public void SetFogValue(float[] preset)
    {
        const double ChangeSeconds = .5;
        var fog = Fog.Current;
        fog.Color = new(preset[0], preset[1], preset[2]);
        fogChange?.Kill();
        float oldStart = fog.Start, newStart = preset[3], oldEnd = fog.End, newEnd = preset[4];
        fogChange = Tween.Run(0, 1, ChangeSeconds, progress =>
        {
            fog.Start = oldStart + (newStart - oldStart) * progress;
            fog.End = oldEnd + (newEnd - oldEnd) * progress;
        });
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
        // The town was closed while the globe was loading.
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
        SetActive(EarthNode, false);
        if (isEarthWanted) TurnToEarth();
    }

    private void ShowTown(bool shown)
    {
        SetActive(MenuNode, shown);
        SetActive(mainCamera?.Object, shown);
    }

    private static void SetActive(SceneObject? o, bool isActive)
    {
        if (!o.IsNullOrDestroyed()) o.Active = isActive;
    }

    /// <summary>Animates the music stand, as long as the town is visible.</summary>
    private sealed class MusicStandMotion(StartMgr owner) : SceneComponent
    {
        protected override void OnFrame() => owner.StepMusic();
    }
}
