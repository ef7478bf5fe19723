using Toybox.Client;

namespace Main;

/// <summary>A cell for a hero's talent slot, or for the picture of a talent.</summary>
public partial class talentCell
{
    /// <summary>A talent gives the hero a skill, which has the talent's icon and description.</summary>
    public static SkillInfo SkillOf(int talentID) => CfgMgr.inst.skillCfg.getItem(CfgMgr.inst.runeSkillCfg.getItem(talentID).skillId);

    /// <summary>Asks whether the hero shall forget the talent of a slot, which costs an item.</summary>
    /// <param name="pos">The slot, 1 or 2.</param>
    /// <param name="forgotten">Called after the talent was forgotten.</param>
    public static void forgetBtnOnClick(HttpRoleInfo hero, int pos, Action? forgotten = null)
    {
        // Written as item:count.
        string cost = UsefulStuff.toGlobalCfg((int)E_GLOBALPAR.forgetTalentCost).parameter;
        int item = UsefulStuff.toCfgInt(cost, 0, ':'), price = UsefulStuff.toCfgInt(cost, 1, ':');
        // openFromWindow shows where the player can get an item.
        if (NetworkMgr.inst.getItemCount(item) < price) UIMgr.Ins.openFromWindow(item);
        else UIMgr.Ins.openBBWindow("是否确认遗忘天赋？（遗忘将返还天赋书）", item, price, rightCb: () => forget().Forget("forgetting a talent"));

        async Task forget()
        {
            if (await NetworkMgr.inst.forgetHeroTalent(hero.id, pos, hero.TalentIn(pos))) forgotten?.Invoke();
        }
    }

    /// <summary>Shows a hero's talent slot, 1 or 2. A tap opens the dialog for the talent, or the selection for an empty slot.</summary>
    public void init(RoleInfo roleinfo, int pos)
    {
        int talent = roleinfo.m_httpInfo!.TalentIn(pos), neededStars = CfgMgr.inst.TalentSlotStars(pos);
        init(talent);
        m_needName.SelectedPage = "yes";
        // The talent comes first: a hero who has lost stars can still forget what he learned in a slot that is locked now.
        if (talent > 0) onClick.Set(() => TalentOnClick(roleinfo, pos));
        else if (roleinfo.m_star >= neededStars) onClick.Set(() => StudyOnClick(roleinfo, pos));
        else
        {
            m_state.SelectedPage = "locked";
            m_talentName.text = $"{neededStars}星解锁";
        }
    }

    /// <summary>Shows only the talent's picture.</summary>
    public void init(int talentID)
    {
        onClick.Clear();
        m_needName.SelectedPage = "no";
        m_state.SelectedPage = talentID > 0 ? "studied" : "empty";
        m_talentName.text = "点击学习";
        if (talentID <= 0) return;
        var row = CfgMgr.inst.runeSkillCfg.getItem(talentID);
        m_talentName.text = row.name;
        m_talentIcon.Url = UsefulStuff.toKitUrl(SkillOf(talentID).icon);
        m_talentLv.ShowNumber(row.lv);
    }

    private static void StudyOnClick(RoleInfo hero, int pos) => UIMgr.Ins.openDialog<TalentStudyUI>(view => view.onOpened(hero, pos));

    private static void TalentOnClick(RoleInfo hero, int pos)
    {
        bool canRise = CfgMgr.inst.runeSkillCfg.getItem(hero.m_httpInfo!.TalentIn(pos)).nextId > 0;
        if (canRise) UIMgr.Ins.openDialog<TalentInfoUI>(view => view.onOpened(hero, pos));
        else UIMgr.Ins.openTTWindow("天赋已升至满级，是否需要遗忘", leftBtn: "遗忘", rightBtn: "取消",
            leftCb: () => forgetBtnOnClick(hero.m_httpInfo!, pos));
    }
}

/// <summary>A line with a talent's picture, name and description.</summary>
public partial class talentLine
{
    public void init(int talentID)
    {
        m_talentCell.init(talentID);
        m_talentName.text = CfgMgr.inst.runeSkillCfg.getItem(talentID).name;
        m_talentDesc.text = talentCell.SkillOf(talentID).des;
    }
}
