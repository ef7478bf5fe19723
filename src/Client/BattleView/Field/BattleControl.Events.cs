namespace Toybox.Client;

// Shows the events of a fight, with their sounds. A "role" is a fighter as the player sees him.
public sealed partial class BattleControl
{
    private void OnHappened(BattleEvent battleEvent)
    {
        if (!isShowing) return;
        switch (battleEvent)
        {
            case RoundBegan round: battleUIExt?.ShowRound(round.Round, round.MaxRound, round.Order); break;
            case TurnBegan turn: battleUIExt?.SetSelectedIndex(turn.OrderIndex); break;
            case SkillBegan skill: BeginSkill(skill); break;
            case SkillEnded skill: EndSkill(skill); break;
            case RanToTarget run: Run(run); break;
            case RanBack back: Return(back); break;
            // A dead fighter's last skill plays no clip; otherwise he would stand up for it.
            case ClipPlayed act when RoleOf(act.User) is { isDead: false } user: user.roleModControl.playAnimation(act.Clip); break;
            case Darkened dark: ShowBlackMask(dark); break;
            case EffectShown effect: ShowEffects(effect); break;
            case BulletFired shot: Shoot(shot); break;
            case HpChanged hp: ChangeHp(hp); break;
            case WordShown word: RoleOf(word.Fighter)?.blood?.OnDoFigure(word.Word, value: 0); break;
            // "Def" is the word for a resisted buff.
            case BuffRefused refused: RoleOf(refused.Fighter)?.blood?.OnDoFigure(WordStatus.Def, value: 0); break;
            case WasHit hit: ShowHit(hit); break;
            case BuffBegan buff: BeginBuff(buff.Buff); break;
            case BuffEnded buff: EndBuff(buff); break;
            case Died died: RoleOf(died.Fighter)?.Die(); break;
            case Revived revived: Revive(revived); break;
            case SideDefeated { IsLast: true }: GameClock.Current.TimeScale = SlowMotion; break;
            case WaveAnnounced wave: battleUIExt?.Announce(wave.Wave, wave.IsLast); break;
            case WaveBegan wave: BeginWave(wave); break;
            case FightEnded: OnBattleSettle().Forget("the end of a fight"); break;
        }
    }

    /// <summary>The mode 无 means "none".</summary>
    private static bool HasAnimation(SkillInfo skill) => skill.Mode != SkillMode.无;

    /// <summary>"Kill" is the type of ultimates.</summary>
    private static bool IsUltimate(SkillInfo skill) => skill.Type == SkillType.Kill;

    private void BeginSkill(SkillBegan began)
    {
        if (RoleOf(began.User) is not { } user) return;
        if (IsUltimate(began.Skill)) battleUIExt?.PlayDraw(user, began.Skill);
        if (!HasAnimation(began.Skill)) return;
        var firstEnemy = began.Targets.FirstOrDefault(target => target.side != began.User.side);
        FaceTo(user, RoleOf(firstEnemy), seconds: .15);
    }

    private void EndSkill(SkillEnded ended)
    {
        battleUIExt?.EndHurts();
        // Skills without an animation may end while a visible one still plays, and must not turn the fighter back.
        if (HasAnimation(ended.Skill) && RoleOf(ended.User) is { isDead: false } user) TurnTo(user, user.Seat.DefaultRotation, seconds: .2);
        if (!IsUltimate(ended.Skill)) return;
        battleUIExt?.HideDraw();
        foreach (var role in Roles) role.blood?.SetColor(isBright: true);
        battleCameraControl.maskControl?.Off(OnKillFinish);
    }

    /// <summary>Called when the field is bright again after an ultimate.</summary>
    private void OnKillFinish()
    {
        foreach (var role in Roles) role.roleSkinControl.SetOrder(isTop: false);
    }

