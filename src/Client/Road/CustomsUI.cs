using Toybox.Client;

namespace Main;

/// <summary>The milestones of the story, those that can be claimed first.</summary>
public partial class CustomsUI
{
    public List<HttpTaskInfo> taskInfos = [];

    [RedDot(Dot.Milestones, E_SYSTEM_TYPE.Customs)]
    public static bool HasClaim() => NetworkTask.inst.IsCustomRed();

    public override void onStart() => m_list.FillRow = OnItemRender;

    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: DoClose);
        NetworkTask.inst.onRefreshRed.On(this, OnRefreshList);
        OnRefreshList();
    }

    public void OnRefreshList()
    {
        taskInfos = NetworkTask.Sorted(NetworkTask.inst.customTasks.Where(static task => NetworkTask.RowOf(task).id > 0));
        m_list.numItems = taskInfos.Count;
    }

    public void OnItemRender(int index, UiObject cell) => ((CustomNode)cell).Init(taskInfos[index]);

    public void DoClose() => PubUtils.closeDialog(this, close);
}

public partial class CustomNode
{
    // The layout already contains the first word, "通关".
    private const int SuppliedLetters = 2;

    public TaskInfo taskInfo = new();
    public HttpTaskInfo httpTask = new();

    public override void onStart()
    {
        m_enterBtn.onClick.Add(OnEnterClick);
        m_receiveBtn.onClick.Add(OnReceiveClick);
    }

    public void Init(HttpTaskInfo record)
    {
        (taskInfo, httpTask) = (NetworkTask.RowOf(record), record);
        title = taskInfo.text.Length > SuppliedLetters ? taskInfo.text[SuppliedLetters..] : taskInfo.text;
        m_list.Show<TaskItemCell, rewardItem>(taskInfo.Reward ?? [], static (cell, reward) => cell.m_item.init(reward));
        m_status.SelectedPage = record.rewarded ? "received" : record.taskCompleted ? "receive" : "enter";
    }

    public void OnEnterClick()
    {
        UIMgr.Ins.getView<CustomsUI>()?.DoClose();
        StartUI.Open(3, zOrder: UiRoot.Ins.ChildCount);
    }

    public Task OnReceiveClick() => NetworkTask.inst.ReceiveFloating(taskInfo.id);
}
