using Main;
using Shop.Model;
using Toybox.Client;

namespace Shop;

/// <summary>The window of the seven-day event: for each day three pages of tasks and one of packs, under the points bar.</summary>
public partial class QiRiFuLi
{
    /// <summary>The pages of a row.</summary>
    public enum Xiang { _0前往, _1领取, _2已领取, _3已过期, _4未开始, _5免费, _6购买, _7已购买, _8已售完 }

    private const int LastDay = SevenDayActivity.Days - 1;

    private int ShownDay => m_header.m_dayCtrl.selectedIndex;

    public static QiRiFuLi Open()
    {
        var view = CreateInstance();
        view.ShowAsWin();
        DialogMotions.Enter(view);
        return view;
    }

    public static Xiang PageOf(HttpTaskInfo task, int uiDay, int today) => task switch
    {
        { rewarded: true } => Xiang._2已领取,
        _ when uiDay > today => Xiang._4未开始,
        { taskCompleted: true } => Xiang._1领取,
        _ => today > LastDay ? Xiang._3已过期 : Xiang._0前往,
    };

    public static Xiang PageOf(TaskShopGoods goods, int uiDay, int today)
    {
        if (uiDay != today) return uiDay > today ? Xiang._4未开始 : Xiang._3已过期;
        return goods.RemainingCount() == 0 ? Xiang._8已售完 : isFree(goods) ? Xiang._5免费 : Xiang._6购买;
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
        EventMgr.Ins.OnceAFrame(this, () => Read(wait: false).Forget("the seven days"), E_UIEvent.CloseView);
        EventMgr.Ins.On(E_CalendarEvent.NEW_DAY, this, () => BeginDay().Forget("the next of the seven days"));
        BeginDay().Forget("the seven days");
    }

    public void Refresh()
    {
        m_activeProg.Refresh();
        m_remaining.text = QiRiFuLiModel0.IsOver ? "活动已结束" : $"还剩{SevenDayActivity.Days - QiRiFuLiModel0.day}天";
        SetListData();
    }

    public void SetDayOfWeek(int day) => m_header.m_dayCtrl.selectedIndex = Math.Clamp(day, 0, LastDay);

    public void OnDayChanged() => OnTabChanged();

    public void OnTabChanged()
    {
        SetListData();
        m_list.scrollPane!.ScrollToTop();
        m_list.PlayEntrance();
    }

    public void SetListData()
    {
        int mode = m_c1.selectedIndex + 1;
        bool IsShown(SevenDayEntry entry) => entry.day == ShownDay + 1 && entry.mode == mode;
        if (mode == SevenDayEntry.ShopMode)
        {
            var packs = QiRiFuLiModel0.shopTasks.Where(task => IsShown(task.Entry))
                .SelectMany(task => task.Shop.goods, (task, goods) => (task.Shop, goods));
            m_list.Show<QiRiFuLiDaXiang, (TaskShop Shop, TaskShopGoods Goods)>([.. packs], (row, pack) => ShowPack(row, pack.Shop, pack.Goods));
        }
        else m_list.Show<QiRiFuLiDaXiang, SimpleTask>(Array.FindAll(QiRiFuLiModel0.simpleTasks, task => IsShown(task.Entry)), ShowTask);
        ShowDots();
    }

    public async Task ClaimTaskReward(TaskDetail task)
    {
        if (await QiRiFuLiModel.ReceiveReward([task.id]) is not { Length: > 0 } lines) return;
        task.rewarded = true;
        Log.Info($"ClaimTaskReward {lines.Length}");
        await QiRiFuLiModel.GetSevenDayActivityRewardBox();
        if (!IsDisposed) Refresh();
    }

    public async Task JustBuyShop(TaskShop shop, TaskShopGoods goods)
    {
        if (await QiRiFuLiModel.Shop_Buy(shop.id, goods.goodsId, 1) is not { } bought) return;
        goods.buyCount = bought.buyCount;
        if (!IsDisposed) Refresh();
    }

