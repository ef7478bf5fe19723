namespace Toybox.Client;

/// <summary>
/// Animates a fighter's model: actions, hit reactions, death and revival. In a
/// fight it only follows the rules; other screens can wait for events of its clips.
/// </summary>
public sealed class RoleModControl : SceneComponent
{
    private const float BackStep = .5f, SinkDepth = 4;

    public MeshRenderer[] renderers = [];

    /// <summary>Anchors in the order of <see cref="BodyPoint"/>.</summary>
    public SceneObject[] effects = [];

    public FieldRole? role;
    private Action? actionTrigger, actionFinish, onEffect;
    private Tween? beatBack, sinking;

    public Animator? animator { get; private set; }

    /// <summary>The current clip; empty while idle, moving, entering or reacting to a hit.</summary>
    public string playingAniName { get; private set; } = "";

    /// <summary>The number of hits so far in the current clip.</summary>
    public int triggerTimes { get; private set; }
    public bool isPlayingAni { get; private set; }

    protected override void OnWake() => animator = Object.Get<Animator>();

    public SceneObject Point(int number) => number >= 0 && number < effects.Length ? effects[number] : Object;

    /// <summary>Starts a clip. A hit reaction doesn't interrupt an action.</summary>
    public void playAnimation(string name, Action? trigger = null, Action? finish = null)
    {
        if (name == "BeAttack" && playingAniName.Length > 0) return;
        (actionTrigger, actionFinish) = (trigger, finish);
        (isPlayingAni, triggerTimes) = (true, 0);
        playingAniName = name is "Show" or "BeAttack" or ClipTimes.Wait ? "" : name;
        animator?.PlayFrom(name, 0);
    }

    /// <summary>Starts the run to a target, or the way back.</summary>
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
        beatBack = Tween.Run(0, -BackStep, .1, Step).With(Ease.QuadOut)
            .Done(() => beatBack = Tween.Run(-BackStep, 0, .1, Step).With(Ease.QuadIn));
        void Step(float z) => Object.Position = new(0, Object.Position.Y, z);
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

    // ---- events of the clips ----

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
        (isPlayingAni, triggerTimes, playingAniName) = (false, 0, "");
        actionTrigger = actionFinish = null;
    }

    public void OnRun() => ShowMoveEffect();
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
    private const float Bright = .7f;

    private Material[] material = [];
    private float curWhite, curDead = 1;
    private Tween? tweener, deadTweener;

    public void Init(MeshRenderer[] renderers)
    {
        material = [.. renderers.Select(static renderer => renderer.Material)];
        Reset();
    }

    public void Reset()
    {
        SetOrder(false);
        tweener?.Kill();
        deadTweener?.Kill();
        Set(Material.Flash, curWhite = 0);
        Set(Material.Visible, curDead = 1);
    }

    /// <summary>Draws the model above the dark mask of an ultimate.</summary>
    public void SetOrder(bool isTop)
    {
        foreach (var one in material) one.Queue = isTop ? Material.AboveVeils : 2000;
    }

    /// <summary>White immediately, so that the flash is seen together with the hit.</summary>
    public void OnBeHit()
    {
        tweener?.Kill();
        Set(Material.Flash, curWhite = Bright);
        tweener = Tween.Run(Bright, 0, .15, value => Set(Material.Flash, curWhite = value)).With(Ease.Linear).After(.1);
    }

    public void OnDead() => deadTweener = Tween.Run(curDead, 0, .5, value => Set(Material.Visible, curDead = value)).With(Ease.Linear).After(.7);

    private void Set(string name, float value) => PubUtils.OnSetMaterialFloat(material, value, name);

    protected override void OnDestroyed()
    {
        tweener?.Kill();
        deadTweener?.Kill();
    }
}
