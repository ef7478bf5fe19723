using Main;

namespace Toybox.Client;

public enum PlotStatus { BattleStart = 0, BattleEnd = 1 }

/// <summary>One line of a dialogue: its side, its speaker and its text.</summary>
public sealed record PlotLine(bool IsLeft, int Speaker, string text)
{
    /// <summary>Portraits look to the right, so a speaker on the right side is mirrored.</summary>
    public bool IsMirrored => !IsLeft;
}

/// <summary>A dialogue before or after the fight of a stage.</summary>
public sealed record PlotInfo(int level, PlotStatus status, PlotLine[] messages)
{
    public bool CheckIsShow(int level, PlotStatus status) => level == this.level && status == this.status;
}

/// <summary>The dialogues of the story. They are told at every attempt.</summary>
public sealed partial class PlotManager
{
    public static PlotManager inst => GameContext.Current.Get<PlotManager>();

    /// <summary>Called when the current dialogue ends.</summary>
    public Action? callBack;

    /// <summary>Shows the dialogue for this moment, if there is one, and then calls back.</summary>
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
        if (stage != E_BATTLE_STAGE.Story || NetworkMgr.inst.m_HttpAfkCheck == null) return Task.CompletedTask;
        var told = new TaskCompletionSource();
        PlotManager.inst.CheckPlayPlot(StoryBattle.Fought.id, atEnd ? PlotStatus.BattleEnd : PlotStatus.BattleStart, () => told.TrySetResult());
        return told.Task;
    }
}

[StartsIn(LoadingStep.Resources)]
public sealed class StoryTellerStart : IStartService
{
    public Task Init()
    {
        GameContext.Current.Set<BattleStory>(new StoryTeller());
        return Task.CompletedTask;
    }
}