    private async Task BeginDay()
    {
        if (!await Read(wait: true)) return;
        SetDayOfWeek(QiRiFuLiModel0.day);
        if (!QiRiFuLiModel0.IsOver) return;
        Log.Info($"七日结束啦: {QiRiFuLiModel0.day}");
        UIMgr.Ins.showToast("七日活动已结束");
    }

    private async Task<bool> Read(bool wait)
    {
        if (!await QiRiFuLiModel.ReInit(wait) || IsDisposed) return false;
        Refresh();
        return true;
    }

    private void ShowTask(QiRiFuLiDaXiang row, SimpleTask task)
    {
        var record = task.Record;
        row.Show(PageOf(record, ShownDay, QiRiFuLiModel0.day), record.text, task.Row?.Reward ?? []);
        row.ShowProgress(record.progress, record.targetPre1);
        row.m_claimBtn.onClick.Set(() => ClaimTaskReward(record));
        row.m_gotoBtn.onClick.Set(() => Go(task.Row));
    }

    private void ShowPack(QiRiFuLiDaXiang row, TaskShop shop, TaskShopGoods goods)
    {
        var contents = goods.sku.ConvertAll(static line => new rewardItem(line.itemType, line.itemTypeId, line.count, 0));
        row.Show(PageOf(goods, ShownDay, QiRiFuLiModel0.day), goods.name, contents);
        row.SetPrice(goods);
        row.m_claimBtn.onClick.Set(() => JustBuyShop(shop, goods));
        row.m_buyBtn.onClick.Set(() => JustBuyShop(shop, goods));
    }

    private static void Go(TaskInfo? task)
    {
        if (task != null && UsefulStuff.tryOpen((int)task.Feature)) UIMgr.Ins.jumpSystem(task.function);
    }

    private void ShowDots()
    {
        int today = QiRiFuLiModel0.day;
        var waiting = Array.FindAll(QiRiFuLiModel0.simpleTasks, task => PageOf(task.Record, task.Entry.day - 1, today) == Xiang._1领取);
        SevenDayTab[] days = [m_header.m_day1, m_header.m_day2, m_header.m_day3, m_header.m_day4, m_header.m_day5, m_header.m_day6, m_header.m_day7];
        foreach (var (day, tab) in days.Index())
        {
            tab.m_when.SelectedPage = day < today ? "past" : day == today ? "today" : "later";
            tab.m_red.visible = Array.Exists(waiting, task => task.Entry.day == day + 1);
        }
        PageButton[] pages = [m_tab1签到打卡, m_tab2主线任务, m_tab3联盟发展];
        foreach (var (page, tab) in pages.Index())
            tab.m_red.visible = Array.Exists(waiting, task => task.Entry.day == ShownDay + 1 && task.Entry.mode == page + 1);
    }
}

/// <summary>A task or a pack.</summary>
public partial class QiRiFuLiDaXiang
{
    public void Show(QiRiFuLi.Xiang page, string text, List<rewardItem> rewards)
    {
        m_c1.selectedIndex = (int)page;
        m_buyCtrl.SelectedPage = "plain";
        title = text;
        m_list.Show<TaskItemCell, rewardItem>(rewards, SetTaskReward);
    }

    public static void SetTaskReward(TaskItemCell cell, rewardItem reward) => cell.m_item.init(reward);

    public void ShowProgress(long value, long goal)
    {
        m_progress.Caption = goal switch { < 10 => ValueCaption.Both, < 1000 => ValueCaption.Value, _ => ValueCaption.Percent };
        m_progress.max = goal;
        m_progress.value = value;
    }

    public void SetPrice(TaskShopGoods goods)
    {
        ShowProgress(goods.buyCount, goods.limitCount);
        m_progress.Caption = ValueCaption.Both;
        bool hasPrice = goods.price.Count > 0;
        m_buyBtn.icon = hasPrice ? ItemLook.Of(goods.Price().coinId, 0).Icon : "";
        m_buyBtn.title = hasPrice ? $"{goods.Price().price}" : "";
        // The discount flag takes the place of the second item cell.
        m_buyCtrl.SelectedPage = goods.discount < 100 && goods.sku.Count < 2 ? "discount" : "plain";
        m_discount.text = $"{goods.discount / 10}折";
    }
}
