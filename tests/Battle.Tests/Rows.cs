namespace Toybox.Battle.Tests;

/// <summary>
/// Small tables for one test, written as in a <see cref="FightScript"/>: "type=15; pre=1:0.5" is a cell for each column.
/// src/Config/Skills/README.md explains the numbers.
/// </summary>
internal sealed class Rows
{
    private readonly FightScript script = new();

    public IReadOnlyList<SkillInfo> Skills => script.Skills;
    public IReadOnlyList<ResultInfo> Results => script.Results;
    public IReadOnlyList<BuffInfo> Buffs => script.Buffs;
    public BattleTables Tables => script.Tables;

    public Rows Skill(string cells) => Read("skill " + cells);
    public Rows Result(string cells) => Read("result " + cells);
    public Rows Buff(string cells) => Read("buff " + cells);

    private Rows Read(string line)
    {
        script.Read(line);
        return this;
    }

    public static FighterBuild Fighter(string name = "", int speed = 100, int health = 1000, int attack = 100, params int[] skills) =>
        FightScript.Fighter($"name={name}; speed={speed}; health={health}; attack={attack}; skills={string.Join(':', skills)}");

    /// <summary>The fighters are given by seat, starting with seat 0.</summary>
    public Fight Fight(FighterBuild?[] own, FighterBuild?[] foes, int maxRound = 15) => Fight(own, waves: [foes], maxRound);

    public Fight Fight(FighterBuild?[] own, FighterBuild?[][] waves, int maxRound = 15) => new(new()
    {
        Tables = Tables, OwnSide = new(own, formation: 0), Waves = [.. waves.Select(wave => new LineUpOnField(wave, formation: 0))],
        MaxRound = maxRound, Seed = 1,
    });
}
