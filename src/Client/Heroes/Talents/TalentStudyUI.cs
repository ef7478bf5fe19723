using Toybox.Client;

namespace Main;

/// <summary>
/// The dialog in which a hero learns a talent for an empty slot. Its list has two sections: the talents recommended for him, and all others.
/// </summary>
public partial class TalentStudyUI
{
    /// <summary>The sections of the list.</summary>
    private const int Recommended = 0, Others = 1;
    private const int Columns = 4;
    /// <summary>In pixels. The first row of a section includes the section's heading.</summary>
    private const float FirstRowHeight = 200, RowHeight = 175;

    public RoleInfo m_roleInfo = null!;
    /// <summary>The talent slot (1 or 2), and the selected talent.</summary>
    public int m_pos, m_talentID;
    /// <summary>The ids of the recommended talents, and of all others.</summary>
    public List<int> helpIDs = [], otherIDs = [];

    private HttpRoleInfo Hero => m_roleInfo.m_httpInfo!;

    public void onOpened(RoleInfo hero, int pos)
    {
        (m_roleInfo, m_pos) = (hero, pos);
        m_dialog.Init();
        m_dialog.onClose = close;
        // If the dialog is opened again, adding the same handler has no effect.
        m_studyBtn.onClick.Add(studyBtnOnClick);
        helpIDs = [.. hero.cfg.talent_help.Split(':', StringSplitOptions.RemoveEmptyEntries).Select(PubUtils.ToInt)];
        // These rows of the table are the first levels of all talents.
        otherIDs = [.. Enumerable.Range(1, TalentRules.LastTalent).Except(helpIDs)];
        m_talentList.FillRow = studyListRender;
        // One item for each section.
        m_talentList.numItems = 2;
        Choose([.. helpIDs, .. otherIDs]);
    }

    /// <summary>Selects the first talent whose book the player owns, because that may be why a red dot led here.</summary>
    private void Choose(List<int> talents)
    {
        int learnable = talents.Find(CanLearn);
        int talent = learnable > 0 ? learnable : talents[0];
        int section = helpIDs.Contains(talent) ? Recommended : Others;
        int place = Talents(section).IndexOf(talent);
        Grid(section).selectedIndex = place;
        listItemOnClick(section);

        // The section's heading stays in view if the talent's row fits below it. Otherwise, the list scrolls on to that row.
        m_talentList.ScrollToItem(section);
        float rowTop = m_talentList.ChildAt(section).y + place / Columns * RowHeight;
        m_talentList.scrollPane!.ScrollIntoView(SkiaSharp.SKRect.Create(0, rowTop, m_talentList.width, FirstRowHeight));
    }

    /// <summary>Called when a talent of this section has been selected.</summary>
    public void listItemOnClick(int section)
    {
        Grid(section == Recommended ? Others : Recommended).DeselectAll();
        refreshSelect(Talents(section)[Grid(section).selectedIndex]);
    }

    public void refreshSelect(int talentID)
    {
        m_talentID = talentID;
        m_talentLine.init(talentID);
        m_costName.text = UsefulStuff.toItemCfg(BookOf(talentID)).name;
        m_costCount.text = NumberTexts.OwnedAndNeeded(BookOf(talentID), needed: 1);
        m_costItem.m_tIcon.m_icon.Url = UsefulStuff.toKitUrl(talentCell.SkillOf(talentID).icon);
    }

    public async Task studyBtnOnClick()
    {
        if (NetworkMgr.inst.getItemCount(BookOf(m_talentID)) <= 0) UIMgr.Ins.showToast("道具不足");
        else if (await NetworkMgr.inst.studyHeroTalent(Hero.id, m_pos, m_talentID)) close();
    }

    private void studyListRender(int section, UiObject item)
    {
        var view = (talentList)item;
        var talents = Talents(section);
        int rows = (talents.Count + Columns - 1) / Columns;
        view.m_kind.selectedIndex = section;
        view.height = FirstRowHeight + RowHeight * (rows - 1);
        view.m_talentList.Show<talentSelect, int>(talents, ShowChoice);
        view.m_talentList.RowTapped.Set(() => listItemOnClick(section));
    }

    private void ShowChoice(talentSelect choice, int talent)
    {
        long books = NetworkMgr.inst.getItemCount(BookOf(talent));
        choice.m_cell.init(talent);
        choice.m_name.text = choice.m_cell.m_talentName.text;
        choice.m_held.visible = books > 0;
        choice.m_heldCount.text = books > 99 ? "99+" : $"{books}本";
        choice.m_hasStudy.visible = IsKnown(talent);
    }

    private bool IsKnown(int talent) => CfgMgr.inst.isSameSkill(Hero.talent_id_1, talent) || CfgMgr.inst.isSameSkill(Hero.talent_id_2, talent);
    private bool CanLearn(int talent) => !IsKnown(talent) && NetworkMgr.inst.getItemCount(BookOf(talent)) > 0;

    private List<int> Talents(int section) => section == Recommended ? helpIDs : otherIDs;

    /// <summary>The list with the talents of a section.</summary>
    private UiList Grid(int section) => ((talentList)m_talentList.ChildAt(section)).m_talentList;

    /// <summary>The item that teaches a talent.</summary>
    private static int BookOf(int talent) => CfgMgr.inst.runeSkillCfg.getItem(talent).itemId;
}
