namespace Toybox.Client;

/// <summary>A cabin of the tower's lift, and the pool of unused cabins.</summary>
public sealed class TowerElevatorControl : SceneComponent
{
    private sealed class Cabins
    {
        /// <summary>The unused cabins: those of elite floors under true, the others under false.</summary>
        public readonly Dictionary<bool, Queue<TowerElevatorControl>> Idle = new() { [false] = [], [true] = [] };
        public readonly List<Material> Lights = [];
    }

    /// <summary>The mesh of the lamps. The cabin's model sets this and the two places by their names.</summary>
    public MeshRenderer? effectMeshRender;

    /// <summary>The places for the player's hero and for the floor's guard.</summary>
    public SceneObject? climberPlace, guardPlace;

    /// <summary>The figures in the cabin, and the digits of its floor number.</summary>
    private readonly List<SceneObject> contents = [];
    private bool isElite;

    /// <summary>The lamps of all cabins, which change their colour together.</summary>
    public static List<Material> elevatorEffect => All.Lights;

    private static Cabins All => GameContext.Current.Get<Cabins>();

    /// <summary>Takes a cabin from the pool, or makes one if the pool is empty.</summary>
    public static TowerElevatorControl GetElevator(bool isElite, SceneObject parent)
    {
        if (!All.Idle[isElite].TryDequeue(out var cabin))
            cabin = AssetCatalog.Current.Make(isElite ? TowerPlan.EliteCabin : TowerPlan.NormalCabin, parent).Get<TowerElevatorControl>()!;
        cabin.isElite = isElite;
        cabin.Object.SetParent(parent, keepLocalPose: true);
        cabin.Object.Active = true;
        return cabin;
    }

    public static void ClearPool()
    {
        foreach (var idle in All.Idle.Values)
            while (idle.TryDequeue(out var cabin)) cabin.Object.Destroy();
    }

    /// <summary>Clears the cabin and returns it to the pool.</summary>
    public void Recover()
    {
        foreach (var thing in contents) thing.Destroy();
        contents.Clear();
        climberPlace!.Active = guardPlace!.Active = Object.Active = false;
        Object.SetParent(parent: null, keepLocalPose: true);
        All.Idle[isElite].Enqueue(this);
    }

    public void ShowNumber(int lv)
    {
        // As many digits as TowerPlan.Digits says.
        string digits = $"{lv:000}";
        for (int i = 0; i < TowerPlan.Digits; i++)
        {
            int digit = digits[i] - '0';
            AddModel(TowerPlan.Digit(digit), Object.Find(TowerPlan.DigitAnchor(i))!);
        }
    }

    /// <summary>Places a figure in the cabin, and returns its animator.</summary>
    public Animator PlaceFigure(RoleProperties figure, SceneObject place)
    {
        place.Active = true;
        return AddModel(figure.mod, place).Get<Animator>()!;
    }

    protected override void OnWake() => elevatorEffect.Add(effectMeshRender!.Material);

    protected override void OnDestroyed() => elevatorEffect.Remove(effectMeshRender!.Material);

    private SceneObject AddModel(string assetKey, SceneObject place)
    {
        var model = AssetCatalog.Current.Make(assetKey, place);
        contents.Add(model);
        return model;
    }
}
