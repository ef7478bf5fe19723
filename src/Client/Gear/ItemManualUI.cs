using Toybox.Client;

namespace Main;

/// <summary>The dialog that explains an item of the bag. It can open one box, or compose one hero from shards.</summary>
public partial class ItemManualUI : ICostlyDialog
{
    public HttpItemInfo curItemInfo = null!;
    public ItemCfg m_cfg = null!;

    /// <summary>The button that must not appear under the finger that has opened the dialog.</summary>
    public UiObject CostlyButton => m_okBtn;

    public override void onStart()
    {
        m_closeBtn.onClick.Add(closeBtnOnClick);
        m_jumpBtn.onClick.Add(jumpBtnOnClick);
        m_okBtn.onClick.Add(okBtnOnClick);
    }

    public void onOpened(HttpItemInfo stack)
    {
        curItemInfo = stack;
        m_cfg = UsefulStuff.toItemCfg(stack.id);
        m_jumpBtn.visible = UsefulStuff.isNotNullCfgValue(m_cfg.source);
        setBaseInfo();
        EventMgr.Ins.OnceAFrame(this, setBaseInfo, E_HttpEvent.REFRESH_ITEMS);
        bool isUsable = ItemUse.IsBox(m_cfg) || ItemUse.IsShard(m_cfg);
        // An hourglass (小时礼包) gives gold and experience. Its description already says so.
        bool hasList = isUsable && m_cfg.itemType != E_ItemType.小时礼包3;
        m_okBtn.icon = UsefulStuff.toKitUrl(isUsable ? "useitem" : "ok");
        m_withList.SelectedPage = hasList ? "yes" : "no";
        m_listState.SelectedPage = ItemUse.IsShard(m_cfg) ? "heroes" : "items";
        if (hasList) setRewardList();
        CheckGuide();
    }

    public void setBaseInfo() => ItemUse.Describe(curItemInfo, m_itemCell, m_itemName, m_itemCount, m_itemDesc, m_kind, m_grade);

    public void setRewardList()
    {
        int rewardBox = m_cfg.value1;
        if (ItemUse.IsShard(m_cfg)) new heroListController(m_heroList).initRBox(rewardBox);
        // The constructor fills the list.
        else _ = new heroItemListController(m_itemList, UsefulStuff.toRewardBoxCfg(rewardBox).allRewards());
    }

    public void okBtnOnClick()
    {
        close();
        if (ItemUse.IsChoice(m_cfg)) UIMgr.Ins.openDialog<ItemBatchUI>(view => view.onOpened(curItemInfo));
        else if (ItemUse.IsBox(m_cfg)) NetworkMgr.inst.openRandGift(m_cfg.id, count: 1).Forget();
        else if (ItemUse.IsShard(m_cfg)) Compose();
    }

    /// <summary>Shows where the player can get more of the item.</summary>
    public void jumpBtnOnClick() => UIMgr.Ins.openFromWindow(m_cfg.id);
    public void closeBtnOnClick() => close();

    /// <summary>Composes a hero from shards.</summary>
    private void Compose()
    {
        if (!HeroCapacity.EnsureRoom(1)) return;
        int shardsForHero = m_cfg.value2;
        if (curItemInfo.count < shardsForHero) UIMgr.Ins.showToast("碎片不足");
        else NetworkMgr.inst.mergePuzzle(m_cfg.id, shardsForHero).Forget();
    }
}
