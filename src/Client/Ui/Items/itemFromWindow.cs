using Toybox.Client;

namespace Main;

/// <summary>Shows the places where an item can be won, with a button to each.</summary>
public partial class itemFromWindow
{
    private const int MaxRows = 5;
    private const float RowStep = 102, AroundRows = 332;

    public ItemCfg? m_cfg;

    public void onOpened(int itemId)
    {
        m_cfg = UsefulStuff.toItemCfg(itemId);
        // Adding the same method again, at the next opening, has no effect.
        m_closeBtn.onClick.Add(closeBtnOnClick);
        setBaseInfo();
        setJumpList();
        // The player returns here after winning some of the item elsewhere.
        EventMgr.Ins.OnceAFrame(this, setBaseInfo, E_HttpEvent.REFRESH_ITEMS);
    }

    public void setBaseInfo()
    {
        long owned = NetworkMgr.inst.getItemCount(m_cfg!.id);
        m_itemCell.init(m_cfg.id, owned);
        m_itemName.text = m_cfg.name;
        m_itemName.Color = QualityLook.NameColor(m_cfg.lv);
        m_itemDesc.text = m_cfg.des;
        m_itemCount.text = UsefulStuff.ToUnit(owned);
    }

    public void setJumpList()
    {
        // The source lists the ids of features.
        if (m_cfg!.source.Length > 0) m_jumpList.Show<jumpLine, string>(m_cfg.source.Split('|'), jumpLineRender);
        m_window.height = AroundRows + Math.Clamp(m_jumpList.numItems, 1, MaxRows) * RowStep;
        m_window.y = (height - m_window.height) / 2;
    }

    private static void jumpLineRender(jumpLine line, string feature) => line.init(PubUtils.ToInt(feature));

    public void closeBtnOnClick() => close();
}

/// <summary>One place where an item can be won.</summary>
public partial class jumpLine
{
    public SystemCfg? m_cfg;

    public void init(int systemId)
    {
        m_cfg = UsefulStuff.toSystemCfg(systemId);
        m_picture.Url = FeatureIcons.Of((E_SYSTEM_TYPE)systemId);
        m_jumpTitle.text = m_cfg.name;
        m_jumpDesc.text = m_cfg.systemDesc;
        m_jumpBtn.onClick.Set(jumpBtnOnClick);
    }

    public void jumpBtnOnClick() => UIMgr.Ins.jumpSystem(m_cfg!.id);
}
