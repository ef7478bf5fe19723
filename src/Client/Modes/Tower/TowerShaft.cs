namespace Toybox.Client;

/// <summary>The cabins around the player's floor, their lamps, and the ride to the next one.</summary>
public sealed class TowerShaft : IDisposable
{
    /// <summary>Seconds: from the opening of the screen to the ride; then, on arrival, until the lamps flare up, stay bright, and settle.</summary>
    private const double RideDelay = .5, FlareSeconds = .0333, FlareHoldSeconds = .125, SettleSeconds = .5;

    /// <summary>How many cabins are built below and above the player's floor.</summary>
    private const int CabinsBelow = 3, CabinsAbove = 2;

    // Values above 1 make a lamp glow. Red lamps are still blue during the ride, and turn red on arrival.
    private static readonly LampColors GrayLamps = new(Riding: new(.3333f, .3605f, .37647f, 1), Arrival: new(.37647f, .33826f, .3333f, 1),
        Resting: new(.37647f, .33826f, .3333f, 1));
    private static readonly LampColors BlueLamps = new(Riding: new(0, 4.905266f, 7.377211f, 1), Arrival: new(0, 15.93725f, 23.96863f, 1),
        Resting: new(0, 4.905266f, 7.377211f, 1));
    private static readonly LampColors RedLamps = new(Riding: new(0, 4.905266f, 7.377211f, 1), Arrival: new(33.89676f, 7.098798f, 4.436749f, 1),
        Resting: new(5.39714f, .9985897f, .5943986f, 1));

    private readonly Animator animator, cameraAnimator;
    private readonly SceneObject floorBox;

    /// <summary>By the distance from the player's floor: 0 is that floor, -1 the one below.</summary>
    private readonly Dictionary<int, TowerElevatorControl> cabins = [];

    /// <summary>Whether the player's floor is an elite floor.</summary>
    private bool isCurBoss;

    public TowerShaft()
    {
        var terrain = StartMgr.inst.FindBattleNode(TowerPlan.Terrain)!;
        animator = terrain.Get<Animator>()!;
        floorBox = terrain.Find(TowerPlan.FloorBox)!;
        cameraAnimator = StartMgr.inst.FindBattleNode(TowerPlan.CameraRig)!.Get<Animator>()!;
    }

    private LampColors FloorLamps => isCurBoss ? RedLamps : BlueLamps;

    /// <summary>The hero who stands in the lift: the strongest of the tower's line-up, or of the story's if the tower has none.</summary>
    private static RoleProperties? Climber
    {
        get
        {
            var player = NetworkMgr.inst;
            var lineUp = player.m_HttpFormationData?.GetValueOrDefault(E_BATTLE_STAGE.Tower)
                ?? player.m_HttpFormationData?.GetValueOrDefault(E_BATTLE_STAGE.Story);
            var heroes = player.m_httpRoleInfo ?? [];
            var heroesInLineUp = heroes.Where(hero => lineUp?.heros.Contains(hero.id) == true);
            var strongest = heroesInLineUp.MaxBy(static hero => hero.CE) ?? heroes.FirstOrDefault();
            return strongest == null ? null : CfgMgr.inst.roleCfg[strongest.heroId];
        }
    }

    /// <summary>Builds the cabins around the player's floor.</summary>
    /// <param name="lv">The number of that floor. After the last floor is won, it is one higher than the last.</param>
    /// <param name="isRiding">Whether the player has just won the floor below. The lift then starts there, and rides up.</param>
    public void InitSceneFloor(int lv, bool isRiding)
    {
        // Stops a ride that hasn't ended yet.
        Tween.KillAll(this);
        // After a ride, the animator would keep the cabins where the ride has ended.
        animator.Enabled = false;
        foreach (var old in floorBox.Children.ToArray()) old.Get<TowerElevatorControl>()!.Recover();
        for (int distance = -CabinsBelow; distance <= CabinsAbove; distance++)
            cabins[distance] = CreateElevator(lv + distance, distance);
        isCurBoss = TowerPlan.IsElite(lv);
        // At height 0, the camera shows the floor below the player's. The ride sinks the shaft by one floor.
        floorBox.Position = new(0, isRiding ? 0 : -TowerPlan.FloorHeight, 0);
        // A ride begins with the lamps of a normal floor, and ends with those of the player's floor.
        SetLight(Material.Light2, isRiding ? BlueLamps.Resting : FloorLamps.Resting);
        if (isRiding)
        {
            PlaceClimber(distance: -1, "Victory");
            Tween.Wait(RideDelay, PlayElevatorUp).On(this);
        }
        else PlaceClimber(distance: 0, ClipTimes.Wait);
    }

