namespace Toybox.Client;

/// <summary>A small endless fight for decoration: the player's best hero against waves of monsters.</summary>
public sealed class AFKMgr : SceneComponent
{
    private const int MonstersInAWave = 6;

    // Set by the scene: the asset keys of monsters (only the first one is used), the hero's place, and a place for each monster of a wave.
    public string[] enemyPool = [];
    public SceneObject? selfRoot;
    public SceneObject[] enemyRoots = [];

    /// <summary>Seconds between two monsters, and between two waves.</summary>
    public int bornCD = 2, waveCD = 10;

    public SceneObject? selfHero { get; private set; }
    public AFKHeroBhv? selfBhv { get; private set; }

    /// <summary>The place for the next monster.</summary>
    private int createIndex;
    private double lastBornTime, lastWaveTime;

    /// <summary>Real time in seconds, so that the battle speed has no effect here.</summary>
    internal static double Now => GameClock.Current.RealTime;

    protected override void OnStart() => CreateHero().Forget("the hero of the idle fight");

    protected override void OnFrame()
    {
        if (selfHero.IsNullOrDestroyed()) return;
        bool isBetweenWaves = Now - lastWaveTime < waveCD;
        if (isBetweenWaves || Now - lastBornTime <= bornCD) return;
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
        enemy.Position = Vector3.Zero;
        enemy.Scale = Vector3.One;
        enemy.Add(new AFKEnemyBhv { target = selfHero });
        selfBhv!.enemyList.Add(enemy);
        createIndex++;
        if (createIndex < MonstersInAWave) return;
        // The wave is complete.
        createIndex = 0;
        lastWaveTime = Now;
    }
}

/// <summary>The behaviour of the hero in the idle fight: each of his attacks hits all monsters in reach.</summary>
public sealed class AFKHeroBhv : SceneComponent
{
    /// <summary>After an attack, the hero waits for this time before he turns to the next monster.</summary>
    private const double SecondsBeforeTurn = 1;
    private const double TurnSeconds = .3;

    /// <summary>The monsters that are alive.</summary>
    public readonly List<SceneObject> enemyList = [];
    /// <summary>The reach of an attack, in units of the scene, and the seconds between two attacks.</summary>
    public float attackDis = 6, skillCD = 2;

    /// <summary>Plays the animations of the hero's model.</summary>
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
        bool isTurning = turning is { IsRunning: true };
        if (AFKMgr.Now - lastSkillTime > SecondsBeforeTurn && !isTurning) TurnTo(nearest);
    }

    protected override void OnDestroyed() => turning?.Kill();

    /// <summary>Called by the attack's animation at the moment of the hit.</summary>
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
        var from = Object.WorldRotation;
        var to = Rotations.LookRotation(enemy.WorldPosition - Object.WorldPosition);
        turning = Tween.Run(0, 1, TurnSeconds, share => Object.WorldRotation = Quaternion.Slerp(from, to, share));
    }
}

/// <summary>The behaviour of a monster in the idle fight: it walks up to the hero and attacks him.</summary>
public sealed class AFKEnemyBhv : SceneComponent
{
    /// <summary>In units of the scene, and units per second.</summary>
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
        bool isInReach = Vector3.Distance(target.WorldPosition, Object.WorldPosition) <= Reach;
        // A clip that is already running isn't started again.
        if (isInReach) ani?.Play("Skill01");
        else Object.MoveForward(Speed * (float)GameClock.Current.FrameSeconds);
    }

    public async Task Die()
    {
        isDead = true;
        ani?.Play("Death");
        await GameTask.Delay(DyingMs);
        if (!Object.IsDestroyed) Object.Destroy();
    }
}
