/*
 * Decides how many parameters each kind of entry takes and what each of them must look like. The
 * ShapeOf overloads are chosen by the enum of the kind: results, conditions and buff effects are
 * looked up in dictionaries, while ends of buffs and target conditions are picked in code. A kind
 * that gains a parameter needs its shape changed here too, or correct cells no longer fit.
 */
namespace Toybox.Config;

// How the parameters in skill tables must be written.
public sealed partial class SkillChecks
{
    // The parameters that each kind of entry takes; CellShape explains the letters. Kinds that aren't here take none.
    private static readonly CellShape Nothing = new("");

    /// <summary>
    /// The number of parts selects the alternative: "1:0.5" fits sn, a third part needs sni, five
    /// parts need snisn, and four fit none. "b*" needs at least one buff.
    /// </summary>
    private static readonly Dictionary<ResultType, CellShape> ResultShapes = new()
    {
        [ResultType.Restore] = new("sn/sni/snisn"), [ResultType.PhysHurt] = new("sn/sni/snisn"),
        [ResultType.MatkHurt] = new("sn/sni/snisn"), [ResultType.Revive] = new("sn"), [ResultType.Addbuff] = new("b*"),
        [ResultType.TriggerBuff] = new("b"), [ResultType.ReleaseSkill] = new("i"), [ResultType.DispelBuff] = new("i"),
        [ResultType.DispelDebuff] = new("i"), [ResultType.DispelControl] = new("i"), [ResultType.DispelUncontrol] = new("i"),
        [ResultType.SharePhysHurt] = new("snn"), [ResultType.ShareMatkHurt] = new("snn"), [ResultType.RealHurt] = new("sn"),
        [ResultType.FirstProp] = new("sn"),
    };

    /// <summary>
    /// HitProCondition takes four parts that begin with a stat, or five that begin with a whole
    /// number and end with a job.
    /// </summary>
    private static readonly Dictionary<ResultCondition, CellShape> ConditionShapes = new()
    {
        [ResultCondition.HitProCondition] = new("shnn/ihnnj"), [ResultCondition.HitMorHpPer] = new("shn"),
        [ResultCondition.OtherResult] = new("if"), [ResultCondition.AtkTimes] = new("if"), [ResultCondition.WithBuff] = new("bi"),
        [ResultCondition.SeatRow] = new("r"),
    };

    /// <summary>
    /// CrtReduce must be negative, so 0 is a mistake as well.
    /// </summary>
    private static readonly Dictionary<BuffResultType, CellShape> BuffShapes = new()
    {
        [BuffResultType.PropUp] = new("sn"), [BuffResultType.PropDown] = new("sn"), [BuffResultType.PropCondition] = new("ssnsn"),
        [BuffResultType.BuffCondition] = new("snb*"), [BuffResultType.RowCondition] = new("rsn"),
        [BuffResultType.NumberStreng] = new("bsn"), [BuffResultType.LayerStreng] = new("bsn"), [BuffResultType.ShareHurt] = new("n"),
        [BuffResultType.OffsetHurt] = new("sn"), [BuffResultType.ImmunoHurt] = new("i"), [BuffResultType.ReboundHurt] = new("sn"),
        [BuffResultType.AttackRestore] = new("sn"), [BuffResultType.CrtReduce] = new("-"), [BuffResultType.AbsorbHurt] = new("sn"),
        [BuffResultType.ExtraHurt] = new("sn"), [BuffResultType.Infect] = new("nb"), [BuffResultType.Breed] = new("nb"),
        [BuffResultType.ReviseHp] = new("fsn"), [BuffResultType.ContinueReviseHp] = new("fsn"),
    };

    /// <summary>
    /// An unlisted kind, even a number that the enum doesn't define, gets Nothing, so a parameter
    /// there is a mistake.
    /// </summary>
    private static CellShape ShapeOf(ResultType type) => ResultShapes.GetValueOrDefault(type, Nothing);
    private static CellShape ShapeOf(ResultCondition type) => ConditionShapes.GetValueOrDefault(type, Nothing);
    private static CellShape ShapeOf(BuffResultType type) => BuffShapes.GetValueOrDefault(type, Nothing);
    /// <summary>
    /// Without a dictionary there is no fallback to Nothing: a kind other than Hits needs exactly
    /// one whole number.
    /// </summary>
    private static CellShape ShapeOf(BuffInvalid type) => type == BuffInvalid.Hits ? Hits : End;

    /// <summary>
    /// Hits takes a whole number alone, as "3", or followed by one or more numbers, as "3:0.5:0.5".
    /// </summary>
    private static readonly CellShape End = new("i"), Hits = new("i/in*"), Flag = new("f"), Id = new("b"), Lines = new("i*"), Job = new("j"),
        StatLimit = new("sfn"), StatOrder = new("sf");

    /// <summary>
    /// A filter on a stat needs a limit as third part; without isFilter the stat and the flag are
    /// enough, and a third part is a mistake.
    /// </summary>
    private static CellShape ShapeOf(ResultTargetCondition type, bool isFilter) => type switch
    {
        ResultTargetCondition.BuffId => Id,
        ResultTargetCondition.Job => Job,
        ResultTargetCondition.Prop => isFilter ? StatLimit : StatOrder,
        ResultTargetCondition.Row or ResultTargetCondition.Cloumn => Lines,
        _ => Flag,
    };
}
