/*
 * Fills the view from one equipment record and hands the player on to other views. onOpened stores
 * the record, its wearer and an EquipInfo built from it; setSuit, setBase and setBaseProp then
 * read these fields without null checks, so they must run after it has set them. The button
 * handlers use the same fields, and each closes this view once its action has started.
 */
using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>Explains a piece of equipment, with buttons for its possible actions.</summary>
public partial class EquipInfoUI
{
    // By the type of the equipment, which counts from 1.
    private static readonly string[] Kinds = ["?", "武器", "头盔", "衣服", "鞋子"];

    public HttpEquipInfo? m_equipData;
    public EquipInfo? m_equipInfo;
    public RoleInfo? m_roleinfo;

    public void onOpened(HttpEquipInfo piece)
    {
        // Adding the same method again, at the next opening, has no effect.
        m_block.onClick.Add(close);
        m_closeBtn.onClick.Add(close);
        m_unwieldBtn.onClick.Add(unwieldBtnOnClick);
        m_growthBtn.onClick.Add(growthBtnOnClick);
        m_replaceBtn.onClick.Add(replaceBtnOnClick);
        m_equipData = piece;
        m_roleinfo = Wearers.Find(piece.heroId);
        // Without a wearer there is nothing to take off or replace, so replaceBtnOnClick can count
        // on a hero in m_roleinfo.
        m_unwieldBtn.visible = m_replaceBtn.visible = m_roleinfo != null;
        m_equipInfo = new(piece);
        // The lowest grade of equipment can't be improved.
        m_growthBtn.visible = m_equipInfo.maxStar > 1;
        // A missing dictionary gives null, which isn't true, so the piece then counts as not owned
        // and both red dots stay hidden.
        bool isOwned = NetworkMgr.inst.m_httpEquipInfoDic?.ContainsKey(piece.id) == true;
        m_growthBtn.m_red.visible = isOwned && UsefulStuff.checkEquipGrowth(piece.id);
        m_replaceBtn.m_red.visible = isOwned && UsefulStuff.checkEquipReplace(piece.id);
        setSuit();
        setBase();
        setBaseProp();
    }

    /// <summary>Names the hero for whom the piece has a bonus.</summary>
    public void setSuit()
    {
        m_suitState.SelectedPage = "yes";
        // An exclusive of 0 or less means no hero, and skips the table lookup.
        bool hasHero = m_equipData!.exclusive > 0;
        m_suitName.text = hasHero ? UsefulStuff.toRoleCfg(m_equipData.exclusive).name : "无专属英雄";
        m_suitValue.text = hasHero ? "装备基础属性提高30%" : "无专属效果";
    }

    public void setBase()
    {
        var row = m_equipInfo!.cfg;
        m_eName.text = m_equipInfo.getName();
        m_eName.Color = QualityLook.NameColor(row.lv);
        m_equipCell.init(m_equipData!);
        // Type 2 gives "头盔"; a type outside 1 to 4, such as 5, falls back to "?" instead of
        // overrunning the array.
        m_eType.text = "类型：" + Kinds[row.type is >= 1 and <= 4 ? row.type : 0];
        // CE is the combat power.
        m_eCEValue.text = m_equipInfo.calCE().ToString(CultureInfo.InvariantCulture);
        m_desc.text = row.des;
    }

    public void setBaseProp()
    {
        ShowStat(m_equipInfo!.prop1, m_prop1Root, m_prop1Name, m_prop1Value);
        ShowStat(m_equipInfo.prop2, m_prop2Root, m_prop2Name, m_prop2Value);
    }

    public void unwieldBtnOnClick()
    {
        // Not awaited, so the view closes before the server has answered.
        NetworkMgr.inst.unwieldEquip(m_equipData!).Forget();
        close();
    }

    public void growthBtnOnClick()
    {
        // While the feature is locked, this view stays open.
        if (!UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.EquipGrowth)) return;
        UIMgr.Ins.OpenView<EquipGrowthUI>(view => view.onOpened(m_equipInfo!));
        close();
    }

    public void replaceBtnOnClick()
    {
        UIMgr.Ins.OpenView<SelectEquipUI>(picker => picker.onOpened(m_equipData!.position, m_roleinfo));
        close();
    }

    private static void ShowStat(PropBase? stat, UiObject root, UiText name, UiText value)
    {
        // A piece may lack either stat; its whole line is then hidden, old texts included.
        root.visible = stat != null;
        if (stat == null) return;
        name.text = stat.pName();
        value.text = stat.pValueStr();
    }
}
