using Toybox.Client;

namespace Main;

/// <summary>The window in which the player chooses the heroes for a dispatch task ("search"), and sends them away.</summary>
public partial class SearchAddUI : ICostlyDialog
{
    public SearchTaskInfo taskInfo = new();
    public List<HttpRoleInfo> selectedHeros = [];

    /// <summary>Called when the heroes have been sent. There is no fight, in spite of the name ("fright" means "fight").</summary>
    public Action? onFright;

    private static long Points => NetworkMgr.inst.getItemCount(E_ITEM_EASY.explorePoint);

    /// <param name="chosen">The heroes that are already chosen; null for none.</param>
    public static void Open(SearchTaskInfo task, List<HttpRoleInfo>? chosen, Action? onFright)
    {
        // A window that is still closing would close the new one as well.
        UIMgr.Ins.CloseView<SearchAddUI>();
        var window = UIMgr.Ins.OpenView<SearchAddUI>();
        window.onFright = onFright;
        window.Init(task, chosen);
    }

    /// <summary>The button that must not appear under the finger that has opened the window.</summary>
    public UiObject CostlyButton => m_dispatch;

    public override void onStart()
    {
        m_heroList.FillRow = OnItemRender;
        m_heroList.RowTapped.Add(OnItemClick);
        m_oneKey.onClick.Add(OneKeyBtnClick);
        m_dispatch.onClick.Add(DispatchBtnClick);
    }

    public override void onOpened() => PubUtils.openDialog(this, onClose: DoClose);

    public void DoClose() => PubUtils.closeDialog(this, close);

    public void Init(SearchTaskInfo taskInfo, List<HttpRoleInfo>? selectedHeros)
    {
        this.taskInfo = taskInfo;
        m_taskName.text = taskInfo.name;
        m_taskTime.text = $"任务时间：{taskInfo.time}小时";
        m_useCount.text = $"{taskInfo.cost}/{Points}";
        m_isEnough.SelectedPage = Points >= taskInfo.cost ? "YES" : "NO";
        m_reward.init(new rewardItem(taskInfo.reward));
        Show(selectedHeros ?? []);
        CheckGuide();
    }

    private void Show(List<HttpRoleInfo> party)
    {
        selectedHeros = party;
        m_heroList.numItems = DispatchRules.MaxHeroes;
        SearchConditionType.Fill(m_conditionList, taskInfo, party);
    }

    private void OnItemRender(int index, UiObject item)
    {
        var slot = (syncCell)item;
        slot.m_cellState.SelectedPage = index < selectedHeros.Count ? "hero" : "empty";
        if (index < selectedHeros.Count) slot.m_heroCell.initRole(selectedHeros[index].id);
    }

    /// <summary>Opens the list of all heroes in place of this window, with none of them picked. The list then opens this window again.</summary>
    private void OnItemClick()
    {
        var picker = UIMgr.Ins.OpenView<SearchSelectUI>();
        picker.onFright = onFright;
        picker.Init(taskInfo, selectedHeros: null);
        DoClose();
    }

    /// <summary>Chooses suitable heroes automatically.</summary>
    private void OneKeyBtnClick()
    {
        if (NetworkSearch.inst.ChooseTaskHero(taskInfo) is { } party) Show(party);
        else MessageUI.Ins.AddMessage("没有符合条件的英雄");
    }

    private async Task DispatchBtnClick()
    {
        string? refusal = Points < taskInfo.cost ? "您的探索点不足,无法进行探索" : DispatchRules.RefusalReason(taskInfo, selectedHeros);
        if (refusal != null)
        {
            MessageUI.Ins.AddMessage(refusal);
            return;
        }
        // The window closes without waiting for the server. If the server refuses, the task stays in the list.
        DoClose();
        string[] heroIds = [.. selectedHeros.Select(static hero => hero.id)];
        if (await NetworkSearch.inst.OnReceivedTask(taskInfo.id, heroIds) == null) return;
        SoundManager.inst.Play(_eSoundLayer.Effect, "ui_ok");
        onFright?.Invoke();
    }
}

/// <summary>One condition of a task, with a tick when the party meets it.</summary>
public partial class SearchConditionType
{
    public static void Fill(UiList list, SearchTaskInfo task, List<HttpRoleInfo> party) =>
        list.Show<SearchConditionType, SearchCondition>([.. DispatchRules.ConditionsOf(task)], (cell, condition) =>
        {
            // The pages have the names of the conditions.
            cell.m_type.SelectedPage = condition.ToString();
            cell.m_starCount.text = $"{task.star}";
            cell.m_campType.selectedIndex = task.camp;
            cell.m_jobType.selectedIndex = task.job;
            cell.m_isReach.SelectedPage = party.Exists(hero => DispatchRules.Meets(hero, task, condition)) ? "YES" : "NO";
        });
}
