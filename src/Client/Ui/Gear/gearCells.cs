using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>The cell for a piece of equipment.</summary>
public partial class equipCell
{
    public void init(string uid) => init(NetworkMgr.inst.m_httpEquipInfoDic![uid]);

    public void init(HttpEquipInfo data) =>
        Show(UsefulStuff.toEquipCfg(data.equipmentId), data.star, data.advance, data.exclusive > 0);

    public void init(EquipCfg cfg) => Show(cfg, star: 0, rank: 0, cfg.suitBox > 0);

    private void Show(EquipCfg row, int star, int rank, bool isExclusive)
    {
        m_icon.Url = UsefulStuff.toKitUrl(row.icon);
        // The quality of equipment is called lv in the tables.
        m_quality.selectedIndex = row.lv;
        m_rankState.selectedIndex = rank;
        m_hasSuit.SelectedPage = isExclusive ? "yes" : "no";
        m_starRoot.setStar(star, isMiddle: true);
        // The dark strip behind the stars.
        m_qua.visible = star > 0;
    }
}

/// <summary>The cell for a rune.</summary>
public partial class runeCell
{
    public void init(string uid) => init(NetworkMgr.inst.m_httpRuneInfoDic![uid]);

    public void init(HttpRuneInfo data)
    {
        var row = CfgMgr.inst.runeInfoCfg.getItem(data.runeId);
        m_icon.Url = UsefulStuff.toKitUrl(row.icon);
        // A rune's id is its quality.
        m_quality.selectedIndex = row.id;
        m_rankState.selectedIndex = Math.Min(data.evolve, m_rankState.PageCount - 1);
        m_rank.text = data.evolve > 0 ? "+" + data.evolve.ToString(CultureInfo.InvariantCulture) : "";
        // The bead isn't needed: the frame already shows the quality.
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

/// <summary>One stat with its icon, name and value. The line is hidden when there is no stat.</summary>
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