    /// <summary>Darkens the field for an ultimate, except for the fighters who take part.</summary>
    private void ShowBlackMask(Darkened dark)
    {
        battleCameraControl.maskControl?.On();
        SoundManager.inst.Play(_eSoundLayer.Effect, "sfx_ultimate");
        // The voice's key is the last part of the cell.
        if (dark.User.build.Info?.cfg.voice_skill.Split(':') is [.., { Length: > 0 } voice]) SoundManager.inst.Play(_eSoundLayer.Effect, voice);
        foreach (var role in Roles) Light(role, isTop: false, isBarBright: false);
        foreach (var fighter in dark.Targets.Append(dark.User))
            if (RoleOf(fighter) is { } role) Light(role, isTop: true, isBarBright: true);
    }

    /// <param name="isTop">Whether the model is drawn above the dark mask.</param>
    private static void Light(FieldRole role, bool isTop, bool isBarBright)
    {
        role.roleSkinControl.SetOrder(isTop);
        role.blood?.SetColor(isBarBright);
    }

    private void Run(RanToTarget run)
    {
        if (RoleOf(run.User) is not { isDead: false } user || RoleOf(run.Target) is not { } target) return;
        Vector3 from = user.Anchor.WorldPosition, to = teams[(int)target.side].getTargetPosition(target.Seat, run.To);
        user.roleModControl.SetMove(run.Clip, () => CreateEffect(run.Skill.GetEffect(SkillEffectType.Front), user, target: null));
        TurnTo(user, LookRotation(to - from), seconds: .12);
        MoveAnchor(user, to, run.Ms).Done(() => FaceTo(user, target, seconds: .08));
    }

    private void Return(RanBack back)
    {
        if (RoleOf(back.User) is not { isDead: false } user) return;
        user.roleModControl.SetMove(back.Clip, () => CreateEffect(back.Skill.GetEffect(SkillEffectType.Back), user, target: null));
        var seatPlace = user.Seat.Object.WorldPosition + new Vector3(0, SeatControl.AnchorHeight, 0);
        MoveAnchor(user, seatPlace, back.Ms).Done(() => user.roleModControl.playAnimation(ClipTimes.Wait));
        TurnTo(user, user.Seat.DefaultRotation, back.Ms / 1000.0);
    }

    /// <summary>Moves a role, without its seat.</summary>
    private static Tween MoveAnchor(FieldRole role, Vector3 to, int ms)
    {
        var from = role.Anchor.WorldPosition;
        Tween.KillAll(role.Anchor);
        return Tween.Run(0, 1, ms / 1000.0, progress => role.Anchor.WorldPosition = Vector3.Lerp(from, to, progress))
            .With(Ease.SineInOut).On(role.Anchor);
    }

    private void ShowEffects(EffectShown shown)
    {
        if (RoleOf(shown.User) is { } user) CreateEffect(shown.Effects, user, RoleOf(shown.Target));
    }

    /// <summary>Shows effects at the target, or at the user if there is no target.</summary>
    private void CreateEffect(string[]?[]? effects, FieldRole user, FieldRole? target)
    {
        foreach (string[]? effect in effects ?? [])
            if (ReadEffect(effect) is var (point, key)) FieldEffects.Ins.Show(key, GetRolePoint(target ?? user, point));
    }

    /// <summary>
    /// The parts of an effect from a table cell: where it appears, and its asset key. Null if the cell is empty. A projectile can have another
    /// point between these two, the one that it flies to.
    /// </summary>
    private static (string Point, string Key)? ReadEffect(string[]? effect) =>
        effect is [{ Length: > 0 } point, .., { Length: > 0 } key] ? (point, key) : null;

    /// <summary>Numbers below 100 are points on the fighter's body, the others belong to his whole team.</summary>
    private SceneObject GetRolePoint(FieldRole role, string point)
    {
        int number = PubUtils.ToInt(point);
        return number < 100 ? role.roleModControl.Point(number) : teams[(int)role.side].Point(number);
    }

