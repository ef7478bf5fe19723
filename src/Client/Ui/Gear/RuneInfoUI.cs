using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>Explains a rune, with buttons for its possible actions.</summary>
public partial class RuneInfoUI
{
    // Runes up to this quality grow by merging, the others by upgrading. A rune's id is its quality.
    private const int LastMergedQuality = 3;

    public HttpRuneInfo? m_runeInfo;
    public RoleInfo? m_roleinfo;

    public void onOpened(HttpRuneInfo rune)
    {
        // Adding the same method again, at the next opening, has no effect.
        m_block.onClick.Add(close);
        m_closeBtn.onClick.Add(closeBtnOnClick);
        m_unwieldBtn.onClick.Add(unwieldBtnOnClick);
        m_growthBtn.onClick.Add(growthBtnOnClick);
        m_replaceBtn.onClick.Add(replaceBtnOnClick);
        m_runeInfo = rune;
        m_roleinfo = Wearers.Find(rune.heroId);
        m_unwieldBtn.visible = m_replaceBtn.visible = m_roleinfo != null;
        m_growthBtn.icon = UsefulStuff.toKitUrl(rune.runeId > LastMergedQuality ? "upgrade" : "merge");
        bool isOwned = NetworkMgr.inst.m_httpRuneInfoDic?.ContainsKey(rune.id) == true;
        // Unlike a piece of equipment, a rune only gets this dot while a hero wears it.
        m_growthBtn.m_red.visible = m_roleinfo != null && isOwned && UsefulStuff.checkRuneGrowth(rune.id);
        m_replaceBtn.m_red.visible = isOwned && UsefulStuff.checkRuneReplace(rune.id);
        setBase();
        setBaseProp();
    }

    public void setBase()
    {
        m_runeCell.init(m_runeInfo!);
        m_eName.text = CfgMgr.inst.runeInfoCfg.getItem(m_runeInfo!.runeId).name;
        m_eName.Color = QualityLook.NameColor(m_runeInfo.runeId);
        m_eType.text = "类型：法宝";
        // CE is the combat power.
        m_eCEValue.text = new RuneInfo(m_runeInfo).calCE().ToString(CultureInfo.InvariantCulture);
    }

    public void setBaseProp()
    {
        var rune = m_runeInfo!;
        if (rune.baseProp1 > 0) ShowStat(rune.baseProp1, rune.basePropValue1, m_prop1Name, m_prop1Value);
        if (rune.baseProp2 > 0) ShowStat(rune.baseProp2, rune.basePropValue2, m_prop2Name, m_prop2Value);
        m_propRoot2.visible = rune.baseProp2 > 0;
        ShowAbility(rune.baseAbility1, m_runeLine1);
        ShowAbility(rune.baseAbility2, m_runeLine2);
    }

    public void closeBtnOnClick() => close();

    public void unwieldBtnOnClick()
    {
        NetworkMgr.inst.unwieldRune(m_runeInfo!.id).Forget();
        close();
    }

    public void growthBtnOnClick()
    {
        if (!UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.RuneGrowth)) return;
        UIMgr.Ins.OpenView<RuneGrowthUI>(view => view.onOpened(m_runeInfo!));
        close();
    }

    public void replaceBtnOnClick()
    {
        // The picker counts the slots for runes after those for equipment.
        int slot = SelectEquipUI.EquipSlots + m_runeInfo!.position;
        UIMgr.Ins.OpenView<SelectEquipUI>(picker => picker.onOpened(slot, m_roleinfo));
        close();
    }

    private static void ShowStat(int stat, int number, UiText name, UiText value)
    {
        name.text = UsefulStuff.toPropCfg(stat).name;
        value.text = new PropBase(stat, number).pValueStr();
    }

    private static void ShowAbility(int ability, runeLine line)
    {
        line.visible = ability > 0;
        if (ability > 0) line.init(ability);
    }
}
