using Toybox.Client;

namespace Main;

/// <summary>The values are also the page indexes of the growth screen and its rows.</summary>
public enum GrowthType { levelGift, upstar }

/// <summary>Gifts that a player level unlocks for sale, and rewards for heroes with many stars.</summary>
public partial class GrowthUI
{
    private const double RowSeconds = .15;

    public List<HttpTaskInfo> taskInfos = [];

    public static bool isEnterView => NetworkShop.inst.HasSeenGrowthGifts;

    private static List<ShopGoodsInfo> Gifts =>
        [.. NetworkShop.inst.shopDictionary.GetValueOrDefault(ShopType.Growth)?.goods.OrderBy(static goods => goods.goodsId).AsEnumerable() ?? []];

    public override void onStart()
    {
        m_page.Changed.Add(OnPageChange);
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

    public void CheckTaskRed()
    {
        m_upStar.m_red.visible = NetworkTask.inst.IsGrowthRed();
        m_levelGift.m_red.visible = NetworkShop.inst.IsLevelGoodsRed();
    }

    private void Refresh()
    {
        m_curLv.text = $"{NetworkMgr.inst.UserLv}";
        taskInfos = NetworkTask.Sorted(NetworkTask.inst.upStarTasks);
        if (m_page.selectedIndex == (int)GrowthType.upstar) m_list.Show<GrowthNode, HttpTaskInfo>(taskInfos, static (row, task) => row.Init(task));
        else m_list.Show<GrowthNode, ShopGoodsInfo>(Gifts, static (row, goods) => row.Init(goods));
        CheckTaskRed();
    }
}

/// <summary>A level gift or a task for stars.</summary>
public partial class GrowthNode
{
    public ShopGoodsInfo netGoodsInfo = new();
    public GoodsInfo goodInfo = new();
    public HttpTaskInfo? taskInfo;

    public override void onStart()
    {
        m_buy.onClick.Add(OnBuyClick);
        m_reward.onClick.Add(OnReceive);
    }

    public void Init(ShopGoodsInfo goods)
    {
        (netGoodsInfo, taskInfo) = (goods, null);
        goodInfo = CfgMgr.inst.goodsInfoCfg[goods.goodsId];
        m_type.selectedIndex = (int)GrowthType.levelGift;
        ShopRefresh();
        InitGoods(CfgMgr.inst.rewardBoxCfg[goodInfo.GoodsId].rewards(0));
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
        check.m_isCheckShow.SelectedPage = "NO";
        check.Init(price.coinId, $"{goodInfo.unlockpre}级礼包", price.price, () => DoBuy(goodsId));
    }

    public async Task OnReceive()
    {
        if (taskInfo != null) await NetworkTask.inst.ReceiveReward([taskInfo.id]);
    }

    private static void DoBuy(int goodsId) => NetworkShop.inst.OnBuy((int)ShopType.Growth, goodsId, 1).Forget("a growth gift");

    private void ShopRefresh()
    {
        var price = netGoodsInfo.Price();
        m_buy.ShowPrice(price.coinId, $"{price.price}");
        m_level.text = $"{goodInfo.unlockpre}";
        m_status.SelectedPage = NetworkMgr.inst.UserLv < goodInfo.unlockpre ? "Lock" : netGoodsInfo.RemainingCount() > 0 ? "Buy" : "Empty";
    }

    private void TaskRefresh(HttpTaskInfo task)
    {
        m_level.text = $"{NetworkTask.RowOf(task).target_pre2}";
        m_status.SelectedPage = !task.taskCompleted ? "Lock" : task.rewarded ? "Received" : "Reward";
    }

    private void InitGoods(IReadOnlyList<rewardItem> rewards) =>
        m_itemList.Show<itemCell, rewardItem>(rewards, static (cell, reward) => cell.init(reward));
}
