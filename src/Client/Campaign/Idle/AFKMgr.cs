namespace Toybox.Client;

/// <summary>A small endless fight for decoration: the player's best hero against waves of monsters.</summary>
public sealed class AFKMgr : SceneComponent
{
    private const int Places = 6;

    // Set by the scene: monster keys (only the first is used), the hero's place, and the places where monsters appear.
    public string[] enemyPool = [];
    public SceneObject? selfRoot;
    public SceneObject[] enemyRoots = [];

    /// <summary>Seconds between two monsters, and between two waves.</summary>
    public int bornCD = 2, waveCD = 10;

    public SceneObject? selfHero { get; private set; }
    public AFKHeroBhv? selfBhv { get; private set; }

    private int createIndex;
    private double lastBornTime, lastWaveTime;

    /// <summary>Real time in seconds, so that the battle speed has no effect here.</summary>
    internal static double Now => GameClock.Current.RealTime;

    protected override void OnStart() => CreateHero().Forget("the hero of the idle fight");

    protected override void OnFrame()
    {
        if (selfHero.IsNullOrDestroyed() || Now - lastWaveTime < waveCD || Now - lastBornTime <= bornCD) return;
        CreateEnemy();
        lastBornTime = Now;
    }

    private async Task CreateHero()
    {
        if (NetworkMgr.inst.m_httpRoleInfo?.MaxBy(ResonanceState.LevelOf) is not { } best) return;
        var hero = await ResourceManager.inst.instantiateObject(CfgMgr.inst.roleCfg.getItem(best.heroId).mod);
        if (this.IsNullOrDestroyed())
        {
            hero.Destroy();
            return;
        }
        hero.SetParent(selfRoot, keepLocalPose: true);
        selfBhv = hero.Add<AFKHeroBhv>();
        selfHero = hero;
    }

    private void CreateEnemy()
    {
        var enemy = AssetCatalog.Current.Make(enemyPool[0], enemyRoots[createIndex]);
        (enemy.Position, enemy.Scale) = (default, Vector3.One);
        enemy.Add(new AFKEnemyBhv { target = selfHero });
        selfBhv!.enemyList.Add(enemy);
        if (++createIndex < Places) return;
        createIndex = 0;
        lastWaveTime = Now;
    }
}

/// <summary>The hero: hits all monsters in reach at once.</summary>
public sealed class AFKHeroBhv : SceneComponent
{
    private const double LookAfter = 1, TurnSeconds = .3;

    public readonly List<SceneObject> enemyList = [];
    public float attackDis = 6, skillCD = 2;

    private RoleModControl? rmc;
    private double lastSkillTime;
    private Tween? turning;

    protected override void OnStart() => rmc = Object.Get<RoleModControl>();

    protected override void OnFrame()
    {
        if (enemyList.MinBy(Distance) is not { } nearest || Distance(nearest) >= attackDis) return;
        if (AFKMgr.Now - lastSkillTime > skillCD)
        {
            rmc?.playAnimation("Skill01", OnSkillEffect);
            lastSkillTime = AFKMgr.Now;
        }
        if (AFKMgr.Now - lastSkillTime > LookAfter && turning is not { IsRunning: true }) TurnTo(nearest);
    }

    protected override void OnDestroyed() => turning?.Kill();

    public void OnSkillEffect()
    {
        foreach (var enemy in enemyList.FindAll(enemy => Distance(enemy) < attackDis))
        {
            enemyList.Remove(enemy);
            enemy.Get<AFKEnemyBhv>()!.Die().Forget("a fallen monster");
        }
    }

    private float Distance(SceneObject enemy) => Vector3.Distance(enemy.WorldPosition, Object.WorldPosition);

    private void TurnTo(SceneObject enemy)
    {
        var (from, to) = (Object.WorldRotation, Rotations.LookRotation(enemy.WorldPosition - Object.WorldPosition));
        turning = Tween.Run(0, 1, TurnSeconds, share => Object.WorldRotation = Quaternion.Slerp(from, to, share));
    }
}

/// <summary>A monster: walks up to the hero and attacks him.</summary>
public sealed class AFKEnemyBhv : SceneComponent
{
    private const float Reach = 5, Speed = 4;
    private const double DyingMs = 1000;

    public SceneObject? target;
    public bool isDead { get; private set; }

    private Animator? ani;

    protected override void OnStart() => ani = Object.Get<Animator>();

    protected override void OnFrame()
    {
        if (isDead || target.IsNullOrDestroyed()) return;
        Object.LookAt(target.WorldPosition);
        // Playing a clip that is under way already doesn't start it again.
        if (Vector3.Distance(target.WorldPosition, Object.WorldPosition) > Reach) Object.MoveForward(Speed * (float)GameClock.Current.FrameSeconds);
        else ani?.Play("Skill01");
    }

    public async Task Die()
    {
        isDead = true;
        ani?.Play("Death");
        await GameTask.Delay(DyingMs);
        if (!Object.IsDestroyed) Object.Destroy();
    }
}
