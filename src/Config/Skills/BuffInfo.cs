namespace Toybox.Config;

/// <summary>Table "GameBuffInfo": a state that a fighter carries for a while. README.md in this folder explains its cells.</summary>
public sealed class BuffInfo
{
    /// <summary>Buffs from this id on belong to one skill. Those below are shared by many, and players know them by name.</summary>
    public const int FirstOfOneSkill = 10_000;

    public int Id;
    public string name = "", des = "", notice = "";
    [Asset("image", Required = true)] public string icon = "";
    public BuffType Type;
    /// <summary>The effects that are seen when the buff begins, while it lasts, and when it ends: a point and a key each.</summary>
    public string[][]? EffStart, EffLoop, EffEnd;
    /// <summary>What happens when the fighter gets the same buff again: 0 adds a second one, 1 restarts it, n stacks it up to n.</summary>
    public int Stack;
    /// <summary>Whether it can be dispelled, and whether it ends when its carrier dies.</summary>
    public bool IsToBeClear, DieClear = true;
    /// <summary>Other buffs can count how many fighters have this one. 1: those on the side of its carrier, 2: those on both sides.</summary>
    public int IsGlobalBuff;
    // What the buff does, and what ends it: kinds, and in "Prop" the parameters of each. The properties below join the two.
    public BuffResultType[] FunctionType = [];
    public string[][] FunctionProp = [];
    public BuffInvalid[] EndCondition = [];
    public string[][] EndConditionProp = [];
    /// <summary>What happens when the buff ends, and the parameters.</summary>
    public BuffEndEvent[]? EndEvent;
    public int[]? EndEventProp;

    private CellRule<BuffResultType>[]? functions;
    private CellRule<BuffInvalid>[]? ends;

    /// <summary>A good buff that neither a dispel nor death removes.</summary>
    public bool IsBlessing => Type == BuffType.Buff && !IsToBeClear && !DieClear;

    public CellRule<BuffResultType>[] buffResults => functions ??= CellRule<BuffResultType>.Pair(FunctionType, FunctionProp);
    public CellRule<BuffInvalid>[] buffInvalids => ends ??= CellRule<BuffInvalid>.Pair(EndCondition, EndConditionProp);

    // The cells of the table, parsed when they are read.
    public string id { set => Id = SkillCells.Int(value); }
    public string type { set => Type = (BuffType)SkillCells.Int(value); }
    [Cell(SkillInfo.Effects)] public string eff_start { set => EffStart = SkillCells.Entries(value); }
    [Cell(SkillInfo.Effects)] public string eff_loop { set => EffLoop = SkillCells.Entries(value); }
    [Cell(SkillInfo.Effects)] public string eff_end { set => EffEnd = SkillCells.Entries(value); }
    public string num { set => Stack = value.Length == 0 ? 0 : SkillCells.Int(value); }
    public string istobeclear { set => IsToBeClear = value == "1"; }
    public string isGlobalBuff { set => IsGlobalBuff = SkillCells.Int(value); }
    public string die_clear { set => DieClear = value.Length == 0 || value == "1"; }
    public string function_type { set => FunctionType = SkillCells.Kinds<BuffResultType>(value); }
    public string function_pre1 { set => FunctionProp = SkillCells.Entries(value); }
    public string end_condition { set => EndCondition = SkillCells.Kinds<BuffInvalid>(value); }
    public string end_condition_pre { set => EndConditionProp = SkillCells.Entries(value); }
    public string end_event { set => EndEvent = SkillCells.KindsOrNull<BuffEndEvent>(value); }
    public string end_event_pre { set => EndEventProp = SkillCells.IntsOrNull(value, ':'); }
}
