using Toybox.Client;

namespace Main;

/// <summary>The window of the dispatch tasks (探索, "search"): first those to claim, then those to start, then the running ones.</summary>
public partial class SearchUI
{
    /// <summary>The preferences that store the player's answer "don't ask again today" to each question.</summary>
    private const string RefreshKey = "Search_Refresh_Check", BuyKey = "Search_Buy_Check";

    /// <summary>Tasks of this quality or better aren't discarded without asking.</summary>
    private const int HighQuality = 4;
    /// <summary>Below this, the number of exploration points is red.</summary>
    private const int FewPoints = 2000;
    /// <summary>The id of the help text.</summary>
    private const int HelpText = 501;
    /// <summary>Seconds between the appearance of one row and the next.</summary>
    private const double RowDelay = .15;

    private static NetworkSearch Service => NetworkSearch.inst;
    private static long Tickets => NetworkMgr.inst.getItemCount(DispatchRules.RefreshTicket);

    /// <summary>Whether to ask before a refresh discards a high-quality task.</summary>
    public static bool checkTodayRefresh => ShopCheckUI.AsksToday(RefreshKey);

    /// <summary>Whether to ask before a refresh costs diamonds.</summary>
    public static bool checkTodayBuy => ShopCheckUI.AsksToday(BuyKey);

    public IEnumerable<SearchTaskInfo> showList => Rows.Select(static row => row.taskInfo);

    private List<SearchTaskNode> Rows => [.. m_list._children.Cast<SearchTaskNode>()];

    /// <param name="isCheck">Whether to ask again today.</param>
    public static void RecordCheckStatus(bool isCheck) => ShopCheckUI.Record(RefreshKey, isCheck);
    /// <param name="isCheck">Whether to ask again today.</param>
    public static void RecordBuyStatus(bool isCheck) => ShopCheckUI.Record(BuyKey, isCheck);

    public override void onStart()
    {
        m_tips.onClick.Add(OnTipsClick);
        m_refreshBtn.onClick.Add(OnRefreshClick);
        // The button ignores accidental taps, because a refresh may discard tasks and spend a ticket without asking first.
        m_refreshBtn.IsCostly = true;
        m_receiveAllBtn.onClick.Add(OnReceiveBtnClick);
        // openFromWindow shows where the player can get an item.
        m_point.m_button.onClick.Add(() => UIMgr.Ins.openFromWindow(E_ITEM_EASY.explorePoint));
        m_ticket.m_button.onClick.Add(() => UIMgr.Ins.openFromWindow(DispatchRules.RefreshTicket));
    }

    public override void onOpened()
    {
        m_point.maxValue = UsefulStuff.toGlobalInt((int)E_GLOBALPAR.探索点道具上限);
        m_point.redValue = FewPoints;
        m_point.Init(E_ITEM_EASY.explorePoint);
        m_ticket.Init(DispatchRules.RefreshTicket);
        PubUtils.openDialog(this, onClose: DoClose);
        EventMgr.Ins.On(E_SearchEvent.TASKS_REPLACED, this, Init);
        Init();
        CheckGuide();
    }

    public override void OnUpdate()
    {
        UpdateRefreshBtn();
        CheckRedPoint();
        m_empty.visible = m_list.ChildCount == 0;
    }

    public void DoClose() => PubUtils.closeDialog(this, close);

    public void Init()
    {
        foreach (var row in Rows) row.Clear();
        m_list.RemoveAllRows();
        // This also marks the finished tasks, which the sorting below puts first.
        CheckRedPoint();
        var tasks = Service.operation.Concat(Service.noOperated).OrderBy(OrderOf).ThenByDescending(static task => task.quality);
        foreach (var task in tasks)
        {
            var row = (SearchTaskNode)m_list.AddRow();
            row.Init(task);
            row.onReceive = OnTaskReceive;
            row.onSpeeded = OnTaskSpeeded;
            row.onRewarded = OnTaskRewarded;
            row.Appear(delay: (m_list.ChildCount - 1) * RowDelay);
        }
        m_list.scrollPane!.ScrollToTop();
    }

