using Toybox.Client;

namespace Main;

/// <summary>Chooses the talent for an empty slot: first the recommended ones, then all others.</summary>
public partial class TalentStudyUI
{
    private const int Recommended = 0, Others = 1, Columns = 4;
    private const float FirstRowHeight = 200, RowHeight = 175;

    public RoleInfo m_roleInfo = null!;
    public int m_pos, m_talentID;
    public List<int> helpIDs = [], otherIDs = [];

    private HttpRoleInfo Hero => m_roleInfo.m_httpInfo!;

    public void onOpened(RoleInfo hero, int pos)
    {
        (m_roleInfo, m_pos) = (hero, pos);
        m_dialog.Init();
        m_dialog.onClose = close;
        m_studyBtn.onClick.Add(studyBtnOnClick);
        helpIDs = [.. hero.cfg.talent_help.Split(':', StringSplitOptions.RemoveEmptyEntries).Select(PubUtils.ToInt)];
        otherIDs = [.. Enumerable.Range(1, TalentRules.LastTalent).Except(helpIDs)];
        m_talentList.FillRow = studyListRender;
        m_talentList.numItems = 2;
        Choose([.. helpIDs, .. otherIDs]);
    }

    /// <summary>Selects the first talent whose book the player owns, because that may be why a red dot led here.</summary>
    private void Choose(List<int> talents)
    {
        int talent = talents.Find(IsAtHand) is > 0 and var taught ? taught : talents[0];
        int list = helpIDs.Contains(talent) ? Recommended : Others, place = Talents(list).IndexOf(talent);
        Grid(list).selectedIndex = place;
        listItemOnClick(list);
        m_talentList.ScrollToItem(list);
        m_talentList.scrollPane!.ScrollIntoView(
            SkiaSharp.SKRect.Create(0, m_talentList.ChildAt(list).y + place / Columns * RowHeight, m_talentList.width, FirstRowHeight));
    }

    public void listItemOnClick(int list)
    {
        Grid(list == Recommended ? Others : Recommended).DeselectAll();
        refreshSelect(Talents(list)[Grid(list).selectedIndex]);
    }

    public void refreshSelect(int talentID)
    {
        m_talentID = talentID;
        m_talentLine.init(talentID);
        m_costName.text = UsefulStuff.toItemCfg(BookOf(talentID)).name;
        m_costCount.text = NumberTexts.OwnedAndNeeded(BookOf(talentID), 1);
        m_costItem.m_tIcon.m_icon.Url = UsefulStuff.toKitUrl(talentCell.SkillOf(talentID).icon);
    }

    public async Task studyBtnOnClick()
    {
        if (NetworkMgr.inst.getItemCount(BookOf(m_talentID)) <= 0) UIMgr.Ins.showToast("道具不足");
        else if (await NetworkMgr.inst.studyHeroTalent(Hero.id, m_pos, m_talentID)) close();
    }

    private void studyListRender(int list, UiObject item)
    {
        var section = (talentList)item;
        var talents = Talents(list);
        section.m_kind.selectedIndex = list;
        section.height = FirstRowHeight + RowHeight * ((talents.Count + Columns - 1) / Columns - 1);
        section.m_talentList.Show<talentSelect, int>(talents, ShowChoice);
        section.m_talentList.RowTapped.Set(() => listItemOnClick(list));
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
    private bool IsAtHand(int talent) => !IsKnown(talent) && NetworkMgr.inst.getItemCount(BookOf(talent)) > 0;

    private List<int> Talents(int list) => list == Recommended ? helpIDs : otherIDs;

    private UiList Grid(int list) => ((talentList)m_talentList.ChildAt(list)).m_talentList;

    private static int BookOf(int talent) => CfgMgr.inst.runeSkillCfg.getItem(talent).itemId;
}
