using Toybox.Client;

namespace Main;

/// <summary>The milestones of the story (通关: stages won), with a reward for each. Those that can be claimed come first.</summary>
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
        // The server may report tasks that this game's table doesn't contain. Their row has the id 0.
        var knownTasks = NetworkTask.inst.customTasks.Where(static task => NetworkTask.RowOf(task).id > 0);
        taskInfos = NetworkTask.Sorted(knownTasks);
        m_list.numItems = taskInfos.Count;
    }

    public void OnItemRender(int index, UiObject cell) => ((CustomNode)cell).Init(taskInfos[index]);

    public void DoClose() => PubUtils.closeDialog(this, close);
}

/// <summary>One milestone, with its rewards and a button: to the story, or to claim them.</summary>
public partial class CustomNode
{
    /// <summary>The layout already contains the first word of the text, "通关".</summary>
    private const int LettersInLayout = 2;

    /// <summary>The milestone's row in the table.</summary>
    public TaskInfo taskInfo = new();

    /// <summary>The player's progress, from the server.</summary>
    public HttpTaskInfo httpTask = new();

    public override void onStart()
    {
        m_enterBtn.onClick.Add(OnEnterClick);
        m_receiveBtn.onClick.Add(OnReceiveClick);
    }

    public void Init(HttpTaskInfo record)
    {
        taskInfo = NetworkTask.RowOf(record);
        httpTask = record;
        title = taskInfo.text.Length > LettersInLayout ? taskInfo.text[LettersInLayout..] : taskInfo.text;
        m_list.Show<TaskItemCell, rewardItem>(taskInfo.Reward ?? [], static (cell, reward) => cell.m_item.init(reward));
        string openPage = record.taskCompleted ? "receive" : "enter";
        m_status.SelectedPage = record.rewarded ? "received" : openPage;
    }

    public void OnEnterClick()
    {
        UIMgr.Ins.getView<CustomsUI>()?.DoClose();
        // Above all other screens.
        StartUI.Open(StartUI.StoryMap, zOrder: UiRoot.Ins.ChildCount);
    }

    public Task OnReceiveClick() => NetworkTask.inst.ReceiveFloating(taskInfo.id);
}
