using Toybox.Client;

namespace Main;

/// <summary>
/// A list of heroes in two rows, to pick from or only to look at. Set the options of <see cref="Picker"/> before calling <see cref="init"/>.
/// </summary>
public partial class heroSelectDouble
{
    // A shorter list is filled with empty cards.
    private const int MinCards = 14;

    public HeroPicker Picker { get; private set; } = null!;

    /// <summary>The ids of the heroes by position; an empty string where the position is free.</summary>
    public string[] selectUids => Picker.selectUids;

    /// <summary>The picked hero, where only one can be picked.</summary>
    public HttpRoleInfo? ChosenHero => Picker.Find(selectUids[0]);

    public override void onStart()
    {
        Picker = new(m_herolist1, MinCards);
        m_chooseRace.m_raceList.RowTapped.Add(chooseRaceOnClick);
        m_herolist1.scrollPane!.Scrolled.Add(OnRefreshDir);
    }

    /// <param name="roster">The mode whose heroes are listed, with their health; null for the player's own heroes.</param>
    public void init(IBattleRoster? roster = null)
    {
        Picker.Roster = roster;
        m_chooseRace.m_raceList.selectedIndex = 0;
        chooseRaceOnClick();
    }

    public void chooseRaceOnClick()
    {
        // The first entry of the list, 0, stands for all camps. The others follow in the order of the camp numbers.
        Picker.chooseRace(m_chooseRace.m_raceList.selectedIndex);
        m_herolist1.ScrollToItem(0);
        OnRefreshDir();
    }

    public void setFormation(IReadOnlyList<string> uids) => Picker.setFormation(uids);

    /// <summary>Picks the strongest heroes of all camps (0), in order of strength.</summary>
    public string[] oneKeyHeros()
    {
        setFormation([.. Picker.Strongest(camp: 0).Select(static hero => hero.id)]);
        return selectUids;
    }

    public void OnRefreshDir() => m_turnLeft.ShowDirections(m_herolist1.scrollPane!);
}

/// <summary>The arrows that show whether a list continues to the left or to the right.</summary>
public partial class TurnArrow
{
    /// <summary>The pages are named after the place where the list stands. "None" is for a list that doesn't scroll.</summary>
    public void ShowDirections(ScrollPane pane)
    {
        bool canScroll = pane.ContentWidth > pane.ViewWidth;
        string place = pane.HorizontalShare switch { <= 0 => "Left", >= 1 => "Right", _ => "Center" };
        m_arrowStatus.SelectedPage = canScroll ? place : "None";
    }
}
