using Toybox.Client;

namespace Main;

/// <summary>Checks that every line-up in the tables can be built, and shows one of them seat by seat.</summary>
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

    public void jsonBtnOnClick()
    {
        string text = m_infoInput.text;
        if (text.Contains("检查主线", StringComparison.Ordinal))
            CheckAll("主线", CfgMgr.inst.mapCfg.cfgData.Select(static row => (row.id, row.enemy_info)));
        else if (text.Contains("检查材料", StringComparison.Ordinal))
            CheckAll("材料", JsonManager.stuffInfos.Values.SelectMany(static rows => rows).Select(static row => (row.id, row.enemy_info)));
        else
            Succeeds(text, () => ShowLineUp(CellOf(text)));
    }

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

    private void CheckAll(string table, IEnumerable<(int Id, string Cell)> rows)
    {
        foreach (var (id, cell) in rows)
            if (!Succeeds($"{table} {id}", () => CfgMgr.inst.createEnemys(cell, out _))) return;
        m_formText.text = table + "OK";
        Log.Info(m_formText.text);
    }

    /// <summary>A broken cell can cause any exception, and this tool exists to find it.</summary>
    private static bool Succeeds(string what, Action build)
    {
        try
        {
            build();
            return true;
        }
        catch (Exception e)
        {
            Log.Warning($"The line-up \"{what}\" can't be built: {e.Message}");
            UIMgr.Ins.showToast("阵容有误：" + what);
            return false;
        }
    }

    private static string CellOf(string text) =>
        text.Contains("主线:", StringComparison.Ordinal) ? CfgMgr.inst.mapCfg[PubUtils.ToInt(text.Split(':')[1])].enemy_info : text;

    private void ShowLineUp(string cell)
    {
        // Reloads the table for the next press, in case a designer has changed it.
        JsonManager.refreshEnemyJson().Forget();
        m_enemys = CfgMgr.inst.createEnemys(cell, out int row);
        int formation = CfgMgr.inst.enemyCfg[row].formation;
        int[] seats = FieldPlan.formPool[formation];

        var present = m_enemys.OfType<RoleInfo>().ToList();
        m_formText.text = $"{formation} " + string.Concat(present.Select(static enemy => JobAndName(enemy) + " "));
        m_skillText.text = string.Concat(present.Select(static enemy => ExtraSkills(enemy) + " | "));
        m_propText.text = string.Concat(present.Select(static enemy => $"ATk:{enemy.totalAtk}Hp:{enemy.totalHp} | "));
        foreach (var (index, button) in SeatButtons.Index())
            ShowSeat(button, m_enemys.ElementAtOrDefault(Array.IndexOf(seats, index + 1)));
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
