namespace Toybox.Client;

// Shows the events of a fight, with their sounds.
public sealed partial class BattleControl
{
    private void OnHappened(BattleEvent what)
    {
        if (!isShowing) return;
        switch (what)
        {
            case RoundBegan round: battleUIExt?.ShowRound(round.Round, round.MaxRound, round.Order); break;
            case TurnBegan turn: battleUIExt?.SetSelectedIndex(turn.OrderIndex); break;
            case SkillBegan skill: BeginSkill(skill); break;
            case SkillEnded skill: EndSkill(skill); break;
            case RanToTarget run: Run(run); break;
            case RanBack back: Return(back); break;
            // A dead fighter's last skill plays no clip; otherwise he would stand up for it.
            case ClipPlayed act when Of(act.User) is { isDead: false } user: user.roleModControl.playAnimation(act.Clip); break;
            case Darkened dark: ShowBlackMask(dark); break;
            case EffectShown effect: ShowEffects(effect); break;
            case BulletFired shot: Shoot(shot); break;
            case HpChanged hp: ChangeHp(hp); break;
            case WordShown word: Of(word.Fighter)?.blood?.OnDoFigure(word.Word, 0); break;
            case BuffRefused refused: Of(refused.Fighter)?.blood?.OnDoFigure(WordStatus.Def, 0); break;
            case WasHit struck: Strike(struck); break;
            case BuffBegan buff: BeginBuff(buff.Buff); break;
            case BuffEnded buff: EndBuff(buff); break;
            case Died died: Of(died.Fighter)?.Die(); break;
            case Revived revived: Revive(revived); break;
            case SideDefeated { IsLast: true }: GameClock.Current.TimeScale = LastBlowsSpeed; break;
            case WaveAnnounced wave: battleUIExt?.Announce(wave.Wave, wave.IsLast); break;
            case WaveBegan wave: BeginWave(wave); break;
            case FightEnded: OnBattleSettle().Forget("the end of a fight"); break;
        }
    }

    private void BeginSkill(SkillBegan began)
    {
        if (Of(began.User) is not { } user) return;
        if (began.Skill.Type == SkillType.Kill) battleUIExt?.PlayDraw(user, began.Skill);
        if (began.Skill.Mode != SkillMode.无 && began.Targets.FirstOrDefault(target => target.side != began.User.side) is { } foe)
            FaceTo(user, Of(foe), .15);
    }

    private void EndSkill(SkillEnded ended)
    {
        battleUIExt?.EndHurts();
        // Skills without a clip may end while a visible one still plays, and must not turn the fighter back.
        if (ended.Skill.Mode != SkillMode.无 && Of(ended.User) is { isDead: false } user) TurnTo(user, user.Seat.DefaultRotation, .2);
        if (ended.Skill.Type != SkillType.Kill) return;
        battleUIExt?.HideDraw();
        foreach (var role in Roles) role.blood?.SetColor(true);
        battleCameraControl.maskControl?.Off(OnKillFinish);
    }

    private void OnKillFinish()
    {
        foreach (var role in Roles) role.roleSkinControl.SetOrder(false);
    }

    private void ShowBlackMask(Darkened dark)
    {
        battleCameraControl.maskControl?.On();
        SoundManager.inst.Play(_eSoundLayer.Effect, "sfx_ultimate");
        if (dark.User.build.Info?.cfg.voice_skill.Split(':') is [.., { Length: > 0 } voice]) SoundManager.inst.Play(_eSoundLayer.Effect, voice);
        foreach (var role in Roles) Light(role, false, false);
        foreach (var fighter in dark.Targets.Append(dark.User))
            if (Of(fighter) is { } role) Light(role, true, true);
    }

    private static void Light(FieldRole role, bool isTop, bool isBarBright)
    {
        role.roleSkinControl.SetOrder(isTop);
        role.blood?.SetColor(isBarBright);
    }

    private void Run(RanToTarget run)
    {
        if (Of(run.User) is not { isDead: false } user || Of(run.Target) is not { } target) return;
        Vector3 from = user.Anchor.WorldPosition, to = teams[(int)target.side].getTargetPosition(target.Seat, run.To);
        user.roleModControl.SetMove(run.Clip, () => CreateEffect(run.Skill.GetEffect(SkillEffectType.Front), user, null));
        Tween.KillAll(user.Anchor);
        TurnTo(user, LookRotation(to - from), .12);
        Tween.Run(0, 1, run.Ms / 1000.0, k => user.Anchor.WorldPosition = Vector3.Lerp(from, to, k)).With(Ease.SineInOut).On(user.Anchor)
            .Done(() => FaceTo(user, target, .08));
    }

