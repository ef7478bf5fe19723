using Main;
using Shop.Model;
using Toybox.Client;

namespace Shop;

/// <summary>
/// The window of the seven-day event (七日福利): for each day three pages of tasks and one of packs, under the points bar. The days are counted from 0
/// here; only <see cref="SevenDayEntry.day"/> counts from 1.
/// </summary>
public partial class QiRiFuLi
{
    /// <summary>
    /// The state of a row (项), in the order of the layout's pages. For a task: go there, claim, claimed, expired, not started. For a pack: free, buy,
    /// bought, sold out.
    /// </summary>
    public enum Xiang { _0前往, _1领取, _2已领取, _3已过期, _4未开始, _5免费, _6购买, _7已购买, _8已售完 }

    private const int LastDay = SevenDayActivity.Days - 1;

    /// <summary>The day that the player is looking at, which need not be today.</summary>
    private int ShownDay => m_header.m_dayCtrl.selectedIndex;

    public static QiRiFuLi Open()
    {
        var view = CreateInstance();
        view.ShowAsWin();
        DialogMotions.Enter(view);
        return view;
    }

    /// <summary>The state of a task. It can be done and claimed from its day on, until the whole event ends.</summary>
    /// <param name="uiDay">The day to which the task belongs.</param>
    public static Xiang PageOf(HttpTaskInfo task, int uiDay, int today)
    {
        if (task.rewarded) return Xiang._2已领取;
        if (uiDay > today) return Xiang._4未开始;
        if (task.taskCompleted) return Xiang._1领取;
        return today > LastDay ? Xiang._3已过期 : Xiang._0前往;
    }

    /// <summary>The state of a pack. It is sold on its day only.</summary>
    /// <param name="uiDay">The day to which the pack belongs.</param>
    public static Xiang PageOf(TaskShopGoods goods, int uiDay, int today)
    {
        if (uiDay > today) return Xiang._4未开始;
        if (uiDay < today) return Xiang._3已过期;
        if (goods.RemainingCount() == 0) return Xiang._8已售完;
        return isFree(goods) ? Xiang._5免费 : Xiang._6购买;
    }

    public static bool isFree(TaskShopGoods goods) => goods.price is [{ price: <= 0 }, ..];

