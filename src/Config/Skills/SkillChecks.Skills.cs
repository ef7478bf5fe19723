/*
 * Finds mistakes in one skill row and passes each to Report with the table, row, column and value.
 * Check looks at the single cells first, then hands over to CheckResults for the linked results,
 * CheckAction for skills that are seen, and CheckPassive for passives. Most checks go on after a
 * mistake, so one pass can report several; a method returns early only where the later checks
 * would lack the data they need or don't apply.
 */
namespace Toybox.Config;

// Checks the rows of "RoleSkillInfo".
public sealed partial class SkillChecks
{
    /// <summary>Events that only happen in the owner's own turn, or before any fighter acts.</summary>
    private static readonly TriggerType[] InOwnTurn =
        [TriggerType.SelfSkillFinish, TriggerType.Attack, TriggerType.RoundStart, TriggerType.BattleStart,
            TriggerType.FrontStart, TriggerType.FrontAttack];

    /// <summary>Events that name fighters, at whom the passive can aim.</summary>
    private static readonly TriggerType[] NamingFighters =
        [TriggerType.Dead, TriggerType.OwnAttack, TriggerType.OnBeHurt, TriggerType.OwnCrt, TriggerType.Attack];

    /// <summary>Events that follow a hit. A passive that hits back can cause them again.</summary>
    private static readonly TriggerType[] AnsweringHits =
        [TriggerType.OwnAttack, TriggerType.OnBeHurt, TriggerType.OwnCrt, TriggerType.HpPercent];

    /// <summary>
    /// Results must already be linked to the row, because the checks read startResults, baseResults
    /// and otherResults.
    /// </summary>
    private void Check(SkillInfo row)
    {
        // An enum variable can hold any number, so undefined values have to be looked for.
        if (!Enum.IsDefined(row.Type)) Report(Skills, row.id, "type", (int)row.Type, "is not 1 to 4");
        if (!Enum.IsDefined(row.Mode)) Report(Skills, row.id, "mode", (int)row.Mode, "is not 0 to 4");
        // The second check is an else, so that an undefined formation is reported once and not
        // also as running somewhere.
        if (!Enum.IsDefined(row.Formation)) Report(Skills, row.id, "formation", (int)row.Formation, "is not 1 to 5");
        else if (row.Mode == SkillMode.无 && row.Formation != SkillFormation.原地)
            Report(Skills, row.id, "formation", (int)row.Formation, "runs somewhere, but with mode 0 nothing is seen; write 1");
        if (row.Times != 1) Report(Skills, row.id, "Times", row.Times, "must be 1");
        if (row.AtkTimes < 1) Report(Skills, row.id, "atktimes", row.AtkTimes, "is less than one hit");
        if (row.GetEffect(SkillEffectType.Start) is null) Report(Skills, row.id, "eff_chant", "", "is missing; write an empty text");

        // This comes before the return below, so passives that only give stats have their texts
        // checked too.
        CheckText(row);

        // Skills of talents, runes and sets only give stats.
        if (row is { Type: SkillType.Passive, TriggerType: null, Starts: null, Bases: null, baseProp.Length: > 0 }) return;

        // One event that names fighters is enough to allow a target that refers to the trigger;
        // without events it isn't allowed.
        CheckTarget(Skills, row.id, row.target, isResult: false,
            mayMeanTrigger: row.TriggerType is { } events && Array.Exists(events, NamingFighters.Contains));
        CheckResults(row);
        if (row.Mode != SkillMode.无) CheckAction(row);
        if (row.Type == SkillType.Passive) CheckPassive(row);
        else if (row.TriggerType is not null)
            Report(Skills, row.id, "pv_condition", string.Join(':', row.TriggerType), "counts only for passives (type 4)");
    }

    /// <summary>
    /// The lists run parallel to their id cells and hold null where an id has no row, so the index
    /// of a null finds the wrong id.
    /// </summary>
    private void CheckResults(SkillInfo row)
    {
        foreach (var (column, ids, rows) in new[] { ("start_action", row.Starts, row.startResults),
            ("base_action", row.Bases, row.baseResults), ("extra_action", row.Others, row.otherResults) })
            for (int i = 0; i < rows.Count; i++)
                if (rows[i] is null) Report(Skills, row.id, column, ids![i], $"is not a row of {Results}");
        // Extra results don't count here, as they only follow base results. Unknown ids do count,
        // so they aren't reported a second time as an empty skill.
        if (row.startResults.Count + row.baseResults.Count == 0) Report(Skills, row.id, "base_action", "", "is empty, so the skill does nothing");
        // An empty target means the fighter that was hit, and at the start nobody has been hit
        // yet.
        foreach (var start in row.startResults)
            if (start is { target.Length: 0 })
                Report(Skills, row.id, "start_action", start.Id, "has no target of its own and meets nobody at the start");
        if (row.otherResults.Count == 0) return;
        // With two types in one base result, the extra results would be applied twice.
        foreach (var result in row.baseResults)
            if (result is { Effects.Length: > 1 })
                Report(Skills, row.id, "extra_action", result.Id, $"has {result.Effects.Length} types, and the extra results would follow each of them");
    }