    private void Shoot(BulletFired shot)
    {
        if (RoleOf(shot.User) is not { } user || RoleOf(shot.Target) is not { } target) return;
        if (ReadEffect(shot.Bullet) is not var (startPoint, key)) return;
        if (FieldEffects.Ins.Show(key, effectBox, isHeld: true) is not { } bullet) return;
        bullet.Scale = user.roleObject.Scale;
        var start = GetRolePoint(user, startPoint);
        bool hasEndPoint = shot.Bullet.Length > 2;
        var end = hasEndPoint ? GetRolePoint(target, shot.Bullet[1]) : target.roleModControl.Point((int)BodyPoint.Chest);
        var flight = bullet.Get<BulletControl>() ?? bullet.Add<BulletControl>();
        flight.CheckUseBezier(start.WorldPosition, end.WorldPosition, shot.Ms / 1000.0);
    }

    private void ChangeHp(HpChanged change)
    {
        if (RoleOf(change.Fighter) is not { } role) return;
        if (change.NumberKind is { } kind) role.blood?.OnDoFigure(kind, change.Value);
        // Hits on a fighter who is already dead don't count as damage.
        if (change is { Value: < 0, Skill: not null, Fighter.isDead: false }) battleUIExt?.AddHurt(-change.Value);
    }

    /// <summary>Shows that a fighter was hit; a critical hit also shakes the camera.</summary>
    private void ShowHit(WasHit hit)
    {
        if (RoleOf(hit.Fighter) is not { } role) return;
        role.roleSkinControl.OnBeHit();
        role.roleModControl.OnBeAttack();
        if (hit.Hurt != HurtType.Crt) return;
        BattleCameraControl.onShock(.35f);
        SoundManager.inst.Play(_eSoundLayer.Effect, "sfx_crit");
    }

    private void BeginBuff(BuffNode buff)
    {
        if (RoleOf(buff.carrier) is not { } role) return;
        role.blood?.OnDoBuffShow(buff.buffInfo);
        CreateEffect(buff.buffInfo.EffStart, role, role);
        foreach (string[] effect in buff.buffInfo.EffLoop ?? [])
            if (ReadEffect(effect) is var (point, key))
                role.KeepBuffEffect(buff, FieldEffects.Ins.Show(key, GetRolePoint(role, point), isHeld: true));
    }

    private void EndBuff(BuffEnded ended)
    {
        if (RoleOf(ended.Buff.carrier) is not { } role) return;
        role.RemoveBuffEffects(ended.Buff);
        if (!role.isDead) CreateEffect(ended.Buff.buffInfo.EffEnd, role, role);
    }

    private void Revive(Revived revived)
    {
        if (RoleOf(revived.Fighter) is not { } role) return;
        role.Revive();
        FieldEffects.Ins.Show("Eff_Heal", role.Seat.effect);
        SoundManager.inst.Play(_eSoundLayer.Effect, "sfx_revive");
    }

    private void BeginWave(WaveBegan wave)
    {
        GameClock.Current.TimeScale = TimeScale;
        Bind(Fight!.teams[1], isNew: true);
        teams[1].SpreadOut(battleCameraControl);
        if (wave.Wave == Fight.maxWave) BattleCameraControl.onShock(.6f);
    }

    private static void FaceTo(FieldRole user, FieldRole? target, double seconds)
    {
        if (target == null || target == user) return;
        TurnTo(user, LookRotation(target.Anchor.WorldPosition - user.Anchor.WorldPosition), seconds);
    }

    private static Quaternion LookRotation(Vector3 direction) =>
        Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(direction.X, direction.Z));

    private static void TurnTo(FieldRole role, Quaternion to, double seconds)
    {
        // The rotation is registered under the role: the tweens that move the anchor are registered under the anchor, and must keep running.
        var anchor = role.Anchor;
        var from = anchor.WorldRotation;
        Tween.KillAll(role);
        Tween.Run(0, 1, seconds, progress => anchor.WorldRotation = Quaternion.Slerp(from, to, progress)).On(role);
    }
}
