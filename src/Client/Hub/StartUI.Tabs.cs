using Toybox.Client;

namespace Main;

// The tab bar.
public partial class StartUI
{
    public enum E_Start_sBtn { Main = 0, Trial = 1, Story = 2, Hero = 3, Club = 4, Unknown = 5 }

    private const int Normal = 0, Selected = 1, Locked = 3;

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

    public void mainBtnOnClick() => ShowArea(E_Start_sBtn.Main, 1);

    public void trailBtnOnClick() => ShowArea(E_Start_sBtn.Trial, 2);

    public void storyBtnOnClick()
    {
        if (curBtnType == E_Start_sBtn.Story) return;
        curSceneID = 3;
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
        m_pageState.selectedIndex = btnType switch { E_Start_sBtn.Story => 1, E_Start_sBtn.Hero => 2, _ => 0 };
        if (btnType == E_Start_sBtn.Hero) openHero();
        HideArrows();
        for (int i = 0; i < Tabs.Length; i++)
        {
            bool selected = i == (int)btnType;
            Tabs[i].m_selectState.selectedIndex = selected ? Selected : i == (int)E_Start_sBtn.Club ? Locked : Normal;
        }
        if (btnType != E_Start_sBtn.Club) m_clubBtn.m_rednewState.selectedIndex = Locked;
    }

    private void ShowArea(E_Start_sBtn tab, int area)
    {
        if (curBtnType == tab) return;
        sm.TurnToMenu();
        if (area == 2) ResonanceRing.Fill();
        if (curSceneID == 3) curSceneID = area;
        targetArea = IsCameraIn(Area(area)) ? 0 : area;
        selectBottomBtn(tab);
    }

    private void openHero()
    {
        sm.CloseBase();
        sm.TurnToHero();
        m_heroUI.initUI();
        DialogMotions.RaiseSheet(m_heroUI);
    }

    private void HideArrows() => m_leftArrow.visible = m_rigthArrow.visible = false;
}
