using Toybox.Client;

namespace Main;

/// <summary>The dispatch tasks: first those to claim, then those to start, then the running ones.</summary>
public partial class SearchUI
{
    private const string RefreshKey = "Search_Refresh_Check", BuyKey = "Search_Buy_Check";
    private const int HighQuality = 4, FewPoints = 2000, HelpText = 501;
    private const double RowDelay = .15;

    private static NetworkSearch Service => NetworkSearch.inst;
    private static long Tickets => NetworkMgr.inst.getItemCount(DispatchRules.RefreshTicket);

    /// <summary>Whether to ask before a refresh discards a high-quality task.</summary>
    public static bool checkTodayRefresh => ShopCheckUI.AsksToday(RefreshKey);

    /// <summary>Whether to ask before a refresh costs diamonds.</summary>
    public static bool checkTodayBuy => ShopCheckUI.AsksToday(BuyKey);

    public IEnumerable<SearchTaskInfo> showList => Rows.Select(static row => row.taskInfo);

    private List<SearchTaskNode> Rows => [.. m_list._children.Cast<SearchTaskNode>()];

    public static void RecordCheckStatus(bool isCheck) => ShopCheckUI.Record(RefreshKey, isCheck);
    public static void RecordBuyStatus(bool isCheck) => ShopCheckUI.Record(BuyKey, isCheck);

    public override void onStart()
    {
        m_tips.onClick.Add(OnTipsClick);
        m_refreshBtn.onClick.Add(OnRefreshClick);
        m_refreshBtn.IsCostly = true;
        m_receiveAllBtn.onClick.Add(OnReceiveBtnClick);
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
        CheckRedPoint();
        var tasks = Service.operation.Concat(Service.noOperated)
            .OrderBy(static task => task.finished ? 0 : !task.received ? 1 : 2).ThenByDescending(static task => task.quality);
        foreach (var task in tasks)
        {
            var row = (SearchTaskNode)m_list.AddRow();
            row.Init(task);
            (row.onReceive, row.onSpeeded, row.onRewarded) = (OnTaskReceive, OnTaskSpeeded, OnTaskRewarded);
            row.Appear((m_list.ChildCount - 1) * RowDelay);
        }
        m_list.scrollPane!.ScrollToTop();
    }

    private void CheckRedPoint()
    {
        m_receiveRed.visible = Service.IsTaskRed();
        m_point.m_redPoint.visible = Service.IsCoinRed();
    }

    private void UpdateRefreshBtn()
    {
        bool isFree = Service.freeRefreshCount > 0;
        var (item, count) = Tickets > 0 ? (DispatchRules.RefreshTicket, 1) : (E_ITEM_EASY.gem, DispatchRules.RefreshGems);
        m_refreshBtn.m_status.SelectedPage = isFree ? "free" : "pay";
        m_refreshBtn.m_payIcon.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(item).icon);
        m_refreshBtn.title = isFree ? $"免费刷新 {Service.freeRefreshCount}" : $"{count}";
        m_refreshHint.visible = !isFree;
    }

    private static void OnTipsClick() => UIMgr.Ins.openDialog<HelperUI>(view => view.onOpened(HelpText));

    private void OnRefreshClick()
    {
        if (checkTodayRefresh && Service.noOperated.Exists(static task => task.quality >= HighQuality))
            ShopCheckUI.OpenWithBox().Init("当前有高阶任务未领取，是否刷新", CheckRefreshExpend, checkTodayRefresh, RecordCheckStatus);
        else CheckRefreshExpend();
    }

    private void CheckRefreshExpend()
    {
        bool costsGems = Service.freeRefreshCount <= 0 && Tickets <= 0;
        if (costsGems && NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem) < DispatchRules.RefreshGems) MessageUI.Ins.AddMessage("您的钻石不足,无法刷新");
        else if (costsGems && checkTodayBuy)
            ShopCheckUI.OpenWithBox().Init(E_ITEM_EASY.gem, "刷新", DispatchRules.RefreshGems, DoRefresh, "进行", checkTodayBuy, RecordBuyStatus);
        else DoRefresh();
    }

    private static void DoRefresh() => Service.OnRefreshTask().Forget("new dispatch tasks");

    private async Task OnReceiveBtnClick()
    {
        string[] ids = [.. showList.Where(task => task.finished && Service.operation.Contains(task)).Select(static task => task.id)];
        if (ids.Length == 0)
        {
            MessageUI.Ins.AddMessage("您没有已完成的探索任务可领取奖励");
            return;
        }
        if (!await Service.OnReceivedRewards(ids) || IsDisposed) return;
        foreach (var row in Rows.Where(row => ids.Contains(row.taskInfo.id))) row.Vanish(OnTaskRewarded);
    }

    private void OnTaskReceive(SearchTaskNode row) => Move(row, m_list.ChildCount - 1);

    private void OnTaskSpeeded(SearchTaskNode row)
    {
        Move(row, 0);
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
        row.Appear(0);
    }
}
