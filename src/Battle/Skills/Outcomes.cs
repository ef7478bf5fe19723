namespace Toybox.Battle;

/// <summary>The record of one effect of a skill on one fighter: what was applied, and what it did.</summary>
/// <param name="sponsor">The fighter who uses the skill; null for damage by a buff that nobody gave.</param>
/// <param name="carrier">The fighter who gets the effect.</param>
public sealed class OutcomeResultInfo(BattleProperties? sponsor, BattleProperties carrier)
{
    public readonly BattleProperties? sponsor = sponsor;
    public readonly BattleProperties carrier = carrier;
    public ResultInfo? result;
    public SkillInfo? skill;
    public ResultStage stageType;
    public HurtType hurtType = HurtType.None;
    /// <summary>The change of health, negative for damage; and the additional damage from buffs, as a positive number.</summary>
    public float value, extraValue;
    public bool isKill;
    public OutcomeNode? outcomeNode;
    /// <summary>The index of an extra result in its skill's list.</summary>
    public int times;
    /// <summary>The random number that decides about control buffs: all of one effect share it. -1: not rolled yet.</summary>
    public float randomFloat = -1;

    /// <summary>The attacker's stat bonuses for this effect only.</summary>
    public readonly TempPropDic firstProp = new();
    /// <summary>The attacker's stat bonuses for the whole hit.</summary>
    internal TempPropDic tempProp = new();

    /// <summary>A stat of the attacker for this hit, with all bonuses.</summary>
    public float this[PropType type] => sponsor is null ? 0 : sponsor[type, tempProp] + firstProp[type];
}

/// <summary>The results of one hit on one fighter.</summary>
public sealed class OutcomeNode(BattleProperties sponsor, BattleProperties carrier)
{
    private readonly List<OutcomeResultInfo> startResultInfos = [], baseResultInfos = [];
    private readonly List<List<OutcomeResultInfo>> extraResultInfos = [];

    /// <summary>The attacker's stat bonuses for this hit.</summary>
    public TempPropDic tempProp = new();

    /// <summary>Whether the hit has missed, was critical and so on: the kind of its first effect.</summary>
    public HurtType BaseHurt() => baseResultInfos.Count > 0 ? baseResultInfos[0].hurtType : HurtType.None;

    /// <summary>The same for an extra result.</summary>
    /// <param name="times">The index of the extra result in its skill's list.</param>
    public HurtType ExtraHurt(int times) =>
        times < extraResultInfos.Count && extraResultInfos[times].Count > 0 ? extraResultInfos[times][0].hurtType : HurtType.None;

    /// <summary>The change of health by an effect of the hit.</summary>
    public float BaseValue(int index) => index < baseResultInfos.Count ? baseResultInfos[index].value : 0;

    /// <summary>The record of an effect. It is created on first use, with the stats of that moment.</summary>
    public OutcomeResultInfo this[ResultStage stage, int index] =>
        At(stage == ResultStage.Start ? startResultInfos : baseResultInfos, index, stage, times: 0);

    /// <summary>The same for an effect of an extra result.</summary>
    public OutcomeResultInfo Extra(int times, int index)
    {
        while (extraResultInfos.Count <= times) extraResultInfos.Add([]);
        return At(extraResultInfos[times], index, ResultStage.Other, times);
    }

    private OutcomeResultInfo At(List<OutcomeResultInfo> list, int index, ResultStage stage, int times)
    {
        while (list.Count <= index)
            list.Add(new(sponsor, carrier) { outcomeNode = this, stageType = stage, times = times, tempProp = tempProp });
        return list[index];
    }
}

/// <summary>The results of one hit of a skill on all fighters.</summary>
/// <param name="extraResults">The number of extra results that the skill has.</param>
public sealed class ResultOutcome(BattleProperties sponsor, int extraResults)
{
    private readonly OutcomeNode?[] outcomes = new OutcomeNode?[2 * FieldPlan.Positions];

    /// <summary>How often each extra result has happened in this hit.</summary>
    public readonly int[] otherResultCount = new int[extraResults];

    /// <summary>The results on one fighter, created on first use.</summary>
    public OutcomeNode this[BattleProperties carrier] => outcomes[carrier.gamingId] ??= new(sponsor, carrier);
    public OutcomeNode? Find(BattleProperties carrier) => outcomes[carrier.gamingId];
}