    public override void onStart()
    {
        m_closeBtn.onClick.Add(this.HideParentWin);
        m_header.m_dayCtrl.Changed.Add(OnDayChanged);
        m_c1.Changed.Add(OnTabChanged);
        SetDayOfWeek(QiRiFuLiModel0.day);
        Refresh();
        if (!UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.QiRi)) return;
        // The screen that closes may have completed a task.
        EventMgr.Ins.OnceAFrame(this, () => Load(wait: false).Forget("loading the seven-day event"), E_UIEvent.CloseView);
        EventMgr.Ins.On(E_CalendarEvent.NEW_DAY, this, () => ShowToday().Forget("the new day of the seven-day event"));
        ShowToday().Forget("loading the seven-day event");
    }

    public void Refresh()
    {
        m_activeProg.Refresh();
        m_remaining.text = QiRiFuLiModel0.IsOver ? "活动已结束" : $"还剩{SevenDayActivity.Days - QiRiFuLiModel0.day}天";
        SetListData();
    }

    /// <param name="day">The day of the event, not of the week.</param>
    public void SetDayOfWeek(int day) => m_header.m_dayCtrl.selectedIndex = Math.Clamp(day, 0, LastDay);

    public void OnDayChanged() => OnTabChanged();

    public void OnTabChanged()
    {
        SetListData();
        m_list.scrollPane!.ScrollToTop();
        m_list.PlayEntrance();
    }

    /// <summary>Shows the tasks or packs of the selected day and tab.</summary>
    public void SetListData()
    {
        // The modes are the tabs, counted from 1.
        int mode = m_c1.selectedIndex + 1;
        if (mode == SevenDayEntry.ShopMode)
        {
            var shops = Array.FindAll(QiRiFuLiModel0.shopTasks, task => task.Day == ShownDay);
            var packs = shops.SelectMany(static task => task.Shop.goods, static (task, goods) => (task.Shop, goods));
            m_list.Show<QiRiFuLiDaXiang, (TaskShop Shop, TaskShopGoods Goods)>([.. packs], (row, pack) => ShowPack(row, pack.Shop, pack.Goods));
        }
        else
        {
            var tasks = Array.FindAll(QiRiFuLiModel0.simpleTasks, task => task.Day == ShownDay && task.Entry.mode == mode);
            m_list.Show<QiRiFuLiDaXiang, SimpleTask>(tasks, ShowTask);
        }
        ShowDots();
    }

    public async Task ClaimTaskReward(TaskDetail task)
    {
        if (await QiRiFuLiModel.ReceiveReward([task.id]) is not { Length: > 0 } rewards) return;
        task.rewarded = true;
        Log.Info($"ClaimTaskReward {rewards.Length}");
        // The reward includes points for the bar.
        await QiRiFuLiModel.GetSevenDayActivityRewardBox();
        if (!IsDisposed) Refresh();
    }

    /// <summary>Buys one pack, without asking first.</summary>
    public async Task JustBuyShop(TaskShop shop, TaskShopGoods goods)
    {
        if (await QiRiFuLiModel.Shop_Buy(shop.id, goods.goodsId, count: 1) is not { } bought) return;
        goods.buyCount = bought.buyCount;
        if (!IsDisposed) Refresh();
    }

    /// <summary>Loads the event and selects today. After the last day, a message says that the event is over.</summary>
    private async Task ShowToday()
    {
        if (!await Load(wait: true)) return;
        SetDayOfWeek(QiRiFuLiModel0.day);
        if (!QiRiFuLiModel0.IsOver) return;
        Log.Info($"七日结束啦: {QiRiFuLiModel0.day}");
        UIMgr.Ins.showToast("七日福利已结束");
    }

    /// <param name="wait">When true, the wait overlay covers the screen, and the player sees an error message.</param>
    private async Task<bool> Load(bool wait)
    {
        if (!await QiRiFuLiModel.ReInit(wait) || IsDisposed) return false;
        Refresh();
        return true;
    }

    private void ShowTask(QiRiFuLiDaXiang row, SimpleTask task)
    {
        var record = task.Record;
        row.Show(PageOf(record, ShownDay, QiRiFuLiModel0.day), record.text, task.Row?.Reward ?? []);
        row.ShowProgress(record.progress, goal: record.targetPre1);
        row.m_claimBtn.onClick.Set(() => ClaimTaskReward(record));
        row.m_gotoBtn.onClick.Set(() => OpenFeature(task.Row));
    }

    private void ShowPack(QiRiFuLiDaXiang row, TaskShop shop, TaskShopGoods goods)
    {
        var contents = goods.sku.ConvertAll(static item => new rewardItem(item.itemType, item.itemTypeId, item.count, _value: 0));
        row.Show(PageOf(goods, ShownDay, QiRiFuLiModel0.day), goods.name, contents);
        row.SetPrice(goods);
        // A free pack has the button "claim".
        row.m_claimBtn.onClick.Set(() => JustBuyShop(shop, goods));
        row.m_buyBtn.onClick.Set(() => JustBuyShop(shop, goods));
    }

    /// <summary>Opens the screen where the player can do the task.</summary>
    private static void OpenFeature(TaskInfo? task)
    {
        // If the feature is locked, tryOpen tells the player why.
        // For errands, "function" is the page from which they are opened; for all other tasks, it is the feature itself.
        if (task != null && UsefulStuff.tryOpen((int)task.Feature)) UIMgr.Ins.jumpSystem(task.function);
    }

    /// <summary>Shows a red dot on each day and each tab where a reward can be claimed.</summary>
    private void ShowDots()
    {
        int today = QiRiFuLiModel0.day;
        var claimable = Array.FindAll(QiRiFuLiModel0.simpleTasks, task => PageOf(task.Record, task.Day, today) == Xiang._1领取);
        SevenDayTab[] days = [m_header.m_day1, m_header.m_day2, m_header.m_day3, m_header.m_day4, m_header.m_day5, m_header.m_day6, m_header.m_day7];
        foreach (var (day, tab) in days.Index())
        {
            tab.m_when.SelectedPage = day.CompareTo(today) switch { < 0 => "past", 0 => "today", _ => "later" };
            tab.m_red.visible = Array.Exists(claimable, task => task.Day == day);
        }
        // The three tabs with tasks: daily gifts, growth goals, challenges.
        PageButton[] taskTabs = [m_tab1签到打卡, m_tab2主线任务, m_tab3联盟发展];
        foreach (var (i, tab) in taskTabs.Index())
            tab.m_red.visible = Array.Exists(claimable, task => task.Day == ShownDay && task.Entry.mode == i + 1);
    }
}

/// <summary>The row of a task or a pack (大项, large entry).</summary>
public partial class QiRiFuLiDaXiang
{
    public void Show(QiRiFuLi.Xiang page, string text, List<rewardItem> rewards)
    {
        // The layout's controller "c1" has a page for each state.
        m_c1.selectedIndex = (int)page;
        m_buyCtrl.SelectedPage = "plain";
        title = text;
        m_list.Show<TaskItemCell, rewardItem>(rewards, SetTaskReward);
    }

    public static void SetTaskReward(TaskItemCell cell, rewardItem reward) => cell.m_item.init(reward);

    /// <summary>Shows a bar with numbers. Two large ones don't fit on it.</summary>
    public void ShowProgress(long value, long goal)
    {
        m_progress.Caption = goal < 1000 ? ValueCaption.Both : ValueCaption.Percent;
        m_progress.max = goal;
        m_progress.value = value;
    }

    public void SetPrice(TaskShopGoods goods)
    {
        ShowProgress(goods.buyCount, goal: goods.limitCount);
        m_progress.Caption = ValueCaption.Both;
        bool hasPrice = goods.price.Count > 0;
        m_buyBtn.icon = hasPrice ? ItemLook.Of(goods.Price().coinId, count: 0).Icon : "";
        m_buyBtn.title = hasPrice ? $"{goods.Price().price}" : "";
        // The discount flag takes the place of the second item cell.
        const int fullPricePercent = 100;
        bool showsDiscount = goods.discount < fullPricePercent && goods.sku.Count < 2;
        m_buyCtrl.SelectedPage = showsDiscount ? "discount" : "plain";
        // 7折 means 70% of the price.
        m_discount.text = $"{goods.discount / 10}折";
    }
}
