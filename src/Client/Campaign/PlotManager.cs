using Main;

namespace Toybox.Client;

/// <summary>When a dialogue is shown: before or after the fight.</summary>
public enum PlotStatus { BattleStart = 0, BattleEnd = 1 }

/// <summary>One line of a dialogue.</summary>
/// <param name="IsLeft">Whether the speaker stands on the left side.</param>
/// <param name="Speaker">The id of his row in "RoleProperties".</param>
public sealed record PlotLine(bool IsLeft, int Speaker, string text)
{
    /// <summary>Portraits look to the right, so a speaker on the right side is mirrored.</summary>
    public bool IsMirrored => !IsLeft;
}

/// <summary>A dialogue before or after the fight of a stage.</summary>
/// <param name="level">The id of the stage.</param>
public sealed record PlotInfo(int level, PlotStatus status, PlotLine[] messages)
{
    public bool CheckIsShow(int level, PlotStatus status) => level == this.level && status == this.status;
}

/// <summary>Shows the dialogues of the story. They are shown again at each attempt to win the stage.</summary>
public sealed partial class PlotManager
{
    public static PlotManager inst => GameContext.Current.Get<PlotManager>();

    /// <summary>Called when the current dialogue ends.</summary>
    public Action? callBack;

    /// <summary>Shows the dialogue before or after the fight of a stage, then calls back. Without a dialogue, it calls back immediately.</summary>
    public void CheckPlayPlot(int level, PlotStatus status, Action? callBack)
    {
        if (Array.Find(plotMessages, plot => plot.CheckIsShow(level, status)) is not { } plot)
        {
            callBack?.Invoke();
            return;
        }
        this.callBack = callBack;
        UIMgr.Ins.OpenView<GuidePlotUI>().Init(plot);
    }

    public void OnFinishPlot() => callBack?.Invoke();
}

/// <summary>Makes the fights of the story wait for its dialogues.</summary>
public sealed class StoryTeller : BattleStory
{
    public override Task Play(E_BATTLE_STAGE stage, bool atEnd)
    {
        // Without a logged-in player, it isn't known which stage is fought.
        if (stage != E_BATTLE_STAGE.Story || NetworkMgr.inst.m_HttpAfkCheck == null) return Task.CompletedTask;
        var dialogueEnd = new TaskCompletionSource();
        var status = atEnd ? PlotStatus.BattleEnd : PlotStatus.BattleStart;
        PlotManager.inst.CheckPlayPlot(StoryBattle.Fought.id, status, () => dialogueEnd.TrySetResult());
        return dialogueEnd.Task;
    }
}

/// <summary>Registers <see cref="StoryTeller"/> when the game starts.</summary>
[StartsIn(LoadingStep.Resources)]
public sealed class StoryTellerStart : IStartService
{
    public Task Init()
    {
        GameContext.Current.Set<BattleStory>(new StoryTeller());
        return Task.CompletedTask;
    }
}
