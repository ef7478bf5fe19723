namespace Toybox.Battle;

/// <summary>Melee: all hits follow the first strike of the animation, and each delay counts from that strike.</summary>
internal sealed class MeleeSkillControl(Fight fight, SkillInfo skill, BattleProperties user, TriggerSkillNode? trigger)
    : BaseSkillControl(fight, skill, user, trigger)
{
    protected override void OnHit(int index, int now)
    {
        if (index > 0) return;
        CreateEffect(SkillEffectType.Skill, target: null);
        int offset = 0;
        for (int blow = 0; blow < skillInfo.AtkTimes; blow++)
        {
            // A hit never lands before the previous one.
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
        int at = now;
        for (int blow = 0; blow < skillInfo.AtkTimes; blow++)
        {
            at += Math.Max(0, Delay(blow));
            Add(new(at, Step.ApplyResults));
        }
    }

    protected virtual void OnSkillEffect()
    {
        foreach (var target in targets) CreateEffect(SkillEffectType.Skill, target);
    }
}

/// <summary>Magic on an area: like magic on single targets, but with only one visual effect, at the first target.</summary>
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
    /// <summary>In place of the index of a target: the bullet hits all of them.</summary>
    private const int AllTargets = -1;

    protected override bool NeedsTargets => true;
    protected override int ExtraLimit => targets.Count;

    /// <summary>The bullets that haven't arrived yet, and the strikes of the clip that have shot so far.</summary>
    private int flyingBullets, volleys;

    protected override void OnHit(int index, int now)
    {
        Fight.Note($"子弹发射");
        volleys++;
        // Some rows have their bullets in the column for the skill's own effects.
        var bullets = skillInfo.GetEffect(SkillEffectType.Bullet) ?? skillInfo.EffSkill ?? [];
        int bulletsBefore = flyingBullets;
        for (int i = 0; i < targets.Count; i++)
        {
            foreach (var bullet in bullets)
                if (bullet is { Length: > 1 } && bullet[0].Length > 0) createBullet(bullet, target: i, volley: index, now);
            if (bullets is [{ } first, ..] && IsForAll(first)) break;
        }
        if (flyingBullets > bulletsBefore) return;
        Fight.ReportProblem($"Skill {skillInfo.id} shoots nothing.");
        // The hit must land all the same.
        AddArrival(new(now, Step.BulletArrival, index, AllTargets));
    }

    private void createBullet(string[] bullet, int target, int volley, int now)
    {
        bool forAll = IsForAll(bullet);
        int flightMs = FlightMs(roleInfo, targets[target]);
        Fight.Publish(new BulletFired(roleInfo, targets[target], bullet, forAll, flightMs));
        AddArrival(new(now + flightMs, Step.BulletArrival, volley, forAll ? AllTargets : target));
    }

    private void AddArrival(Moment arrival)
    {
        flyingBullets++;
        Add(arrival);
    }

    protected override void OnBulletArrive(int volley, int target)
    {
        Fight.Note($"子弹抵达触发");
        // Results are stored and chosen by the number of the hit. For shots this number counts from 1.
        curResultTimes = volley + 1;
        if (target != AllTargets) doBaseResult(targets[target]);
        else
            foreach (var fighter in targets) doBaseResult(fighter);
        if (--flyingBullets == 0 && volleys >= skillInfo.AtkTimes) OnResultFinish();
    }

    /// <summary>Whether a bullet flies to a point of the whole side. It is written as from:to:key, and such points have numbers from 100.</summary>
    private static bool IsForAll(string[] bullet) => bullet.Length > 2 && PubUtils.ToInt(bullet[1]) >= 100;

    /// <summary>Bullets move in steps of 0.8 units every 20 ms. The distance is rounded to tenths.</summary>
    private static int FlightMs(BattleProperties from, BattleProperties to)
    {
        float tenths = MathF.Round(Vector3.Distance(from.Place, to.Place) * 10);
        int steps = (int)MathF.Ceiling(tenths / 8);
        return steps * 20;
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
            CreateEffect(SkillEffectType.Skill, target: null);
            OnBaseTrigger();
        }
    }
}
