using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>
/// The dialog for using several items of a stack at once. The player sets the number with a slider or, for a choice box (自选礼包), by
/// choosing the rewards.
/// </summary>
public partial class ItemBatchUI : ICostlyDialog
{
    public HttpItemInfo curItemInfo = null!;
    public ItemCfg m_cfg = null!;
    /// <summary>The rewards of a choice box.</summary>
    public List<rewardItem> m_rewards = [];

    /// <summary>For each entry of <see cref="m_rewards"/>, how many the player has chosen.</summary>
    public List<int> m_rewardCounts = [];

    /// <summary>How many boxes shall be opened, or heroes composed.</summary>
    private int Uses => (int)m_batchSlider.value;

    /// <summary>The button that must not appear under the finger that has opened the dialog.</summary>
    public UiObject CostlyButton => m_okBtn;

    public override void onStart()
    {
        m_closeBtn.onClick.Add(closeBtnOnClick);
        m_cancelBtn.onClick.Add(closeBtnOnClick);
        m_okBtn.onClick.Add(okBtnOnClick);
        m_batchSlider.ValueDragged.Add(batchSliderOnChanged);
    }

    public void onOpened(HttpItemInfo stack)
    {
        curItemInfo = stack;
        m_cfg = UsefulStuff.toItemCfg(stack.id);
        m_batchSlider.max = ItemUse.Uses(m_cfg, stack.count);
        m_batchSlider.value = m_batchSlider.max;
        batchSliderOnChanged();
        setBaseInfo();
        m_okBtn.icon = UsefulStuff.toKitUrl("useitem");
        m_listState.SelectedPage = ItemUse.IsChoice(m_cfg) ? "choice" : "slider";
        if (ItemUse.IsChoice(m_cfg)) setRewardList();
    }

    public void setBaseInfo() => ItemUse.Describe(curItemInfo, m_itemCell, m_itemName, m_itemCount, m_itemDesc, m_kind, m_grade);

    public void setRewardList()
    {
        m_rewards = UsefulStuff.toRewardBoxCfg(m_cfg.value1).allRewards();
        m_rewardCounts = m_rewards.ConvertAll(static _ => 0);
        m_itemChooseList.FillRow = renderEquipResList;
        m_itemChooseList.numItems = m_rewards.Count;
        ShowChosen();
    }

    /// <summary>Fills the cell of a reward. There is no equipment in this list, in spite of the name.</summary>
    public void renderEquipResList(int index, UiObject go)
    {
        if (go is not itemChooseCell cell) return;
        cell.init(m_rewards[index], m_rewardCounts, curItemInfo.count);
        // The cell's own handlers, which "init" has set, change its number. These change the list of counts.
        cell.m_addBtn.onClick.Add(() => addBtnOnClick(index));
        cell.m_reduceBtn.onClick.Add(() => reduceBtnOnClick(index));
        cell.Show(m_rewardCounts[index]);
    }

    public void addBtnOnClick(int index)
    {
        if (m_rewardCounts.Sum() < curItemInfo.count) m_rewardCounts[index]++;
        ShowChosen();
    }

    public void reduceBtnOnClick(int index)
    {
        if (m_rewardCounts[index] > 0) m_rewardCounts[index]--;
        ShowChosen();
    }

    public void batchSliderOnChanged()
    {
        bool isShard = ItemUse.IsShard(m_cfg);
        int shardsForHero = m_cfg.value2;
        long spentItems = isShard ? (long)Uses * shardsForHero : Uses;
        m_batchSlider.m_customTitle.text = spentItems.ToString(CultureInfo.InvariantCulture);
        m_resultText.text = isShard ? $"合成{Uses}位英雄" : $"打开{Uses}个";
    }

    public void okBtnOnClick()
    {
        // Read before the slider is gone.
        int uses = Uses;
        close();
        if (ItemUse.IsChoice(m_cfg)) NetworkMgr.inst.OpenCustomGift(m_cfg.id, m_rewardCounts.Sum(), ChosenRewards()).Forget();
        else if (ItemUse.IsBox(m_cfg)) NetworkMgr.inst.openRandGift(m_cfg.id, uses).Forget();
        else if (HeroCapacity.EnsureRoom(uses))
        {
            int shardsForHero = m_cfg.value2;
            NetworkMgr.inst.mergePuzzle(m_cfg.id, uses * shardsForHero).Forget();
        }
    }

    public void closeBtnOnClick() => close();

    /// <summary>The rewards with the chosen counts. Their "value" would be the star of a hero, and isn't sent.</summary>
    private List<rewardItem> ChosenRewards() =>
        [.. m_rewards.Zip(m_rewardCounts, static (reward, count) => new rewardItem(reward.type, reward.id, count, _value: 0))
            .Where(static reward => reward.count > 0)];

    private void ShowChosen() => m_chosenText.text = $"已选 {m_rewardCounts.Sum()}/{curItemInfo.count}";
}
