using Toybox.Client;

namespace Main;

/// <summary>
/// The formation checker (阵容检查): finds line-ups of enemies in the tables that can't be built, and shows one line-up seat by seat.
/// </summary>
public partial class formTool
{
    /// <summary>The line-up that was shown last, by position.</summary>
    public RoleInfo?[] m_enemys = [];

    private UiButton[] SeatButtons => [m_heroBtn1, m_heroBtn2, m_heroBtn3, m_heroBtn4, m_heroBtn5, m_heroBtn6, m_heroBtn7, m_heroBtn8, m_heroBtn9];

    public override void onOpened()
    {
        base.onOpened();
        m_jsonBtn.onClick.Set(jsonBtnOnClick);
        m_infoInput.Submitted.Set(jsonBtnOnClick);
        m_dialog.m_closeButton.onClick.Set(closeBtnOnClick);
    }

    public void closeBtnOnClick() => close();

    /// <summary>
    /// Checks what the developer has typed: 检查主线 is the whole story, 检查材料 all material instances, and 主线:5 the fifth stage of the story.
    /// Anything else is a line-up as in the tables.
    /// </summary>
    public void jsonBtnOnClick()
    {
        string text = m_infoInput.text;
        if (text.Contains("检查主线", StringComparison.Ordinal))
            CheckAll("主线", CfgMgr.inst.mapCfg.cfgData.Select(static row => (row.id, row.enemy_info)));
        else if (text.Contains("检查材料", StringComparison.Ordinal))
            CheckAll("材料", JsonManager.stuffInfos.Values.SelectMany(static rows => rows).Select(static row => (row.id, row.enemy_info)));
        else
            TryBuild(text, () => ShowLineUp(LineUpOf(text)));
    }

    /// <summary>Shows the stats and skills of the tapped enemy.</summary>
    public void checkHeroBtnOnClick(RoleInfo data)
    {
        m_heroName.text = JobAndName(data);
        m_heroLv.text = $"等级：{data.m_level}";
        m_heroStar.text = $"星级：{data.m_star}";
        m_heroRank.text = $"阶级：{data.m_rank}";
        m_heroAtk.text = $"ATK:{data.totalAtk}";
        m_heroHp.text = $"HP:{data.totalHp}";
        m_heroDef.text = $"DEF:{data.totalDef}";
        m_heroSpd.text = $"SPD:{data.totalSpd}";
        m_heroSkills.text = ExtraSkills(data);
        m_heroBaseSkill.text = string.Concat(data.baseSkillIDs.Select(static id => $"{SkillName(id)}{id}:"));
    }

    /// <summary>Stops at the first line-up that can't be built.</summary>
    private void CheckAll(string table, IEnumerable<(int Id, string LineUp)> rows)
    {
        foreach (var (id, lineUp) in rows)
            if (!TryBuild($"{table} {id}", () => CfgMgr.inst.createEnemys(lineUp, out _))) return;
        m_formText.text = table + "OK";
        Log.Info(m_formText.text);
    }

    /// <summary>Returns false after any exception, because a wrong line-up can cause any, and this tool exists to find it.</summary>
    /// <param name="name">Names the line-up in the message.</param>
    private static bool TryBuild(string name, Action build)
    {
        try
        {
            build();
            return true;
        }
        catch (Exception e)
        {
            Log.Warning($"The line-up \"{name}\" can't be built: {e.Message}");
            UIMgr.Ins.showToast("阵容有误：" + name);
            return false;
        }
    }

    /// <summary>The text itself is a line-up, unless it names a stage of the story, such as 主线:5.</summary>
    private static string LineUpOf(string text)
    {
        if (!text.Contains("主线:", StringComparison.Ordinal)) return text;
        int stage = PubUtils.ToInt(text.Split(':')[1]);
        return CfgMgr.inst.mapCfg[stage].enemy_info;
    }

    private void ShowLineUp(string lineUp)
    {
        // Reloads the tables for the next press, in case a designer has changed them.
        JsonManager.refreshEnemyJson().Forget();
        m_enemys = CfgMgr.inst.createEnemys(lineUp, out int enemyRow);
        int formation = CfgMgr.inst.enemyCfg[enemyRow].formation;
        // The seat of each enemy, from 1.
        int[] seats = FieldPlan.formPool[formation];

        var present = m_enemys.OfType<RoleInfo>().ToList();
        m_formText.text = $"{formation} " + string.Concat(present.Select(static enemy => JobAndName(enemy) + " "));
        m_skillText.text = string.Concat(present.Select(static enemy => ExtraSkills(enemy) + " | "));
        m_propText.text = string.Concat(present.Select(static enemy => $"ATk:{enemy.totalAtk}Hp:{enemy.totalHp} | "));
        foreach (var (index, button) in SeatButtons.Index())
        {
            // -1 for an empty seat, for which there is no enemy.
            int position = Array.IndexOf(seats, index + 1);
            ShowSeat(button, m_enemys.ElementAtOrDefault(position));
        }
    }

    private void ShowSeat(UiButton button, RoleInfo? enemy)
    {
        button.title = enemy == null ? "" : $"{enemy.cfg.name}Lv.{enemy.m_level}";
        button.icon = UsefulStuff.toKitUrl(enemy?.cfg.icon);
        button.onClick.Clear();
        if (enemy != null) button.onClick.Add(() => checkHeroBtnOnClick(enemy));
    }

    private static string JobAndName(RoleInfo enemy) => $"{enemy.cfg.Type}-{enemy.cfg.name}";
    private static string ExtraSkills(RoleInfo enemy) => string.Concat(enemy.extraSkillIDs.Select(static id => SkillName(id) + ":"));
    private static string SkillName(int id) => CfgMgr.inst.skillCfg[id].name;
}
