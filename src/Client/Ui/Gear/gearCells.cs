using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>A piece of equipment.</summary>
public partial class equipCell
{
    public void init(string uid) => init(NetworkMgr.inst.m_httpEquipInfoDic![uid]);

    public void init(HttpEquipInfo data) =>
        Show(UsefulStuff.toEquipCfg(data.equipmentId), data.star, data.advance, data.exclusive > 0);

    public void init(EquipCfg cfg) => Show(cfg, 0, 0, cfg.suitBox > 0);

    private void Show(EquipCfg row, int star, int rank, bool isExclusive)
    {
        m_icon.Url = UsefulStuff.toKitUrl(row.icon);
        m_quality.selectedIndex = row.lv;
        m_rankState.selectedIndex = rank;
        m_hasSuit.selectedIndex = isExclusive ? 1 : 0;
        m_starRoot.setStar(star, true);
        m_qua.visible = star > 0;
    }
}

/// <summary>A rune.</summary>
public partial class runeCell
{
    public void init(string uid) => init(NetworkMgr.inst.m_httpRuneInfoDic![uid]);

    public void init(HttpRuneInfo data)
    {
        var row = CfgMgr.inst.runeInfoCfg.getItem(data.runeId);
        m_icon.Url = UsefulStuff.toKitUrl(row.icon);
        m_quality.selectedIndex = row.id;
        m_rankState.selectedIndex = Math.Min(data.evolve, m_rankState.PageCount - 1);
        m_rank.text = data.evolve > 0 ? "+" + data.evolve.ToString(CultureInfo.InvariantCulture) : "";
        m_qua.visible = false;
    }
}

/// <summary>One ability of a rune, or of a talent.</summary>
public partial class runeLine
{
    public void init(int skillID)
    {
        var row = CfgMgr.inst.runeSkillCfg.getItem(skillID);
        m_skillCell.initRuneSkill(skillID);
        visible = true;
        initTip(row.name, row.desc);
    }

    public void initTip(string name, string desc) => (m_skillName.text, m_skillDesc.text) = (name, desc);
}

/// <summary>One stat. The line is hidden when there is none.</summary>
public partial class propLine
{
    public void init(PropBase? pb)
    {
        var row = pb == null ? null : UsefulStuff.toPropCfg(pb.propID);
        visible = row is { id: > 0 };
        if (!visible) return;
        m_proIcon.Url = UsefulStuff.toKitUrl(row!.icon);
        m_proName.text = row.name;
        m_proValue.text = pb!.pValueStr();
    }
}
