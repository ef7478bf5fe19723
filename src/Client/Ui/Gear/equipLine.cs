using Toybox.Client;

namespace Main;

/// <summary>A row in the selection of equipment and runes. Its button puts the piece on, or selects it as material.</summary>
public partial class equipLine
{
    /// <summary>The row uses only one of these two: it shows equipment or a rune.</summary>
    public HttpEquipInfo? m_data;
    public HttpRuneInfo? m_runedata;
    /// <summary>The hero who would wear the piece; null when it is picked as material, or a rune to be upgraded.</summary>
    public RoleInfo? m_roleinfo;
    /// <summary>The slot of the rune, counted after the slots for equipment.</summary>
    public int curPos;

    /// <summary>Whether another piece can be selected. Set for rows of material.</summary>
    public Func<bool>? HasRoom;

    /// <summary>Whether the row is shown as selected material.</summary>
    public bool IsChosen
    {
        get => m_equipBtn.greyed;
        set => m_equipBtn.greyed = m_tick.visible = value;
    }

    /// <summary>Shows a piece to wear. There is always a hero here: only runes are also listed without one.</summary>
    public void init(HttpEquipInfo data, RoleInfo? roleInfo)
    {
        m_roleinfo = roleInfo;
        Show(data, buttonIcon: "equip");
        m_equipBtn.onClick.Set(equipBtnOnClick);
    }

    /// <summary>Shows a piece to use as material.</summary>
    public void initSelect(HttpEquipInfo data)
    {
        Show(data, buttonIcon: "choose");
        m_equipBtn.onClick.Set(selectBtnOnClick);
    }

    /// <summary>Shows a rune to wear; without a hero, a rune to upgrade.</summary>
    public void init(RuneInfo ri, RoleInfo? roleInfo, int pos)
    {
        (curPos, m_roleinfo, m_runedata) = (pos, roleInfo, ri.m_httpInfo);
        m_typeState.SelectedPage = "rune";
        m_runeCell.init(m_runedata);
        m_eName.text = CfgMgr.inst.runeInfoCfg.getItem(m_runedata.runeId).name;
        m_prop1.init(new(m_runedata.baseProp1, m_runedata.basePropValue1));
        m_prop2.init(new(m_runedata.baseProp2, m_runedata.basePropValue2));
        m_prop3.init(new(m_runedata.baseProp3, m_runedata.basePropValue3));
        m_ability1.initRuneSkill(m_runedata.baseAbility1);
        m_ability2.initRuneSkill(m_runedata.baseAbility2);
        m_equipBtn.icon = UsefulStuff.toKitUrl(roleInfo != null ? "equip" : "choose");
        IsChosen = false;
        m_equipBtn.onClick.Set(equipRuneBtnOnClick);
    }

    public void equipBtnOnClick() => NetworkMgr.inst.useEquip(m_data!, m_roleinfo!.m_httpInfo!.id).Forget();

    public void selectBtnOnClick()
    {
        bool hasRoom = HasRoom == null || HasRoom();
        IsChosen = !IsChosen && hasRoom;
    }

    public void equipRuneBtnOnClick()
    {
        if (m_roleinfo != null) NetworkMgr.inst.useRune(m_roleinfo.m_httpInfo!.id, m_runedata!.id, curPos - SelectEquipUI.EquipSlots).Forget();
        // The rune screen shows the chosen rune.
        else EventMgr.Ins.Send(E_UIEvent.Exchange_Rune, m_runedata!.id);
    }

    private void Show(HttpEquipInfo data, string buttonIcon)
    {
        m_data = data;
        m_typeState.SelectedPage = "equip";
        m_equipCell.init(data);
        m_equipBtn.icon = UsefulStuff.toKitUrl(buttonIcon);
        IsChosen = false;
        var piece = new EquipInfo(data);
        m_eName.text = piece.getName();
        m_prop1.init(piece.prop1);
        m_prop2.init(piece.prop2);
        m_prop3.init(piece.prop3);
    }
}