    /// <summary>First the tasks to claim, then those to start, then the running ones.</summary>
    private static int OrderOf(SearchTaskInfo task)
    {
        if (task.finished) return 0;
        return task.received ? 2 : 1;
    }

    private void CheckRedPoint()
    {
        m_receiveRed.visible = Service.IsTaskRed();
        m_point.m_redPoint.visible = Service.IsCoinRed();
    }

    private void UpdateRefreshBtn()
    {
        bool isFree = Service.freeRefreshCount > 0;
        // When the free refreshes are used up, one costs a ticket; without a ticket, diamonds.
        var (payItem, price) = Tickets > 0 ? (DispatchRules.RefreshTicket, 1) : (E_ITEM_EASY.gem, DispatchRules.RefreshGems);
        m_refreshBtn.m_status.SelectedPage = isFree ? "free" : "pay";
        m_refreshBtn.m_payIcon.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(payItem).icon);
        m_refreshBtn.title = isFree ? $"免费刷新 {Service.freeRefreshCount}" : $"{price}";
        m_refreshHint.visible = !isFree;
    }

    private static void OnTipsClick() => UIMgr.Ins.openDialog<HelperUI>(view => view.onOpened(HelpText));

    /// <summary>Asks first if a good task would be lost.</summary>
    private void OnRefreshClick()
    {
        bool losesGoodTask = Service.noOperated.Exists(static task => task.quality >= HighQuality);
        if (losesGoodTask && checkTodayRefresh)
            ShopCheckUI.OpenWithBox().Init("当前有高阶任务未领取，是否刷新", CheckRefreshExpend, isCheck: true, RecordCheckStatus);
        else CheckRefreshExpend();
    }

    /// <summary>Asks first if the refresh costs diamonds.</summary>
    private void CheckRefreshExpend()
    {
        bool costsGems = Service.freeRefreshCount <= 0 && Tickets <= 0;
        if (!costsGems)
        {
            DoRefresh();
            return;
        }
        if (NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem) < DispatchRules.RefreshGems) MessageUI.Ins.AddMessage("您的钻石不足,无法刷新");
        else if (checkTodayBuy)
            ShopCheckUI.OpenWithBox().Init(E_ITEM_EASY.gem, "刷新", DispatchRules.RefreshGems, DoRefresh, doText: "进行", isCheck: true, RecordBuyStatus);
        else DoRefresh();
    }

    private static void DoRefresh() => Service.OnRefreshTask().Forget("new dispatch tasks");

    /// <summary>Claims all finished tasks.</summary>
    private async Task OnReceiveBtnClick()
    {
        // A task that was just claimed stays in the list until its row has disappeared.
        var finishedTasks = showList.Where(task => task.finished && Service.operation.Contains(task));
        string[] ids = [.. finishedTasks.Select(static task => task.id)];
        if (ids.Length == 0)
        {
            MessageUI.Ins.AddMessage("您没有已完成的探索任务可领取奖励");
            return;
        }
        if (!await Service.OnReceivedRewards(ids) || IsDisposed) return;
        foreach (var row in Rows.Where(row => ids.Contains(row.taskInfo.id))) row.Disappear(OnTaskRewarded);
    }

    /// <summary>A started task moves to the end of the list.</summary>
    private void OnTaskReceive(SearchTaskNode row) => Move(row, m_list.ChildCount - 1);

    /// <summary>A task that was finished for diamonds moves to the top, where it can be claimed.</summary>
    private void OnTaskSpeeded(SearchTaskNode row)
    {
        Move(row, index: 0);
        m_list.scrollPane!.ScrollToTop(animated: true);
    }

    private void OnTaskRewarded(SearchTaskNode row)
    {
        row.Clear();
        m_list.RemoveRow(row);
    }

    private void Move(SearchTaskNode row, int index)
    {
        m_list.RemoveChild(row);
        m_list.InsertChild(row, index);
        row.Appear(delay: 0);
    }
}
