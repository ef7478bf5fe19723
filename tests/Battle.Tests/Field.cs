namespace Toybox.Battle.Tests;

/// <summary>Lets one fighter use skills on the others, outside of any turn.</summary>
internal sealed class Field
{
    public readonly Rows Rows = new();
    public readonly List<BattleEvent> Events = [];
    private readonly Dictionary<string, (TeamSide Side, int Seat, FighterBuild Build)> builds = [];
    private Fight? fight;

    public Fight Fight => fight ??= MakeFight();
    public BattleProperties this[string name] => Fight.rolesProp.First(fighter => fighter.Name == name);
    public float Health(string name) => MathF.Round(this[name].prop[PropType.Hp], 2);

    public FighterBuild Own(string name, int seat, int job = 1, float? health = null) => Place(TeamSide.OwnSide, name, seat, job, health);
    public FighterBuild Foe(string name, int seat, int job = 1, float? health = null) => Place(TeamSide.OtherSide, name, seat, job, health);

    private FighterBuild Place(TeamSide side, string name, int seat, int job, float? health)
    {
        var build = Rows.Fighter(name);
        (build.Job, build.Hp) = (job, health);
        builds[name] = (side, seat, build);
        return build;
    }

    public void Cast(string user, int skill)
    {
        Fight.Cast(this[user], Fight.Tables.Skill(skill)!);
        Fight.RunToEnd();
    }

    public void Give(string fighter, int buff, string? by = null) =>
        this[fighter].buffControl.AddBuff(Fight.Tables.Buff(buff)!, by is null ? null : this[by], null, 1);

    private Fight MakeFight()
    {
        FighterBuild?[][] sides = [new FighterBuild?[9], new FighterBuild?[9]];
        foreach (var (side, seat, build) in builds.Values) sides[(int)side][seat] = build;
        var made = Rows.Fight(sides[0], sides[1]);
        made.Happened += Events.Add;
        return made;
    }
}
