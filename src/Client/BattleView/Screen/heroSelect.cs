using Toybox.Client;

namespace Main;

/// <summary>One row of the player's heroes, from which up to five are picked for a fight.</summary>
public partial class heroSelect
{
    /// <summary>The number of cards that fit into the row.</summary>
    private const int MinRows = 7;

    private listArrow arrows = null!;

    public HeroPicker Picker { get; private set; } = null!;

    /// <summary>The ids of the heroes by position; an empty string where the position is free.</summary>
    public string[] selectUids => Picker.selectUids;

    public override void onStart()
    {
        base.onStart();
        Picker = new(m_herolist1, MinRows);
        arrows = new(m_herolist1, m_leftArrow, m_rightArrow);
        m_chooseRace.m_raceList.RowTapped.Add(chooseRaceOnClick);
    }

    /// <param name="camp">Only this camp may fight; 0 for all.</param>
    public void init(IBattleRoster? roster, int camp)
    {
        Picker.Roster = roster;
        m_chooseRace.touchable = camp == 0;
        m_chooseRace.m_raceList.selectedIndex = camp;
        chooseRaceOnClick();
    }

    public void setFormation(IReadOnlyList<string> uids)
    {
        Picker.setFormation(uids);
        arrows.onPositionChanged();
    }

    /// <summary>Picks the strongest, and puts guards first and supports last.</summary>
    /// <param name="camp">Only heroes of this camp; 0 for all.</param>
    public void oneKeyHeros(int camp) => setFormation([.. Picker.Strongest(camp).OrderBy(PlaceOfJob).Select(static hero => hero.id)]);

    public void chooseRaceOnClick()
    {
        Picker.chooseRace(m_chooseRace.m_raceList.selectedIndex);
        arrows.onPositionChanged();
    }

    /// <summary>Guard, warrior, mage, support.</summary>
    private static int PlaceOfJob(HttpRoleInfo hero) =>
        UsefulStuff.toRoleCfg(hero.heroId).Type switch { RoleType.守卫 => 0, RoleType.战士 => 1, RoleType.法师 => 2, _ => 3 };
}