    /// <summary>
    /// Called only when the mode shows something. A missing plan or group is accepted here, but the
    /// action itself must have a clip that hits.
    /// </summary>
    private void CheckAction(SkillInfo row)
    {
        // Lead-in, run and return. Part 2, the action itself, is checked below, because it must also hit.
        const int LeadIn = 0, Run = 1, Return = 3;
        foreach (int group in (int[])[LeadIn, Run, Return])
            if (row.newAction is { } plan && group < plan.Length && plan[group] is { } parts)
            {
                // An empty name is allowed and means no movement in this group.
                if (parts[0].Length > 0 && ClipTimes.Find(parts[0]) is null) Report(Skills, row.id, "action2", parts[0], "is no movement of a fighter");
                // The second part is a time only for the run and the return, so the lead-in is
                // left out.
                if (group != LeadIn && parts.Length > 1 && !int.TryParse(parts[1], out _))
                    Report(Skills, row.id, "action2", parts[1], "is no time in milliseconds");
            }
        // "Attack" passes with its one hit, while "Wait" exists but has none and is rejected like
        // an unknown name. Without a clip there are no hits to compare with below.
        if (ClipTimes.Find(row.ActionClip) is not { Hits.Length: > 0 } clip)
        {
            Report(Skills, row.id, "action2", row.ActionClip, "is no movement that strikes");
            return;
        }
        int delays = row.AtkDelay?.Length ?? 0;
        // Outside ranged mode the delays time the hits, so three hits need at least three delays;
        // more are accepted. The checks after this block are for shots only.
        if (row.Mode != SkillMode.远程射击)
        {
            if (delays < row.AtkTimes) Report(Skills, row.id, "atkdelay", delays, $"delays for {row.AtkTimes} hits");
            // Equal delays pass, as sorting leaves them in place: 0|200|200 is accepted, 0|200|150
            // is not.
            if (row.Mode == SkillMode.近战劈砍 && row.AtkDelay is { } times && !times.SequenceEqual(times.Order()))
                Report(Skills, row.id, "atkdelay", string.Join('|', times), "doesn't ascend; all count from the strike");
            return;
        }
        // Each shot belongs to one "OnHit" of the clip, so "Shoot3" needs atktimes 3.
        if (row.AtkTimes != clip.Hits.Length)
            Report(Skills, row.id, "atktimes", row.AtkTimes, $"hits, but {row.ActionClip} shoots {clip.Hits.Length} times");
        if (row.baseResults.Count > 1)
            Report(Skills, row.id, "base_action", string.Join(':', row.Bases!), "has several results; a shot has one for all its arrows");
        // One entry with a second part is enough; a missing cell counts as no entries.
        if (!(row.GetEffect(SkillEffectType.Bullet) ?? []).Any(bullet => bullet is { Length: > 1 }))
            Report(Skills, row.id, "eff_skill", "", "names no arrow");
    }

    private void CheckPassive(SkillInfo row)
    {
        // The numbers of the events, for the messages at the end.
        string cell = string.Join(':', (row.TriggerType ?? []).Select(type => (int)type));
        if (row.TriggerType is not { } events)
        {
            Report(Skills, row.id, "pv_condition", "", "is empty, so the passive never acts");
            return;
        }
        // Each event is judged alone, so a bad one is reported even when others beside it can act.
        foreach (var type in events)
            if (!Enum.IsDefined(type) || type is TriggerType.None or TriggerType.BuffOverlay or TriggerType.AllSkillFinish)
                Report(Skills, row.id, "pv_condition", (int)type, "never lets a passive act");
        if (row.Cd != -1) Report(Skills, row.id, "cd", row.Cd, "has no effect on a passive; use pv_limt");
        // No limit at all is accepted here; whether one is needed is decided at the end.
        if (row.TriggerLimt is { Length: not 2 }) Report(Skills, row.id, "pv_limt", string.Join(':', row.TriggerLimt), "must be two numbers");

        // Only base results count as doing damage. Unknown ids are null and skipped, since
        // CheckResults has reported them.
        bool hurts = row.baseResults.Exists(result => result is not null && Array.Exists(result.Effects, effect => effect.type is
            ResultType.PhysHurt or ResultType.MatkHurt or ResultType.SharePhysHurt or ResultType.ShareMatkHurt or ResultType.RealHurt));
        // The first parameter is compared as text, so a missing one fails too.
        if (events.Contains(TriggerType.Attack) && (row.TriggerProp is not [var attack, ..] || attack is not ("1" or "2" or "3")))
            Report(Skills, row.id, "pv_condition_pre", string.Join(':', row.TriggerProp ?? []),
                "must be the type of the skill that it follows (1 to 3)");
        // The invariant culture keeps "0.3" readable whatever the machine's language. A missing
        // share isn't reported here.
        if (events.Contains(TriggerType.HpPercent) && row.TriggerProp is [var share, ..]
            && !float.TryParse(share, System.Globalization.CultureInfo.InvariantCulture, out _))
            Report(Skills, row.id, "pv_condition_pre", share, "is no share of health");
        if (events.Contains(TriggerType.FrontAttack) && row.Mode != SkillMode.无)
            Report(Skills, row.id, "mode", (int)row.Mode, "must be 0 before an own hit (13)");
        // One event outside the own turn makes a limit useful: RoundStart alone is reported,
        // RoundStart with OnBeHurt is not.
        if (row.TriggerLimt is not null && events.All(InOwnTurn.Contains))
            Report(Skills, row.id, "pv_limt", string.Join(':', row.TriggerLimt), $"never lets it act: limits forbid the own turn, and {cell} come then");
        // Here one answering event suffices. A passive that only heals when hurt passes without a
        // limit, because healing causes no new hit.
        if (row.TriggerLimt is null && hurts && events.Any(AnsweringHits.Contains))
            Report(Skills, row.id, "pv_limt", "", $"is needed: two passives that do damage on {cell} answer each other without end");
    }
}
