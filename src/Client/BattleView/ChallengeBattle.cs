using Main;

namespace Toybox.Client;

/// <summary>
/// The flow shared by all battle modes except the story: the mode's screen, the formation screen, the fight, the report,
/// the result, and back. Subclasses are found automatically; use <c>StuffBattle</c> as the template for a new one.
/// </summary>
public abstract class ChallengeBattle : BattleMode, IBattleKey, IBattleOutcome
{
    /// <summary>The rewards and details for the result screen, until <see cref="TakeOutcome"/>.</summary>
    private BattleOutcome? outcome;

    /// <summary>The key under which the mode's line-up is stored.</summary>
    public virtual E_BATTLE_STAGE LineUpKey => Stage;

    /// <summary>The title of the formation screen.</summary>
    public abstract string Title { get; }

    /// <summary>The hero id of the enemy that gets the wide boss health bar; 0 for none.</summary>
    public virtual int BossId => 0;

    /// <summary>The one instance of a mode: <c>ChallengeBattle.Of&lt;StuffBattle&gt;().Enter(row.scence)</c>.</summary>
    public static T Of<T>() where T : ChallengeBattle => BattleModes.Ins.All.OfType<T>().Single();

    /// <summary>Closes all screens and loads the battlefield. If there are no enemies, it only shows a message and returns false.</summary>
    public bool Enter(string scene)
    {
        if (StartMgr.inst.IsLoadingBattle || !CanStart()) return false;
        UIMgr.Ins.CloseScreens();
        StartMgr.inst.LoadBattleScene(scene, Stage);
        return true;
    }

    /// <summary>
    /// Whether there are enemies; if not, a message appears. Without them, the fight would be won immediately and reported as a victory.
    /// </summary>
    public bool CanStart()
    {
        if (HasEnemies(Enemies())) return true;
        UIMgr.Ins.showToast("没有找到对手，请稍后再试");
        return false;
    }

    /// <summary>Called when the formation screen has opened.</summary>
    public virtual void OnReady() { }

    /// <summary>For modes that must ask the server before a fight. Returning false, with a message, keeps the player on the formation screen.</summary>
    public virtual Task<bool> MayBegin() => Task.FromResult(true);

    /// <summary>The result to show: true for a victory, false for a defeat, null in modes where only damage counts.</summary>
    public virtual bool? IsWon(FightResult result) => result.IsWin;

    public sealed override async Task Report(FightResult result, Task closing)
    {
        // After an exception, the battlefield offers to try again or to leave.
        outcome = await Send(result) ?? throw new InvalidOperationException("The server didn't accept the result.");
        await closing;
        ShowResult(IsWon(result));
    }

    /// <summary>Shows the rewards of a sweep, which has no fight, above the mode's screen.</summary>
    public void ShowSweep(BattleOutcome sweep)
    {
        outcome = sweep with { IsSweep = true };
        // The result screen reads the mode from StartMgr.
        StartMgr.inst.stage = Stage;
        ShowResult(isWon: true);
    }

    /// <summary>Returns the rewards and details of the last fight or sweep, once.</summary>
    public BattleOutcome TakeOutcome()
    {
        var taken = outcome ?? new([]);
        outcome = null;
        return taken;
    }

    /// <summary>
    /// Every way out of the battlefield calls this: the back button before the fight, the result screen, and the button to leave after a failed
    /// report.
    /// </summary>
    /// <param name="opensOtherScreen">Whether the caller opens another screen, in place of the mode's own.</param>
    public virtual void Leave(bool opensOtherScreen) => StartMgr.inst.EndBattle(opensOtherScreen ? null : OnEndBattle);

    /// <summary>Reports the fight to the server. Returns null when the server refused or didn't answer: the player can then retry or leave.</summary>
    protected abstract Task<BattleOutcome?> Send(FightResult result);

    /// <summary>Opens the mode's screen again, after the battlefield is unloaded. The hub opens when the player leaves that screen.</summary>
    protected abstract void OnEndBattle();

    /// <summary>Opens the result screen. A mode's own result screen must call <see cref="Leave"/> when it is confirmed.</summary>
    protected virtual void ShowResult(bool? isWon) => UIMgr.Ins.OpenView<MapRewardUI>(view => view.onOpened(isWon));

    /// <summary>The word for the result in the ids of analytics events.</summary>
    protected static string WinOrLose(FightResult result) => result.IsWin ? "win" : "lose";
}

/// <summary>Finds all battle modes when the game starts.</summary>
[StartsIn(LoadingStep.Resources)]
public sealed class AllBattleModes : IStartService
{
    public Task Init()
    {
        foreach (var mode in Subclasses.OneOfEach<BattleMode>()) BattleModes.Ins.Add(mode);
        return Task.CompletedTask;
    }
}
