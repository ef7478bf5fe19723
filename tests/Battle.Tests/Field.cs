namespace Toybox.Battle.Tests;

/// <summary>
/// A field for one test, on which fighters use skills outside of any turn. First describe the rows and place the fighters; the fight is created
/// when it is first needed. Each fighter has 1000 health, 100 attack, always hits, and has a name by which the test finds him.
/// </summary>
internal sealed class Field
{
    public readonly Rows Rows = new();
    public readonly List<BattleEvent> Events = [];
    private readonly Dictionary<string, (TeamSide Side, int Seat, FighterBuild Build)> builds = [];
    private Fight? fight;

    public Fight Fight => fight ??= MakeFight();
    public BattleProperties this[string name] => Fight.rolesProp.First(fighter => fighter.Name == name);
    public float Health(string name) => MathF.Round(this[name].prop[PropType.Hp], 2);

    // Seats count from 0 to 8, row by row from the front. Jobs: 1 warrior, 2 guard, 3 support, 4 mage.
    // Health is what the fighter has left at the start; null for all of it, 0 for a dead fighter.
    public FighterBuild Own(string name, int seat, int job = 1, float? health = null) => Place(TeamSide.OwnSide, name, seat, job, health);
    public FighterBuild Foe(string name, int seat, int job = 1, float? health = null) => Place(TeamSide.OtherSide, name, seat, job, health);

    private FighterBuild Place(TeamSide side, string name, int seat, int job, float? health)
    {
        var build = Rows.Fighter(name);
        build.Job = job;
        build.Hp = health;
        builds[name] = (side, seat, build);
        return build;
    }

    public void Cast(string user, int skill)
    {
        Fight.Cast(this[user], Fight.Tables.Skill(skill)!);
        Fight.RunToEnd();
    }

    public void GiveBuff(string fighter, int buff, string? by = null) =>
        this[fighter].buffControl.AddBuff(Fight.Tables.Buff(buff)!, by is null ? null : this[by], prob: 1);

    private Fight MakeFight()
    {
        FighterBuild?[][] sides = [new FighterBuild?[FieldPlan.Seats], new FighterBuild?[FieldPlan.Seats]];
        foreach (var (side, seat, build) in builds.Values) sides[(int)side][seat] = build;
        var fight = Rows.Fight(sides[0], sides[1]);
        fight.Happened += Events.Add;
        return fight;
    }
}
