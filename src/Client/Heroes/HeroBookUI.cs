using Toybox.Client;

namespace Main;

/// <summary>Browses heroes, owned or not: as they are, or fully grown.</summary>
public partial class HeroBookUI
{
    private const int FullLevel = 255, FullRank = 6;

    public List<HttpRoleInfo> m_rolesList = [];
    public int curSelectID;
    public RoleInfo m_roleInfo = null!;
    public RenderImage? m_renderImage;

    /// <summary>The stars of the fully grown hero; 0 shows him as he is.</summary>
    private int grownStars;

    public override void onStart()
    {
        m_backBtn.onClick.Add(close);
        m_leftBtn.onClick.Add(leftBtnOnClick);
        m_rightBtn.onClick.Add(rightBtnOnClick);
        m_oriTagBtn.onClick.Add(oriTagBtnOnClick);
        m_levelTagBtn.onClick.Add(levelTagBtnOnClick);
        m_starTagBtn.onClick.Add(starTagBtnOnClick);
    }

    /// <param name="index">The position of a real hero in the list, which may hold empty records too.</param>
    public void onOpened(List<HttpRoleInfo> heroes, int index)
    {
        (m_rolesList, curSelectID) = (heroes, index);
        starTagBtnOnClick();
    }

    public override void onClosed() => m_heroQua.destoryVfx();

    public void oriTagBtnOnClick() => Select(m_oriTagBtn, 0);
    public void levelTagBtnOnClick() => Select(m_levelTagBtn, 10);
    public void starTagBtnOnClick() => Select(m_starTagBtn, 15);

    public void leftBtnOnClick() => Turn(-1);
    public void rightBtnOnClick() => Turn(1);

    public void initUI()
    {
        var hero = m_rolesList[curSelectID].clone();
        if (grownStars > 0) (hero.level, hero.advance, hero.star) = (FullLevel, FullRank, grownStars);
        bool isSameRow = m_roleInfo?.m_roleID == hero.heroId;
        m_roleInfo = new(hero);
        var row = m_roleInfo.cfg;
        if (!isSameRow) createModel(row).Forget("the model of a hero");

        m_bgState.selectedIndex = (int)row.Camp - 1;
        new HeroBanner(m_raceCell, m_heroName, m_heroQua, m_starRoot).Show(m_roleInfo);
        new StatTexts(m_HPText, m_atkText, m_defText, m_spdText).Show(m_roleInfo, isSameRow);
        m_heroCEText.ShowNumber(m_roleInfo.roleCE, isSameRow);
        m_levelText.ShowNumber(m_roleInfo.m_level);
        m_lvLimitText.text = m_roleInfo.m_level > m_roleInfo.starCfg.lv ? "" : $"/{m_roleInfo.starCfg.lv}";
        m_heroDesc.text = HeroBanner.Description(row);
        m_rankLine.setRank(m_roleInfo.m_rank);
        m_skillRoot.init(m_roleInfo);
        m_owned.SelectedPage = NetworkMgr.inst.m_httpRoleInfo?.Exists(own => own.heroId == row.id) == true ? "yes" : "no";
    }

    public async Task createModel(RoleProperties cfg) => m_renderImage = await HeroModel.Show(cfg, m_actorRoot, m_actorBtn);

    private void Select(mButton chosen, int stars)
    {
        grownStars = stars;
        foreach (var tab in (mButton[])[m_oriTagBtn, m_levelTagBtn, m_starTagBtn]) tab.m_selectState.selectedIndex = tab == chosen ? 1 : 0;
        initUI();
    }

    private void Turn(int step)
    {
        curSelectID = HeroRing.Next(m_rolesList, curSelectID, step);
        initUI();
    }
}
