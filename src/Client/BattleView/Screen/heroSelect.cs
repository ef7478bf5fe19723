using Toybox.Client;

namespace Main;

/// <summary>One row of the player's heroes, from which up to five are picked for a fight.</summary>
public partial class heroSelect
{
    private const int LeastRows = 7;

    public HeroPicker Picker { get; private set; } = null!;

    /// <summary>The line-up by position; the empty text for nobody.</summary>
    public string[] selectUids => Picker.selectUids;

    private UiButton[] Races => [m_race0, m_race1, m_race2, m_race3, m_race4];

    public override void onStart()
    {
        base.onStart();
        Picker = new(m_herolist1, LeastRows);
        for (int i = 0; i < Races.Length; i++)
        {
            int race = i;
            Races[i].onClick.Add(() => chooseRace(race));
        }
    }

    /// <param name="camp">Only this camp may fight; 0 for all.</param>
    public void init(IBattleRoster? roster, int camp)
    {
        Picker.Roster = roster;
        m_chooseRace.touchable = camp == 0;
        chooseRace(camp);
    }

    public void setFormation(IReadOnlyList<string> uids) => Picker.setFormation(uids);

    /// <summary>Picks the strongest, and puts guards first and supports last.</summary>
    public void oneKeyHeros(int camp) => setFormation([.. Picker.Strongest(camp).OrderBy(PlaceOfJob).Select(static hero => hero.id)]);

    /// <summary>Shows the heroes of a camp, or all with 0.</summary>
    public void chooseRace(int race)
    {
        for (int i = 0; i < Races.Length; i++) Races[i].selected = i == race;
        Picker.chooseRace(race);
    }

    private static int PlaceOfJob(HttpRoleInfo hero) =>
        UsefulStuff.toRoleCfg(hero.heroId).Type switch { RoleType.守卫 => 0, RoleType.战士 => 1, RoleType.法师 => 2, _ => 3 };
}
