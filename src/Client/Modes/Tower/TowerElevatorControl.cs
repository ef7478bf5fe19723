namespace Toybox.Client;

/// <summary>A cabin of the tower's lift, and the pool of unused cabins.</summary>
public sealed class TowerElevatorControl : SceneComponent
{
    private sealed class Cabins
    {
        public readonly Dictionary<bool, Queue<TowerElevatorControl>> Idle = new() { [false] = [], [true] = [] };
        public readonly List<Material> Lights = [];
    }

    public MeshRenderer? effectMeshRender;

    /// <summary>The places for the player's hero and for the floor's guard.</summary>
    public SceneObject? climberPlace, guardPlace;

    private readonly List<SceneObject> cargo = [];
    private bool isElite;

    /// <summary>The lamps of all cabins, which change their colour together.</summary>
    public static List<Material> elevatorEffect => All.Lights;

    private static Cabins All => GameContext.Current.Get<Cabins>();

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
        foreach (var thing in cargo) thing.Destroy();
        cargo.Clear();
        climberPlace!.Active = guardPlace!.Active = Object.Active = false;
        Object.SetParent(null, keepLocalPose: true);
        All.Idle[isElite].Enqueue(this);
    }

    public void ShowNumber(int lv)
    {
        string digits = $"{lv:000}";
        for (int i = 0; i < TowerPlan.Digits; i++) Carry(TowerPlan.Digit(digits[i] - '0'), Object.Find(TowerPlan.DigitAnchor(i))!);
    }

    /// <summary>Places a figure in the cabin, and returns its animator.</summary>
    public Animator Board(RoleProperties figure, SceneObject place)
    {
        place.Active = true;
        return Carry(figure.mod, place).Get<Animator>()!;
    }

    protected override void OnWake() => elevatorEffect.Add(effectMeshRender!.Material);

    protected override void OnDestroyed() => elevatorEffect.Remove(effectMeshRender!.Material);

    private SceneObject Carry(string template, SceneObject place)
    {
        var thing = AssetCatalog.Current.Make(template, place);
        cargo.Add(thing);
        return thing;
    }
}
