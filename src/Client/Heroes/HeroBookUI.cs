using Toybox.Client;

namespace Main;

/// <summary>The hero book (图鉴): shows any hero of the game, as he is now or fully grown.</summary>
public partial class HeroBookUI
{
    /// <summary>The level and the rank of a fully grown hero.</summary>
    private const int FullLevel = 255, FullRank = 6;

    public List<HttpRoleInfo> m_rolesList = [];
    /// <summary>The position of the shown hero in <see cref="m_rolesList"/>.</summary>
    public int curSelectID;
    /// <summary>The hero as shown, so possibly with more stars and levels than he has.</summary>
    public RoleInfo m_roleInfo = null!;
    /// <summary>The picture of the hero's model.</summary>
    public RenderImage? m_renderImage;

    /// <summary>How many stars the fully grown hero is shown with; 0 when the hero is shown as he is now.</summary>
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

    // The tabs: the hero as he is now, and fully grown with 10 and with 15 stars.
    public void oriTagBtnOnClick() => Select(m_oriTagBtn, stars: 0);
    public void levelTagBtnOnClick() => Select(m_levelTagBtn, stars: 10);
    public void starTagBtnOnClick() => Select(m_starTagBtn, stars: 15);

    public void leftBtnOnClick() => ShowNeighbour(step: -1);
    public void rightBtnOnClick() => ShowNeighbour(step: 1);

    public void initUI()
    {
        var hero = m_rolesList[curSelectID].clone();
        if (grownStars > 0) (hero.level, hero.advance, hero.star) = (FullLevel, FullRank, grownStars);
        bool isSameHero = m_roleInfo?.m_roleID == hero.heroId;
        m_roleInfo = new(hero);
        var row = m_roleInfo.cfg;
        if (!isSameHero) createModel(row).Forget("the model of a hero");

        // The backgrounds begin with camp 1.
        m_bgState.selectedIndex = (int)row.Camp - 1;
        new HeroBanner(m_raceCell, m_heroName, m_heroQua, m_starRoot).Show(m_roleInfo);
        new StatTexts(m_HPText, m_atkText, m_defText, m_spdText).Show(m_roleInfo, countsUp: isSameHero);
        m_heroCEText.ShowNumber(m_roleInfo.roleCE, countsUp: isSameHero);
        m_levelText.ShowNumber(m_roleInfo.m_level);
        // A fully grown hero has a higher level than his stars allow, so no limit is shown.
        m_lvLimitText.text = m_roleInfo.m_level > m_roleInfo.starCfg.lv ? "" : $"/{m_roleInfo.starCfg.lv}";
        m_heroDesc.text = HeroBanner.Description(row);
        m_rankLine.setRank(m_roleInfo.m_rank);
        m_skillRoot.init(m_roleInfo);
        bool isOwned = NetworkMgr.inst.m_httpRoleInfo?.Exists(owned => owned.heroId == row.id) == true;
        m_owned.SelectedPage = isOwned ? "yes" : "no";
    }

    public async Task createModel(RoleProperties cfg) => m_renderImage = await HeroModel.Show(cfg, m_actorRoot, m_actorBtn);

    private void Select(mButton chosenTab, int stars)
    {
        grownStars = stars;
        mButton[] tabs = [m_oriTagBtn, m_levelTagBtn, m_starTagBtn];
        foreach (var tab in tabs) tab.m_selectState.selectedIndex = tab == chosenTab ? 1 : 0;
        initUI();
    }

    /// <param name="step">1 for the next hero, -1 for the previous one.</param>
    private void ShowNeighbour(int step)
    {
        curSelectID = HeroRing.Next(m_rolesList, curSelectID, step);
        initUI();
    }
}
