using Toybox.Client;

namespace Main;

/// <summary>
/// The list in which the player chooses the hero to whom an exclusive piece of gear gives a bonus. The close callback receives the hero's
/// row id, or null when none was chosen.
/// </summary>
public partial class SelectHeroCfgUI
{
    /// <summary>The offered heroes.</summary>
    public List<RoleProperties> roleCfgs = [];

    public override void onStart()
    {
        m_block.onClick.Add(close);
        m_closeBtn.onClick.Add(closeBtnOnClick);
        m_okBtn.onClick.Add(okBtnOnClick);
        m_heroList.RowTapped.Add(ShowChoice);
    }

    public override void onOpened()
    {
        roleCfgs =
        [
            .. GearRules.ExclusiveHeroes(CfgMgr.inst)
                .OrderByDescending(static hero => hero.Quality)
                .ThenByDescending(static hero => hero.Camp)
                .ThenByDescending(static hero => hero.id),
        ];
        initList();
    }

    /// <summary>Removes the hero who has the bonus now: choosing him again would cost something and change nothing.</summary>
    public void LeaveOut(int heroId)
    {
        roleCfgs.RemoveAll(hero => hero.id == heroId);
        initList();
    }

    public void initList()
    {
        m_heroList.FillRow = renderHeroList;
        m_heroList.numItems = roleCfgs.Count;
        ShowChoice();
    }

    public void renderHeroList(int index, UiObject go)
    {
        if (go is not heroCfgButton row) return;
        row.m_heroCell.initRole(roleCfgs[index].id);
        row.title = roleCfgs[index].name;
    }

    public void okBtnOnClick()
    {
        if (m_heroList.selectedIndex < 0) return;
        // The close callback receives "deadMsg".
        deadMsg = roleCfgs[m_heroList.selectedIndex].id;
        close();
    }

    public void closeBtnOnClick() => close();

    private void ShowChoice() => m_okBtn.greyed = m_heroList.selectedIndex < 0;
}
