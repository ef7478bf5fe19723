using Toybox.Client;

namespace Main;

/// <summary>
/// The two pages of the growth screen: gifts for the player's level, and rewards for heroes with many stars. The values are the indexes of the
/// pages in the layouts.
/// </summary>
public enum GrowthType { levelGift, upstar }

/// <summary>The growth screen (成长助力): gifts that the player can buy from a certain level on, and rewards for heroes with many stars.</summary>
public partial class GrowthUI
{
    /// <summary>Seconds between the appearance of one row and the next.</summary>
    private const double RowSeconds = .15;

    /// <summary>The tasks whose rewards are for heroes with many stars.</summary>
    public List<HttpTaskInfo> taskInfos = [];

    /// <summary>Whether the player has opened this screen since the game started.</summary>
    public static bool isEnterView => NetworkShop.inst.HasSeenGrowthGifts;

    private static List<ShopGoodsInfo> LevelGifts
    {
        get
        {
            var goods = NetworkShop.inst.shopDictionary.GetValueOrDefault(ShopType.Growth)?.goods ?? [];
            return [.. goods.OrderBy(static gift => gift.goodsId)];
        }
    }

    public override void onStart()
    {
        m_page.Changed.Add(OnPageChange);
        // openFromWindow shows where the player can get an item.
        m_coin.onClick.Add(static () => UIMgr.Ins.openFromWindow(E_ITEM_EASY.gold));
        m_diamond.onClick.Add(static () => UIMgr.Ins.openFromWindow(E_ITEM_EASY.gem));
    }

    public override void onOpened()
    {
        PubUtils.OpenMaxDialog(this, onClose: DoClose);
        m_coin.Init(E_ITEM_EASY.gold);
        m_diamond.Init(E_ITEM_EASY.gem);
        NetworkShop.inst.HasSeenGrowthGifts = true;
        NetworkShop.inst.On(ShopType.Growth, this, Refresh);
        NetworkShop.inst.onGoodsBuy.On(this, _ => Refresh());
        NetworkTask.inst.onRefreshRed.On(this, Refresh);
        OnPageChange();
    }

    public void DoClose() => PubUtils.CloseMaxDialog(this, close);

    /// <summary>Shows the chosen page from its top, row after row.</summary>
    public void OnPageChange()
    {
        Refresh();
        m_list.scrollPane!.ScrollToTop();
        for (int i = 0; i < m_list.ChildCount; i++)
        {
            var row = (GrowthNode)m_list.ChildAt(i);
            row.Appear(row.m_show, i * RowSeconds);
        }
    }

    /// <summary>Updates the red dots of both tabs.</summary>
    public void CheckTaskRed()
    {
        m_upStar.m_red.visible = NetworkTask.inst.IsGrowthRed();
        m_levelGift.m_red.visible = NetworkShop.inst.IsLevelGoodsRed();
    }

    private void Refresh()
    {
        m_curLv.text = $"{NetworkMgr.inst.UserLv}";
        taskInfos = NetworkTask.Sorted(NetworkTask.inst.upStarTasks);
        bool showsTasks = m_page.selectedIndex == (int)GrowthType.upstar;
        if (showsTasks) m_list.Show<GrowthNode, HttpTaskInfo>(taskInfos, static (row, task) => row.Init(task));
        else m_list.Show<GrowthNode, ShopGoodsInfo>(LevelGifts, static (row, gift) => row.Init(gift));
        CheckTaskRed();
    }
}

/// <summary>A row of the growth screen: a level gift, or a task with a reward.</summary>
public partial class GrowthNode
{
    /// <summary>The level gift as the server has sent it, and its row in the table.</summary>
    public ShopGoodsInfo netGoodsInfo = new();
    public GoodsInfo goodInfo = new();

    /// <summary>Null in the row of a level gift.</summary>
    public HttpTaskInfo? taskInfo;

    public override void onStart()
    {
        m_buy.onClick.Add(OnBuyClick);
        m_reward.onClick.Add(OnReceive);
    }

    public void Init(ShopGoodsInfo goods)
    {
        netGoodsInfo = goods;
        taskInfo = null;
        goodInfo = CfgMgr.inst.goodsInfoCfg[goods.goodsId];
        m_type.selectedIndex = (int)GrowthType.levelGift;
        ShopRefresh();
        // A gift is a reward box, and its goods id is the box's id. "moreItem" would add empty places to the rewards.
        InitGoods(CfgMgr.inst.rewardBoxCfg[goodInfo.GoodsId].rewards(moreItem: 0));
    }

    public void Init(HttpTaskInfo task)
    {
        taskInfo = task;
        m_type.selectedIndex = (int)GrowthType.upstar;
        TaskRefresh(task);
        InitGoods(NetworkTask.RowOf(task).Reward ?? []);
    }

    public void OnBuyClick()
    {
        var price = netGoodsInfo.Price();
        if (NetworkMgr.inst.getItemCount(price.coinId) < price.price)
        {
            MessageUI.Ins.AddMessage("您的" + UsefulStuff.toItemCfg(price.coinId).name + "不足,无法购买。");
            return;
        }
        int goodsId = netGoodsInfo.goodsId;
        var check = UIMgr.Ins.OpenView<ShopCheckUI>();
        // Without the box "don't ask again".
        check.m_isCheckShow.SelectedPage = "NO";
        check.Init(price.coinId, $"{goodInfo.unlockpre}级礼包", price.price, () => DoBuy(goodsId));
    }

    public async Task OnReceive()
    {
        if (taskInfo != null) await NetworkTask.inst.ReceiveReward([taskInfo.id]);
    }

    private static void DoBuy(int goodsId) => NetworkShop.inst.OnBuy((int)ShopType.Growth, goodsId, count: 1).Forget("buying a growth gift");

    private void ShopRefresh()
    {
        var price = netGoodsInfo.Price();
        m_buy.ShowPrice(price.coinId, $"{price.price}");
        m_level.text = $"{goodInfo.unlockpre}";
        if (NetworkMgr.inst.UserLv < goodInfo.unlockpre) m_status.SelectedPage = "Lock";
        else m_status.SelectedPage = netGoodsInfo.RemainingCount() > 0 ? "Buy" : "Empty";
    }

    private void TaskRefresh(HttpTaskInfo task)
    {
        // The number of stars that a hero must have.
        m_level.text = $"{NetworkTask.RowOf(task).target_pre2}";
        if (!task.taskCompleted) m_status.SelectedPage = "Lock";
        else m_status.SelectedPage = task.rewarded ? "Received" : "Reward";
    }

    private void InitGoods(IReadOnlyList<rewardItem> rewards) =>
        m_itemList.Show<itemCell, rewardItem>(rewards, static (cell, reward) => cell.init(reward));
}
