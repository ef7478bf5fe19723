using Main;

namespace Toybox.Client;

/// <summary>Changes between the town, the globe and the battlefields.</summary>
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
            // A game without the town's scene still has battles.
            return here.Component.IsGone() ? here.Component = Survivor.Make<StartMgr>() : here.Component;
        }
    }

    /// <summary>Colour of the mist as linear light, where it begins and where it ends.</summary>
    public readonly Dictionary<string, float[]> SceneFog = new()
    {
        ["Menu"] = [.130963f, .130963f, .254717f, 2.9f, 247.3f],
        ["Earth"] = [.2798958f, .1470274f, .5283019f, 5.79f, 10.66f],
        ["Map"] = [0, .253162f, .6981132f, 550, 803],
        ["Ready"] = [0, .253162f, .6981132f, 600, 900],
    };

    public SceneObject? MenuNode, EarthNode;
    public Camera? mainCamera;

    private readonly List<SceneObject> hidden = [];
    private int scene = 1;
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
        GameContext.Current.Get<Instance>().Component = this;
        if (Preferences.GetFloat(BattleControl.SpeedKey) == 0) Preferences.SetFloat(BattleControl.SpeedKey, 1);
    }

    public void TurnToMenu()
    {
        Show(EarthNode, false);
        ShowTown(true);
        curSceneID = 1;
        SetFogValue(SceneFog["Menu"]);
    }

    public void TurnToEarth()
    {
        ShowTown(false);
        Show(EarthNode, true);
        curSceneID = 2;
        SetFogValue(SceneFog["Earth"]);
    }

    public void CloseBase()
    {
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

    /// <summary>The colour changes at once, the distances in half a second.</summary>
    public void SetFogValue(float[] preset)
    {
        var mist = Fog.Current;
        mist.Color = new(preset[0], preset[1], preset[2]);
        fog?.Kill();
        float start = mist.Start, end = mist.End;
        fog = Tween.Run(0, 1, .5, k => (mist.Start, mist.End) = (start + (preset[3] - start) * k, end + (preset[4] - end) * k));
    }

    private void ShowTown(bool shown)
    {
        if (MenuNode != null)
        {
            Show(MenuNode, shown);
            Show(mainCamera?.Object, shown);
            return;
        }
        // A base scene that says nothing of its parts goes and comes as a whole.
        if (!shown)
            foreach (var root in SceneWorld.Current.ActiveScene.Roots.Where(static root => root.Active).ToArray())
            {
                hidden.Add(root);
                root.Active = false;
            }
        else
        {
            foreach (var root in hidden) Show(root, true);
            hidden.Clear();
        }
    }

    private static void Show(SceneObject? o, bool shown)
    {
        if (!o.IsGone()) o.Active = shown;
    }
}
