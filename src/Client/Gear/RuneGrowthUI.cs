using Toybox.Client;

namespace Main;

/// <summary>
/// The growth screen for one rune (法宝). Its pages are merging (合成), tempering (淬炼) and remaking (重铸). In the names of buttons and of
/// their handlers, "upstar" means merging, and "uprank" means tempering.
/// </summary>
public partial class RuneGrowthUI
{
    /// <summary>The pages of the layout.</summary>
    private const int MergePage = 0, TemperPage = 1, RemakePage = 2;

    public HttpRuneInfo m_runeInfo = null!;
    public RuneInfoCfg m_cfg = null!;

    private static NetworkMgr Player => NetworkMgr.inst;

    public override void onStart()
    {
        m_backBtn.onClick.Add(backBtnOnClick);
        m_exchangeBtn.onClick.Add(exchangeBtnOnClick);
        m_upstarTagBtn.onClick.Add(upstarTagBtnOnClick);
        m_uprankTagBtn.onClick.Add(uprankTagBtnOnClick);
        m_remakeTagBtn.onClick.Add(remakeTagBtnOnClick);
        m_runeList.FillRow = renderRuneList;
        m_runeList.SelectionLimit = GearRules.RunesForMerge;
        m_runeList.RowTapped.Add(mergeListItemOnClick);
        m_okSelectBtn.onClick.Add(okSelectBtnOnClick);
        m_mergeBtn.onClick.Add(mergeBtnOnClick);
        m_uprankBtn.onClick.Add(uprankBtnOnClick);
        m_remakeBtn.onClick.Add(remakeBtnOnClick);
        m_saveBtn.onClick.Add(saveBtnOnClick);
    }

    public void onOpened(HttpRuneInfo rune)
    {
        m_runeInfo = rune;
        // These two tabs only show whether their features are locked.
        m_upstarTagBtn.m_rednewState.selectedIndex = UsefulStuff.checkTagState((int)E_SYSTEM_TYPE.RuneMerge, isRed: 0);
        m_remakeTagBtn.m_rednewState.selectedIndex = UsefulStuff.checkTagState((int)E_SYSTEM_TYPE.RuneRemake, isRed: 0);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_ALL_RUNE, this, initUI);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_RUNE_SINGLE, this, initUI);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_RES, this, refreshRes);
        // The player can buy missing items in a screen above this one.
        EventMgr.Ins.On(E_HttpEvent.REFRESH_ITEMS, this, ShowCosts);
        EventMgr.Ins.On(E_UIEvent.Exchange_Rune, this, exchangeRune);
        Effects.Play("Eff_FuWenBackground", m_vfxBg, host: null).Forget();
        PubUtils.OpenMaxDialog(this);
        upstarTagBtnOnClick();
        initUI();
    }

    public void initUI() => exchangeRune(m_runeInfo.id);

    /// <summary>Shows the rune with this id. Closes the screen if the player no longer has the rune.</summary>
    public void exchangeRune(object? uid)
    {
        if (!Player.m_httpRuneInfoDic!.TryGetValue($"{uid}", out var rune))
        {
            close();
            return;
        }
        m_runeInfo = rune;
        setBaseInfo();
        setMergeList();
        ShowBeforeAndAfter();
        ShowCosts();
    }

    public void setBaseInfo()
    {
        m_cfg = CfgMgr.inst.runeInfoCfg.getItem(m_runeInfo.runeId);
        m_targetRune.Url = UsefulStuff.toKitUrl(m_cfg.icon);
        m_rName.text = m_cfg.name;
    }

    public void refreshRes() => GrowthScreens.ShowMoney(m_goldRes, m_gemRes);

    public void upstarTagBtnOnClick() => SelectTab(MergePage, E_SYSTEM_TYPE.RuneMerge);
    public void uprankTagBtnOnClick() => SelectTab(TemperPage, E_SYSTEM_TYPE.RuneUpgrade);
    public void remakeTagBtnOnClick() => SelectTab(RemakePage, E_SYSTEM_TYPE.RuneRemake);
    public void backBtnOnClick() => close();

    /// <summary>Opens the list of all runes. The chosen one arrives with the event <c>Exchange_Rune</c>.</summary>
    public void exchangeBtnOnClick()
    {
        const int firstRuneSlot = SelectEquipUI.EquipSlots + 1;
        UIMgr.Ins.OpenView<SelectEquipUI>(static picker => picker.onOpened(firstRuneSlot, hero: null));
    }

    private void SelectTab(int page, E_SYSTEM_TYPE feature)
    {
        // Only a check: if the feature is locked, tryOpen tells the player why.
        if (!UsefulStuff.tryOpen((int)feature)) return;
        GrowthScreens.SelectTab(m_growthState, page, m_upstarTagBtn, m_uprankTagBtn, m_remakeTagBtn);
        if (page != MergePage) ShowBeforeAndAfter();
    }

    private void ShowCosts()
    {
        int canTemper = UsefulStuff.checkRuneGrowth(m_runeInfo.id) ? 1 : 0;
        m_uprankTagBtn.m_rednewState.selectedIndex = UsefulStuff.checkTagState((int)E_SYSTEM_TYPE.RuneUpgrade, canTemper);
        setMergeRoot();
        setUprankCost();
        setRemakeCost();
        refreshRes();
    }

    /// <summary>An item and how many of it are needed. The default value, without an item, costs nothing.</summary>
    private readonly record struct Cost(int Item, int Count)
    {
        public static Cost[] AllOf((int Item, int Count)[] costs) => Array.ConvertAll(costs, static cost => new Cost(cost.Item, cost.Count));

        /// <summary>Whether the player can pay. If not, a window shows where to get the item.</summary>
        public bool Check() => GrowthScreens.CheckCost(Item, Count);

        public void Show(resNeed line)
        {
            line.visible = Item > 0;
            if (Item == 0) return;
            line.m_icon.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(Item).icon);
            line.m_title.text = NumberTexts.CostText(Player.getItemCount(Item), Count);
        }
    }
}
