using Toybox.Client;

namespace Main;

/// <summary>Explains an item. For a box, it also shows the possible contents.</summary>
public partial class itemWindow
{
    public rewardItem? curItemInfo;
    public ItemCfg? m_cfg;

    public void onOpened(rewardItem entry)
    {
        // Adding the same method again, at the next opening, has no effect.
        m_closeBtn.onClick.Add(closeBtnOnClick);
        curItemInfo = entry;
        // An entry without a type (0) is looked up as an item.
        bool isItem = entry.type is 0 or (int)rewardItem.RewardType.道具1;
        m_cfg = isItem ? UsefulStuff.toItemCfg(entry.id) : new();
        setBaseInfo();
        if (entry.Type == rewardItem.RewardType.礼包4)
        {
            setRewardList(entry.id, hasHeroes: false);
            return;
        }
        // The value of a chest or of shards is the id of the reward box with the possible contents.
        switch (isItem ? m_cfg.itemType : E_ItemType.None)
        {
            case E_ItemType.奖励礼包4 or E_ItemType.自选礼包5: setRewardList(m_cfg.value1, hasHeroes: false); break;
            case E_ItemType.指定英雄碎片6 or E_ItemType.随机英雄碎片7: setRewardList(m_cfg.value1, hasHeroes: true); break;
            default: m_withList.SelectedPage = "no"; break;
        }
    }

    public virtual void setBaseInfo()
    {
        var look = ItemLook.Of(curItemInfo!);
        m_itemCell.showTip = false;
        m_itemCell.init(look);
        ShowName(look.Name.Length > 0 ? look.Name : "礼包", look.Quality);
        m_itemDesc.text = look.Text;
        m_kind.title = look.KindName;
        // Player experience and the items that describe runes and equipment can't be owned.
        bool onlyDescribes = look.Id is >= ItemLook.FirstRuneTip and <= ItemLook.LastGearTip;
        bool canBeOwned = look.Kind == (int)rewardItem.RewardType.道具1 && look.Id != E_ITEM_EASY.playerExp && !onlyDescribes;
        m_countTitle.text = canBeOwned ? "拥有数量:" : "";
        m_itemCount.text = canBeOwned ? UsefulStuff.ToUnit(NetworkMgr.inst.getItemCount(look.Id)) : "";
    }

    public void closeBtnOnClick() => close();

    protected void ShowName(string name, int quality)
    {
        m_itemName.text = name;
        m_itemName.Color = QualityLook.NameColor(quality);
        m_grade.title = QualityLook.Grade(quality);
        m_grade.visible = quality > 0;
    }

    private void setRewardList(int box, bool hasHeroes)
    {
        m_withList.SelectedPage = "yes";
        m_listState.SelectedPage = hasHeroes ? "heroes" : "items";
        var list = hasHeroes ? m_heroList : m_itemList;
        // The constructor fills the list.
        _ = new heroItemListController(list, UsefulStuff.toRewardBoxCfg(box).allRewards());
        // A box within a box is explained in the same window.
        list.scrollPane!.ScrollToTop();
    }
}
