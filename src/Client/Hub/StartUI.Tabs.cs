using Toybox.Client;

namespace Main;

// The tab bar: the two areas of the town, the story, the heroes and the clubs.
public partial class StartUI
{
    public enum E_Start_sBtn { Main = 0, Trial = 1, Story = 2, Hero = 3, Club = 4, Unknown = 5 }

    // Pages that a tab's two controllers have: m_selectState (how the tab looks) and m_rednewState (the mark on it).
    private const string Normal = "normal", Selected = "selected", Locked = "locked";

    public E_Start_sBtn curBtnType = E_Start_sBtn.Unknown;

    // In the order of E_Start_sBtn.
    private mButton[] Tabs => [m_mainBtn, m_trailBtn, m_storyBtn, m_heroBtn, m_clubBtn];

    private void BindTabs()
    {
        m_mainBtn.onClick.Add(mainBtnOnClick);
        m_trailBtn.onClick.Add(trailBtnOnClick);
        m_storyBtn.onClick.Add(storyBtnOnClick);
        m_heroBtn.onClick.Add(heroBtnOnClick);
        m_clubBtn.onClick.Add(clubBtnOnClick);
    }

    public void mainBtnOnClick() => ShowArea(E_Start_sBtn.Main, HomeArea);

    public void trailBtnOnClick() => ShowArea(E_Start_sBtn.Trial, TrialsArea);

    public void storyBtnOnClick()
    {
        if (curBtnType == E_Start_sBtn.Story) return;
        curSceneID = StoryMap;
        sm.TurnToEarth();
        m_mapUI.InitCityTitle();
        selectBottomBtn(E_Start_sBtn.Story);
    }

    public void heroBtnOnClick()
    {
        if (curBtnType != E_Start_sBtn.Hero) selectBottomBtn(E_Start_sBtn.Hero);
    }

    /// <summary>Clubs don't exist yet; a message says so.</summary>
    public void clubBtnOnClick() => UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.Club);

    public void selectBottomBtn(E_Start_sBtn btnType)
    {
        curBtnType = btnType;
        m_pageState.SelectedPage = btnType switch { E_Start_sBtn.Story => "story", E_Start_sBtn.Hero => "heroes", _ => "town" };
        if (btnType == E_Start_sBtn.Hero) openHero();
        HideArrows();
        for (int i = 0; i < Tabs.Length; i++)
        {
            // Clubs don't exist yet.
            string unselected = i == (int)E_Start_sBtn.Club ? Locked : Normal;
            Tabs[i].m_selectState.SelectedPage = i == (int)btnType ? Selected : unselected;
        }
        if (btnType != E_Start_sBtn.Club) m_clubBtn.m_rednewState.SelectedPage = Locked;
    }

    private void ShowArea(E_Start_sBtn tab, int area)
    {
        if (curBtnType == tab) return;
        sm.TurnToMenu();
        // The ring with the player's best heroes stands among the trials.
        if (area == TrialsArea) ResonanceRing.Fill();
        // From the other area, changeScene does this when the camera arrives. It ignores the camera while the player is on the story map.
        if (curSceneID == StoryMap) curSceneID = area;
        targetArea = IsCameraIn(RestingState(area)) ? 0 : area;
        selectBottomBtn(tab);
    }

    /// <summary>Shows the player's heroes. They cover the town and the globe, so neither is drawn.</summary>
    private void openHero()
    {
        sm.CloseBase();
        sm.TurnToHero();
        m_heroUI.initUI();
        DialogMotions.RaiseSheet(m_heroUI);
    }

    /// <summary>The arrows at the edges of the town. Nothing shows them at the moment.</summary>
    private void HideArrows() => m_leftArrow.visible = m_rigthArrow.visible = false;
}