    public void PlayCamera(string clip) => cameraAnimator.PlayFrom(clip, 0);

    public void Dispose() => Tween.KillAll(this);

    /// <summary>The cabin of a floor, with its guard unless the floor is won. Cabins below the first floor and above the last are empty.</summary>
    private TowerElevatorControl CreateElevator(int lv, int distance)
    {
        var floor = CfgMgr.inst.towerCfg.cfgData.Find(row => row.lv == lv);
        var cabin = TowerElevatorControl.GetElevator(floor != null && TowerPlan.IsElite(lv), floorBox);
        // The cabin below the player's floor, where a ride begins, is at height 0.
        cabin.Object.Position = new(0, (distance + 1) * TowerPlan.FloorHeight, 0);
        if (floor == null) return cabin;
        cabin.ShowNumber(lv);
        if (distance >= 0) cabin.PlaceFigure(GuardOf(floor), cabin.guardPlace!);
        return cabin;
    }

    /// <summary>The boss of the line-up, or its first enemy.</summary>
    private static RoleProperties GuardOf(TowerInfo floor)
    {
        var enemies = CfgMgr.inst.createEnemys(floor.enemy_id, out int lineUpId);
        // The table counts positions from 1; 0 means that there is no boss.
        int bossPosition = CfgMgr.inst.enemyCfg[lineUpId].bossIndex;
        var guard = enemies.ElementAtOrDefault(bossPosition - 1) ?? enemies.OfType<RoleInfo>().First();
        return guard.cfg;
    }

    /// <summary>Places the player's hero in a cabin, and removes him from the one below the player's floor, where a ride begins.</summary>
    private void PlaceClimber(int distance, string clip)
    {
        cabins[-1].climberPlace!.Active = false;
        var cabin = cabins[distance];
        if (Climber is { } hero) cabin.PlaceFigure(hero, cabin.climberPlace!).Play(clip);
    }

    private void PlayElevatorUp()
    {
        animator.Enabled = true;
        animator.PlayFrom(isCurBoss ? TowerPlan.RideRed : TowerPlan.RideBlue, 0);
        SoundManager.inst.Play(_eSoundLayer.Effect, "sfx_wind");
        PlayLight(Material.Light1, GrayLamps);
        PlayLight(Material.Light2, FloorLamps);
        Tween.Wait(TowerPlan.RideSeconds, () =>
        {
            PlaceClimber(distance: 0, "Show");
            SoundManager.inst.Play(_eSoundLayer.Effect, isCurBoss ? "sfx_boss" : "sfx_appear");
        }).On(this);
    }

    /// <summary>Changes one of the two colours of all lamps during a ride and after the arrival.</summary>
    /// <param name="light">The name of the colour in the material.</param>
    private void PlayLight(string light, LampColors colors)
    {
        // All lamps have the same colour, so the first one tells it.
        var current = TowerElevatorControl.elevatorEffect[0].GetColor(light);
        Fade(current, colors.Riding, delay: 0, TowerPlan.RideSeconds);
        Fade(colors.Riding, colors.Arrival, delay: TowerPlan.RideSeconds, FlareSeconds);
        Fade(colors.Arrival, colors.Resting, delay: TowerPlan.RideSeconds + FlareSeconds + FlareHoldSeconds, SettleSeconds);

        void Fade(Vector4 from, Vector4 to, double delay, double seconds) =>
            Tween.Run(0, 1, seconds, progress => SetLight(light, Vector4.Lerp(from, to, progress))).After(delay).On(this);
    }

    private static void SetLight(string light, Vector4 color) => PubUtils.OnSetMaterialColor(TowerElevatorControl.elevatorEffect, color, light);

    private sealed record LampColors(Vector4 Riding, Vector4 Arrival, Vector4 Resting);
}