    private void Return(RanBack back)
    {
        if (Of(back.User) is not { } user || user.isDead) return;
        Vector3 from = user.Anchor.WorldPosition, to = user.Seat.Object.WorldPosition + new Vector3(0, .1f, 0);
        user.roleModControl.SetMove(back.Clip, () => CreateEffect(back.Skill.GetEffect(SkillEffectType.Back), user, null));
        Tween.KillAll(user.Anchor);
        Tween.Run(0, 1, back.Ms / 1000.0, k => user.Anchor.WorldPosition = Vector3.Lerp(from, to, k)).With(Ease.SineInOut).On(user.Anchor)
            .Done(() => user.roleModControl.playAnimation(ClipTimes.Wait));
        TurnTo(user, user.Seat.DefaultRotation, back.Ms / 1000.0);
    }

    private void ShowEffects(EffectShown shown)
    {
        if (Of(shown.User) is { } user) CreateEffect(shown.Effects, user, Of(shown.Target));
    }

    private void CreateEffect(string[]?[]? effects, FieldRole user, FieldRole? target)
    {
        foreach (string[]? effect in effects ?? [])
            if (effect is [{ Length: > 0 } point, .., { Length: > 0 } key]) FieldEffects.Ins.Show(key, GetRolePoint(target ?? user, point));
    }

    /// <summary>Numbers below 100 are points on the fighter's body, the others belong to his whole team.</summary>
    private SceneObject GetRolePoint(FieldRole role, string point)
    {
        int number = PubUtils.ToInt(point);
        return number < 100 ? role.roleModControl.Point(number) : teams[(int)role.side].Point(number);
    }

    private void Shoot(BulletFired shot)
    {
        if (Of(shot.User) is not { } user || Of(shot.Target) is not { } target || shot.Bullet is not [{ Length: > 0 } from, .., { Length: > 0 } key])
            return;
        if (FieldEffects.Ins.Show(key, effectBox, isHeld: true) is not { } bullet) return;
        bullet.Scale = user.roleObject.Scale;
        var goal = shot.Bullet.Length > 2 ? GetRolePoint(target, shot.Bullet[1]) : target.roleModControl.Point((int)BodyPoint.Chest);
        (bullet.Get<BulletControl>() ?? bullet.Add<BulletControl>()).CheckUseBezier(GetRolePoint(user, from).WorldPosition,
            goal.WorldPosition, shot.Ms / 1000.0);
    }

    private void ChangeHp(HpChanged change)
    {
        if (Of(change.Fighter) is not { } role) return;
        if (change.Figure is { } figure) role.blood?.OnDoFigure(figure, change.Value);
        // Hits on a fighter who is already dead don't count as damage.
        if (change is { Value: < 0, Skill: not null, Fighter.isDead: false }) battleUIExt?.AddHurt(-change.Value);
    }

    private void Strike(WasHit struck)
    {
        if (Of(struck.Fighter) is not { } role) return;
        role.roleSkinControl.OnBeHit();
        role.roleModControl.OnBeAttack();
        if (struck.Hurt != HurtType.Crt) return;
        BattleCameraControl.onShock(.35f);
        SoundManager.inst.Play(_eSoundLayer.Effect, "sfx_crit");
    }

    private void BeginBuff(BuffNode buff)
    {
        if (Of(buff.carrier) is not { } role) return;
        role.blood?.OnDoBuffShow(buff.buffInfo);
        CreateEffect(buff.buffInfo.EffStart, role, role);
        foreach (string[] effect in buff.buffInfo.EffLoop ?? [])
            if (effect is [{ Length: > 0 } point, .., { Length: > 0 } key])
                role.Hold(buff, FieldEffects.Ins.Show(key, GetRolePoint(role, point), isHeld: true));
    }

    private void EndBuff(BuffEnded ended)
    {
        if (Of(ended.Buff.carrier) is not { } role) return;
        role.Release(ended.Buff);
        if (!role.isDead) CreateEffect(ended.Buff.buffInfo.EffEnd, role, role);
    }

    private void Revive(Revived revived)
    {
        if (Of(revived.Fighter) is not { } role) return;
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
        if (target != null && target != user) TurnTo(user, LookRotation(target.Anchor.WorldPosition - user.Anchor.WorldPosition), seconds);
    }

    private static Quaternion LookRotation(Vector3 way) => Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(way.X, way.Z));

    private static void TurnTo(FieldRole role, Quaternion to, double seconds)
    {
        // The rotation is registered under the role: the tweens that move the anchor are registered under the anchor, and must keep running.
        var anchor = role.Anchor;
        var from = anchor.WorldRotation;
        Tween.KillAll(role);
        Tween.Run(0, 1, seconds, k => anchor.WorldRotation = Quaternion.Slerp(from, to, k)).On(role);
    }
}
