/*
 * Turns the events of a running fight into a readable log. The constructor introduces the fighters
 * already present and subscribes to the fight; from then on LineOf translates each published
 * event, and events without a text are dropped. Of does the whole job: it attaches the description
 * before it starts the fight, because earlier events can't be recovered, and adds the reported
 * problems at the end.
 */
using System.Globalization;
using System.Text;

namespace Toybox.Battle;

/// <summary>Describes a fight as text, line by line, for people who write skills.</summary>
public sealed class FightText
{
    private readonly StringBuilder text = new();
    private readonly Fight fight;

    /// <summary>Describes the fight from now on.</summary>
    public FightText(Fight fight)
    {
        this.fight = fight;
        foreach (var fighter in fight.rolesProp) Introduce(fighter);
        fight.Happened += battleEvent =>
        {
            // LineOf runs before the append, so what it writes itself for a new wave lands in the
            // right place.
            if (LineOf(battleEvent) is { } line) text.Append(line).Append('\n');
        };
    }

    public override string ToString() => text.ToString();

    /// <summary>The whole fight.</summary>
    /// <param name="withSteps">Also every step of the rules: which result was tried, and which condition failed.</param>
    public static string Of(Fight fight, bool withSteps = false)
    {
        var description = new FightText(fight);
        var text = description.text;
        // Steps go into the same builder as the events, so each stands, indented, between the
        // event lines it was logged between.
        if (withSteps) fight.StepLog = step => text.Append("    ").Append(step).Append('\n');
        fight.Start();
        fight.RunToEnd();
        foreach (string problem in fight.Problems) text.Append("! ").Append(problem).Append('\n');
        return description.ToString();
    }

    /// <summary>Adds a line with the fighter's name, stats and skills.</summary>
    private void Introduce(BattleProperties f) => text
        .Append(CultureInfo.InvariantCulture,
            $"{f}  {f.Name}  level {f.level}  row {f.Row + 1}  attack {f[PropType.Atk]:0}  health {f[PropType.Hp]:0}  ")
        .Append(CultureInfo.InvariantCulture, $"defence {f[PropType.Def]:0}  speed {f[PropType.Speed]:0}  skills ")
        .AppendJoin(", ", f.skill.Select(skill => $"{skill.Info.id} {skill.Info.name}".TrimEnd())).Append('\n');

    /// <summary>The line for an event; null for events that aren't described.</summary>
    private string? LineOf(BattleEvent battleEvent)
    {
        switch (battleEvent)
        {
            case RoundBegan e: return $"round {e.Round} of {e.MaxRound}: {string.Join(", ", e.Order)}";
            case TurnPassed e: return Turn($"{e.Actor} can't act");
            // The amount is the full value of the hit, while the health is already limited: 500
            // damage to a fighter with 100 left reads "500 damage" and "has 0".
            case HpChanged e: return Turn($"{CauseOf(e)}  {AmountOf(e)}  {e.Fighter} has {Round(e.Hp)} of {Round(e.MaxHp)}");
            case WordShown { Word: WordStatus.Immune } e: return Turn($"{e.Fighter} is immune");
            // A skill that has targets gets no line here; its effects appear through their own
            // events.
            case SkillBegan { Targets.Count: 0 } e: return Turn($"{e.User}  skill {e.Skill.id}  finds no target");
            case BuffBegan e: return Turn($"{e.Buff.carrier} gets {Name(e.Buff.buffInfo)}{(e.Buff.sponsor is { } by ? $" from {by}" : "")}");
            case BuffChanged e:
                string stacks = e.Buff.overlayCount > 1 ? $", {e.Buff.overlayCount} stacks" : "";
                return Turn($"{e.Buff.carrier} gets {Name(e.Buff.buffInfo)} again{stacks}");
            case BuffEnded { Again: false } e: return Turn($"{e.Buff.carrier} loses {Name(e.Buff.buffInfo)}");
            case BuffRefused e: return Turn($"{e.Fighter} resists {Name(e.Buff)}");
            case Died e: return Turn($"{e.Fighter} dies");
            case Revived e: return Turn($"{e.Fighter} is revived with {Round(e.Hp)}");
            case WaveBegan e: // More than one line.
                text.Append(CultureInfo.InvariantCulture, $"wave {e.Wave} of {fight.maxWave}\n");
                foreach (var fighter in e.Fighters) Introduce(fighter);
                return null;
            case FightEnded { Result: var result }: return $"own side {(result.IsWin ? "wins" : "loses")} after {result.Turns} turns";
            default: return null;
        }
    }

    /// <summary>
    /// The turn is read when the line is built, so events must be described as they happen, not
    /// collected for later.
    /// </summary>
    private string Turn(string rest) => $"turn {fight.Turn}  {rest}";

    private static string CauseOf(HpChanged e)
    {
        string fighters = e.By is null ? $"{e.Fighter}" : $"{e.By} -> {e.Fighter}";
        // An event without a skill reads as "buff". That includes the extra damage of a skill's
        // hit, which is published without its skill.
        return fighters + (e.Skill is null ? "  buff" : $"  skill {e.Skill.id}");
    }

    /// <summary>
    /// A miss is checked first, whatever its value. Damage is negative, so -120.4 becomes "120
    /// damage"; 0 also counts as damage, and critical healing isn't marked.
    /// </summary>
    private static string AmountOf(HpChanged e) => e.NumberKind switch
    {
        WordStatus.Avd => "missed",
        WordStatus.HurtCrt => $"{Round(-e.Value)} damage, critical",
        _ => e.Value > 0 ? $"{Round(e.Value)} healing" : $"{Round(-e.Value)} damage",
    };

    /// <summary>
    /// Without a name only "buff" and the id remain, with no space at the end.
    /// </summary>
    private static string Name(BuffInfo buff) => $"buff {buff.Id} {buff.name}".TrimEnd();

    /// <summary>Adding 0 turns -0, which would be written with its sign, into 0.</summary>
    private static string Round(float value) => (MathF.Round(value) + 0f).ToString("0", CultureInfo.InvariantCulture);
}
