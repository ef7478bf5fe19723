namespace Toybox.Client;

/// <summary>The cabins around the player's floor, their lamps, and the ride to the next one.</summary>
public sealed class TowerShaft : IDisposable
{
    private const double RideDelay = .5, FlareSeconds = .0333, FlareHold = .125, SettleSeconds = .5;
    private const int CabinsBelow = 3, CabinsAbove = 2;

    // The colours while riding, on arrival, and at rest.
    private static readonly Vector4[] GrayColors = [new(.3333f, .3605f, .37647f, 1), new(.37647f, .33826f, .3333f, 1),
        new(.37647f, .33826f, .3333f, 1)];
    private static readonly Vector4[] BlueColors = [new(0, 4.905266f, 7.377211f, 1), new(0, 15.93725f, 23.96863f, 1),
        new(0, 4.905266f, 7.377211f, 1)];
    private static readonly Vector4[] RedColors = [new(0, 4.905266f, 7.377211f, 1), new(33.89676f, 7.098798f, 4.436749f, 1),
        new(5.39714f, .9985897f, .5943986f, 1)];

    private readonly Animator animator, cameraAnimator;
    private readonly SceneObject floorBox;

    /// <summary>By distance from the current floor; negative below it.</summary>
    private readonly Dictionary<int, TowerElevatorControl> cabins = [];
    private bool isCurBoss;

    public TowerShaft()
    {
        var terrain = StartMgr.inst.FindBattleNode(TowerPlan.Terrain)!;
        animator = terrain.Get<Animator>()!;
        floorBox = terrain.Find(TowerPlan.FloorBox)!;
        cameraAnimator = StartMgr.inst.FindBattleNode(TowerPlan.CameraRig)!.Get<Animator>()!;
    }

    private Vector4[] LampColors => isCurBoss ? RedColors : BlueColors;

    /// <summary>The strongest of the line-up that last fought here.</summary>
    private static RoleProperties? Climber
    {
        get
        {
            var player = NetworkMgr.inst;
            var lineUp = player.m_HttpFormationData?.GetValueOrDefault(E_BATTLE_STAGE.Tower)
                ?? player.m_HttpFormationData?.GetValueOrDefault(E_BATTLE_STAGE.Story);
            var heroes = player.m_httpRoleInfo ?? [];
            var hero = heroes.Where(hero => lineUp?.heros.Contains(hero.id) == true).MaxBy(static hero => hero.CE) ?? heroes.FirstOrDefault();
            return hero == null ? null : CfgMgr.inst.roleCfg[hero.heroId];
        }
    }

    /// <param name="lv">The player's floor; one above the last when he has won all of them.</param>
    /// <param name="isRiding">Whether he has just won the floor below and still stands there.</param>
    public void InitSceneFloor(int lv, bool isRiding)
    {
        Tween.KillAll(this);
        animator.Enabled = false;
        foreach (var old in floorBox.Children.ToArray()) old.Get<TowerElevatorControl>()!.Recover();
        for (int above = -CabinsBelow; above <= CabinsAbove; above++) cabins[above] = CreateElevator(lv + above, above);
        isCurBoss = TowerPlan.IsElite(lv);
        floorBox.Position = new(0, isRiding ? 0 : -TowerPlan.FloorHeight, 0);
        SetLight(Material.Light2, isRiding ? BlueColors[2] : LampColors[2]);
        Climb(isRiding ? -1 : 0, isRiding ? "Victory" : ClipTimes.Wait);
        if (isRiding) Tween.Wait(RideDelay, PlayElevatorUp).On(this);
    }

    public void PlayCamera(string clip) => cameraAnimator.PlayFrom(clip, 0);

    public void Dispose() => Tween.KillAll(this);

    private TowerElevatorControl CreateElevator(int lv, int above)
    {
        var floor = CfgMgr.inst.towerCfg.cfgData.Find(row => row.lv == lv);
        var cabin = TowerElevatorControl.GetElevator(floor != null && TowerPlan.IsElite(lv), floorBox);
        cabin.Object.Position = new(0, (above + 1) * TowerPlan.FloorHeight, 0);
        if (floor == null) return cabin;
        cabin.ShowNumber(lv);
        if (above >= 0) cabin.Board(GuardOf(floor), cabin.guardPlace!);
        return cabin;
    }

    /// <summary>The boss of the line-up, or its first enemy.</summary>
    private static RoleProperties GuardOf(TowerInfo floor)
    {
        var enemies = CfgMgr.inst.createEnemys(floor.enemy_id, out int lineUp);
        return (enemies.ElementAtOrDefault(CfgMgr.inst.enemyCfg[lineUp].bossIndex - 1) ?? enemies.OfType<RoleInfo>().First()).cfg;
    }

    private void Climb(int above, string clip)
    {
        cabins[-1].climberPlace!.Active = false;
        if (Climber is { } hero) cabins[above].Board(hero, cabins[above].climberPlace!).Play(clip);
    }

    private void PlayElevatorUp()
    {
        animator.Enabled = true;
        animator.PlayFrom(isCurBoss ? TowerPlan.RideRed : TowerPlan.RideBlue, 0);
        SoundManager.inst.Play(_eSoundLayer.Effect, "sfx_wind");
        PlayLight(Material.Light1, GrayColors);
        PlayLight(Material.Light2, LampColors);
        Tween.Wait(TowerPlan.RideSeconds, () =>
        {
            Climb(0, "Show");
            SoundManager.inst.Play(_eSoundLayer.Effect, isCurBoss ? "sfx_boss" : "sfx_appear");
        }).On(this);
    }

    private void PlayLight(string light, Vector4[] colors)
    {
        Fade(TowerElevatorControl.elevatorEffect[0].GetColor(light), colors[0], 0, TowerPlan.RideSeconds);
        Fade(colors[0], colors[1], TowerPlan.RideSeconds, FlareSeconds);
        Fade(colors[1], colors[2], TowerPlan.RideSeconds + FlareSeconds + FlareHold, SettleSeconds);

        void Fade(Vector4 from, Vector4 to, double delay, double seconds) =>
            Tween.Run(0, 1, seconds, k => SetLight(light, Vector4.Lerp(from, to, k))).After(delay).On(this);
    }

    private static void SetLight(string light, Vector4 color) => PubUtils.OnSetMaterialColor(TowerElevatorControl.elevatorEffect, color, light);
}
