namespace Toybox.Battle;

/// <summary>Melee: all hits follow the first strike of the animation, and each delay counts from that strike.</summary>
internal sealed class MeleeSkillControl(Fight fight, SkillInfo skill, BattleProperties user, TriggerSkillNode? trigger)
    : BaseSkillControl(fight, skill, user, trigger)
{
    protected override void OnHit(int index, int now)
    {
        if (index > 0) return;
        CreateEffect(SkillEffectType.Skill, null);
        int offset = 0;
        for (int blow = 0; blow < skillInfo.AtkTimes; blow++)
        {
            offset = Math.Max(offset, Delay(blow));
            Add(new(now + offset, Step.ApplyResults));
        }
    }
}

/// <summary>Magic on single targets: each delay counts from the previous hit.</summary>
internal class SingleSkillControl(Fight fight, SkillInfo skill, BattleProperties user, TriggerSkillNode? trigger)
    : BaseSkillControl(fight, skill, user, trigger)
{
    protected override void OnHit(int index, int now)
    {
        if (index > 0) return;
        OnSkillEffect();
        for (int blow = 0; blow < skillInfo.AtkTimes; blow++) Add(new(now += Math.Max(0, Delay(blow)), Step.ApplyResults));
    }

    protected virtual void OnSkillEffect()
    {
        foreach (var target in targets) CreateEffect(SkillEffectType.Skill, target);
    }
}

/// <summary>Magic on an area: the same, but with only one effect, at the first target.</summary>
internal sealed class RangeSkillControl(Fight fight, SkillInfo skill, BattleProperties user, TriggerSkillNode? trigger)
    : SingleSkillControl(fight, skill, user, trigger)
{
    protected override bool NeedsTargets => true;
    protected override void OnSkillEffect() => CreateEffect(SkillEffectType.Skill, targets[0]);
}

/// <summary>Ranged attacks: every strike of the animation shoots at all targets, and a hit lands when its bullet arrives.</summary>
internal sealed class ShootSkillControl(Fight fight, SkillInfo skill, BattleProperties user, TriggerSkillNode? trigger)
    : BaseSkillControl(fight, skill, user, trigger)
{
    private const int AllTargets = -1;

    protected override bool NeedsTargets => true;
    protected override int ExtraLimit => targets.Count;

    private int underWay, volleys;

    protected override void OnHit(int index, int now)
    {
        Fight.Note($"子弹发射");
        volleys++;
        var bullets = skillInfo.GetEffect(SkillEffectType.Bullet) ?? skillInfo.EffSkill ?? [];
        int before = underWay;
        for (int i = 0; i < targets.Count; i++)
        {
            foreach (var bullet in bullets)
                if (bullet is { Length: > 1 } && bullet[0].Length > 0) createBullet(bullet, i, index, now);
            if (bullets is [{ } first, ..] && IsForAll(first)) break;
        }
        if (underWay > before) return;
        Fight.ReportProblem($"Skill {skillInfo.id} shoots nothing.");
        Arrive(new(now, Step.BulletArrival, index, AllTargets));
    }

    private void createBullet(string[] bullet, int target, int volley, int now)
    {
        bool forAll = IsForAll(bullet);
        int flight = FlightMs(roleInfo, targets[target]);
        Fight.Publish(new BulletFired(roleInfo, targets[target], bullet, forAll, flight));
        Arrive(new(now + flight, Step.BulletArrival, volley, forAll ? AllTargets : target));
    }

    private void Arrive(Moment arrival)
    {
        underWay++;
        Add(arrival);
    }

    protected override void OnBulletArrive(int volley, int target)
    {
        Fight.Note($"子弹抵达触发");
        // Results are stored and chosen by number, and the first volley has number 1.
        curResultTimes = volley + 1;
        if (target != AllTargets) doBaseResult(targets[target]);
        else
            foreach (var fighter in targets) doBaseResult(fighter);
        if (--underWay == 0 && volleys >= skillInfo.AtkTimes) OnResultFinish();
    }

    private static bool IsForAll(string[] bullet) => bullet.Length > 2 && PubUtils.ToInt(bullet[1]) >= 100;

    /// <summary>Bullets cover 40 units a second and move in steps of 20 ms.</summary>
    private static int FlightMs(BattleProperties from, BattleProperties to)
    {
        float way = Vector3.Distance(from.Place, to.Place);
        return (int)MathF.Ceiling(MathF.Round(way * 10) / 8) * 20;
    }
}

/// <summary>No animation: all hits land immediately.</summary>
internal sealed class NoneSkillControl(Fight fight, SkillInfo skill, BattleProperties user, TriggerSkillNode? trigger)
    : BaseSkillControl(fight, skill, user, trigger)
{
    protected override void OnStartResult()
    {
        for (int blow = 0; blow < skillInfo.AtkTimes; blow++)
        {
            CreateEffect(SkillEffectType.Skill, null);
            OnBaseTrigger();
        }
    }
}
