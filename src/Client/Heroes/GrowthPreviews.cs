using Toybox.Client;

namespace Main;

/// <summary>Asks before a hero's next rank is bought. The screen that opens this dialog adds the request to <c>m_uprankBtn</c>.</summary>
public partial class HeroUpRankPreUI : ICostlyDialog
{
    /// <summary>The button that must not appear under the finger that has opened the dialog.</summary>
    public UiObject CostlyButton => m_uprankBtn;

    public void onOpened(RoleInfo before, RoleInfo after)
    {
        m_dialog.Init();
        m_dialog.onClose = close;
        // If the dialog is opened again, adding the same handler has no effect.
        m_uprankBtn.onClick.Add(close);
        m_change.Show(before, after, countsUp: false);
        var costs = HeroStep.Of(before.m_httpInfo!).Costs;
        costCell[] cells = [m_resCell1, m_resCell2, m_resCell3];
        for (int i = 0; i < cells.Length; i++)
        {
            cells[i].visible = i < costs.Count;
            if (i < costs.Count) cells[i].init(costs[i].Item, costs[i].Count);
        }
    }
}

/// <summary>Shown after a hero has reached a new rank.</summary>
public partial class HeroUpRankUI
{
    public void onOpened(RoleInfo before, RoleInfo after)
    {
        m_title.Play(UiAnimation.Drop);
        // If the dialog is opened again, adding the same handler has no effect.
        m_okBtn.onClick.Add(close);
        m_change.Show(before, after, countsUp: true);
    }
}

/// <summary>What a new rank changes: the rank's marks, the stats, and the skill that this rank or the next one unlocks.</summary>
public partial class rankChange
{
    public void Show(RoleInfo before, RoleInfo after, bool countsUp)
    {
        m_curRank.setRank(before.m_rank);
        m_nextRank.setRank(after.m_rank);
        m_hp.Show(before.totalHp, after.totalHp, countsUp);
        m_atk.Show(before.totalAtk, after.totalAtk, countsUp);
        m_def.Show(before.totalDef, after.totalDef, countsUp);
        m_spd.Show(before.totalSpd, after.totalSpd, countsUp);

        // Ranks 1, 3 and 5 unlock the skills at position 2, 3 and 4 of the hero's row. Ranks 2 and 4 show the skill of the rank after them.
        int rank = after.m_rank, position = 2 + rank / 2;
        bool hasSkill = rank is >= 1 and <= 5 && position < after.cfg.Skill.Length;
        bool unlocksLater = rank % 2 == 0;
        m_skillState.SelectedPage = hasSkill ? "skill" : "none";
        m_skillTitle.text = hasSkill && unlocksLater ? $"{rank + 1}阶解锁" : "技能解锁";
        if (!hasSkill) return;
        var skill = CfgMgr.inst.skillCfg.getItem(after.cfg.Skill[position]);
        // With the index 0, the skill's explanation doesn't say how it grows.
        m_skillCell.init(skill.id, skillIndex: 0);
        m_skillName.text = skill.name;
        m_skillDesc.text = skill.des;
    }
}

/// <summary>Shown after a hero has gained a star.</summary>
public partial class HeroUpStarUI
{
    public void onOpened(RoleInfo before, RoleInfo after)
    {
        m_heroCell.initRole(after.m_roleID);
        m_heroCell.m_starRoot.setStar(after.m_star, isMiddle: true);
        // Here, the card's frame shows the colour of the stars instead of the quality.
        m_heroCell.m_quality.selectedIndex = UsefulStuff.starColor(after.m_star);
        m_curStar.setStar(before.m_star, isMiddle: true);
        m_nextStar.setStar(after.m_star, isMiddle: true);
        m_lvLimit.Show(before.starCfg.lv, after.starCfg.lv, countsUp: true);
        m_hp.Show(before.totalHp, after.totalHp, countsUp: true);
        m_atk.Show(before.totalAtk, after.totalAtk, countsUp: true);
        m_skillInfo.init(after);
        m_title.Play(UiAnimation.Drop);
        UiStage.Current.PlaySound("ui_star");
        showVfx().Forget("the effects of a new star");
    }

    public async Task showVfx()
    {
        // Effects are placed relative to the view, which gets its position on the canvas only in the next frame.
        await GameTask.Delay(1);
        if (IsDisposed) return;
        Celebration.Burst(m_bgVfx, "Eff_UIKuangBurst");
        // "host" would be an earlier effect to replace.
        await Effects.Play("Eff_UIWord", m_titleVfx, host: null);
        await Effects.Play("Eff_UIAwardHold", m_bgVfx, host: null);
    }
}

/// <summary>A line with one stat before and after an upgrade.</summary>
public partial class statChange
{
    /// <param name="countsUp">Whether the new value counts up from the old one.</param>
    public void Show(double before, double after, bool countsUp)
    {
        m_change.SelectedPage = (long)after == (long)before ? "none" : "rise";
        m_before.ShowNumber(before);
        // A number counts up from the value that its field shows, so the old value must be shown first.
        m_after.ShowNumber(before);
        m_after.ShowNumber(after, countsUp);
    }
}

/// <summary>An item, with the owned and the required count.</summary>
public partial class costCell
{
    public void init(int item, long need)
    {
        m_cell.init(item, need);
        // The text below the cell shows the count.
        m_cell.m_countText.text = "";
        m_countText.text = NumberTexts.OwnedAndNeeded(item, need);
    }
}
