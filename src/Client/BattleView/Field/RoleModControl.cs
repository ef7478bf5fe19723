namespace Toybox.Client;

/// <summary>
/// Animates a fighter's model ("role mod"): actions, hit reactions, death and revival. In a fight it only follows the rules; other screens can
/// wait for events of its clips.
/// </summary>
public sealed class RoleModControl : SceneComponent
{
    /// <summary>How far the model steps back when it is hit, and how far a dead body sinks into the ground.</summary>
    private const float BackStep = .5f, SinkDepth = 4;

    public MeshRenderer[] renderers = [];

    /// <summary>Anchors in the order of <see cref="BodyPoint"/>.</summary>
    public SceneObject[] effects = [];

    /// <summary>The fighter of the model; null outside of fights.</summary>
    public FieldRole? role;
    /// <summary>Called at each hit and at the end of the current clip, and when the fighter begins to run to a target or back.</summary>
    private Action? actionTrigger, actionFinish, onEffect;
    private Tween? beatBack, sinking;

    public Animator? animator { get; private set; }

    /// <summary>The current clip; empty while idle, moving, entering or reacting to a hit.</summary>
    public string playingAniName { get; private set; } = "";

    /// <summary>The number of hits so far in the current clip.</summary>
    public int triggerTimes { get; private set; }
    public bool isPlayingAni { get; private set; }

    protected override void OnWake() => animator = Object.Get<Animator>();

    /// <summary>An anchor for effects; the model itself if it has no anchor with this number.</summary>
    public SceneObject Point(int number) => number >= 0 && number < effects.Length ? effects[number] : Object;

    /// <summary>Starts a clip. A hit reaction doesn't interrupt an action.</summary>
    public void playAnimation(string name, Action? trigger = null, Action? finish = null)
    {
        if (name == "BeAttack" && playingAniName.Length > 0) return;
        actionTrigger = trigger;
        actionFinish = finish;
        isPlayingAni = true;
        triggerTimes = 0;
        playingAniName = name is "Show" or "BeAttack" or ClipTimes.Wait ? "" : name;
        // Unlike Play, this also restarts a clip that is already playing.
        animator?.PlayFrom(name, 0);
    }

    /// <summary>Starts the run to a target, or the way back.</summary>
    /// <param name="onEffect">Called when the clip shows its effect.</param>
    public void SetMove(string key, Action? onEffect = null)
    {
        this.onEffect = onEffect;
        playingAniName = "";
        animator?.Play(key);
    }

    /// <summary>Plays the hit reaction, with a short step back.</summary>
    public void OnBeAttack()
    {
        playAnimation("BeAttack");
        beatBack?.Kill();
        const double seconds = .1;
        beatBack = Tween.Run(0, -BackStep, seconds, MoveTo).With(Ease.QuadOut)
            .Done(() => beatBack = Tween.Run(-BackStep, 0, seconds, MoveTo).With(Ease.QuadIn));
        void MoveTo(float z) => Object.Position = new(0, Object.Position.Y, z);
    }

    public void OnDead()
    {
        playingAniName = "";
        animator?.SetFlag("Death", true);
    }

    public void OnRevive()
    {
        sinking?.Kill();
        Object.Position = default;
        animator?.SetFlag("Death", false);
        playAnimation(ClipTimes.Wait);
    }

    // ---- events of the clips: the animator calls these methods by their names ----

    /// <param name="times">The number of the hit, which isn't needed here.</param>
    public void OnHit(int times)
    {
        triggerTimes++;
        actionTrigger?.Invoke();
    }

    public void OnFinish()
    {
        var finished = actionFinish;
        OnClear();
        finished?.Invoke();
    }

    public void OnClear()
    {
        isPlayingAni = false;
        triggerTimes = 0;
        playingAniName = "";
        actionTrigger = actionFinish = null;
    }

    /// <summary>Called by the clip of the run to a target.</summary>
    public void OnRun() => ShowMoveEffect();
    /// <summary>Called by the clip of the way back.</summary>
    public void OnEnd() => ShowMoveEffect();

    /// <summary>Shows the ghost effect and sinks the body into the ground.</summary>
    public void MoveDown()
    {
        if (role != null && FieldEffects.Ins.Show("Eff_ghost", role.Seat.effect) is { } ghost)
            ghost.WorldPosition = Point((int)BodyPoint.Ghost).WorldPosition;
        sinking = Tween.Run(0, -SinkDepth, 1.5, y => Object.Position = new(0, y, 0));
    }

    private void ShowMoveEffect()
    {
        var effect = onEffect;
        onEffect = null;
        effect?.Invoke();
    }

    protected override void OnDestroyed()
    {
        beatBack?.Kill();
        sinking?.Kill();
    }
}

/// <summary>Controls a model's materials: it flashes when hit, dissolves on death, and stays bright while the field is dark.</summary>
public sealed class RoleSkinControl : SceneComponent
{
    /// <summary>How white the model is when it is hit; 1 would be completely white.</summary>
    private const float FlashStrength = .7f;
    /// <summary>The place in the drawing order of an ordinary model.</summary>
    private const int NormalQueue = 2000;

    private Material[] material = [];
    /// <summary>The current strength of the flash, and the share of a dying model that is still visible.</summary>
    private float curWhite, curDead = 1;
    private Tween? tweener, deadTweener;

    public void Init(MeshRenderer[] renderers)
    {
        material = [.. renderers.Select(static renderer => renderer.Material)];
        Reset();
    }

    public void Reset()
    {
        SetOrder(isTop: false);
        tweener?.Kill();
        deadTweener?.Kill();
        Set(Material.Flash, curWhite = 0);
        Set(Material.Visible, curDead = 1);
    }

    /// <summary>Draws the model above the dark mask of an ultimate.</summary>
    public void SetOrder(bool isTop)
    {
        foreach (var part in material) part.Queue = isTop ? Material.AboveVeils : NormalQueue;
    }

    /// <summary>Flashes white. It starts at full strength, so that the flash is seen together with the hit.</summary>
    public void OnBeHit()
    {
        tweener?.Kill();
        Set(Material.Flash, curWhite = FlashStrength);
        tweener = Tween.Run(FlashStrength, 0, .15, value => Set(Material.Flash, curWhite = value)).With(Ease.Linear).After(.1);
    }

    /// <summary>Dissolves the model.</summary>
    public void OnDead() => deadTweener = Tween.Run(curDead, 0, .5, value => Set(Material.Visible, curDead = value)).With(Ease.Linear).After(.7);

    private void Set(string name, float value) => PubUtils.OnSetMaterialFloat(material, value, name);

    protected override void OnDestroyed()
    {
        tweener?.Kill();
        deadTweener?.Kill();
    }
}
