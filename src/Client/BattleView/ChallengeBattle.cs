using Main;

namespace Toybox.Client;

/// <summary>
/// The road of every mode beyond the story: its screen, the formation screen, the fight, the report, the result, and back. The game
/// finds the class by itself; <c>StuffBattle</c> is the one to copy.
/// </summary>
public abstract class ChallengeBattle : BattleMode, IBattleKey, IBattleOutcome
{
    private BattleOutcome? outcome;

    public virtual E_BATTLE_STAGE LineUpKey => Stage;

    /// <summary>Stands over the formation screen.</summary>
    public abstract string Title { get; }

    /// <summary>The hero row of the enemy who has a health bar across the screen; 0 for none.</summary>
    public virtual int BossId => 0;

    /// <summary>The one instance of a mode: <c>ChallengeBattle.Of&lt;StuffBattle&gt;().Enter(row.scence)</c>.</summary>
    public static T Of<T>() where T : ChallengeBattle => BattleModes.Ins.All.OfType<T>().Single();

    /// <summary>Closes all screens and puts the player before the enemy. False, with a message, when there is none.</summary>
    public bool Enter(string scene)
    {
        if (StartMgr.inst.IsLoadingBattle || !CanStart()) return false;
        UIMgr.Ins.CloseScreens();
        StartMgr.inst.LoadBattleScene(scene, Stage);
        return true;
    }

    /// <summary>A fight against nobody would be won at once, and reported.</summary>
    public bool CanStart()
    {
        if (HasEnemies(Enemies())) return true;
        UIMgr.Ins.showToast("没有找到对手，请稍后再试");
        return false;
    }

    /// <summary>The formation screen has opened.</summary>
    public virtual void OnReady() { }

    /// <summary>Asks the server, where it must know of a fight beforehand. False, with a message, keeps the player before the field.</summary>
    public virtual Task<bool> MayBegin() => Task.FromResult(true);

    /// <summary>What the result screen says: true, false, or nothing where only damage counts.</summary>
    public virtual bool? IsWon(FightResult result) => result.IsWin;

    public sealed override async Task Report(FightResult result, Task closing)
    {
        outcome = await Send(result) ?? throw new InvalidOperationException("The server has not taken it.");
        await closing;
        ShowResult(IsWon(result));
    }

    /// <summary>Shows what was won without a fight, over the mode's screen.</summary>
    public void ShowSweep(BattleOutcome swept)
    {
        outcome = swept with { IsSweep = true };
        StartMgr.inst.stage = Stage;
        ShowResult(true);
    }

    public BattleOutcome TakeOutcome()
    {
        var taken = outcome ?? new([]);
        outcome = null;
        return taken;
    }

    /// <summary>Every way off the field ends here: the formation screen's return, the result, and giving up on a report.</summary>
    public virtual void Leave(bool isLedElsewhere) => StartMgr.inst.EndBattle(isLedElsewhere ? null : OnEndBattle);

    /// <summary>
    /// Tells the server how the fight went. Nothing when it was refused or not answered: the player then sends it again, or leaves.
    /// </summary>
    protected abstract Task<BattleOutcome?> Send(FightResult result);

    /// <summary>The battlefield is gone: opens the mode's screen again. The hub is closed.</summary>
    protected abstract void OnEndBattle();

    /// <summary>A result screen of a mode's own calls <see cref="Leave"/> when it is confirmed.</summary>
    protected virtual void ShowResult(bool? isWon) => UIMgr.Ins.OpenView<MapRewardUI>(view => view.onOpened(isWon));

    /// <summary>The word in the ids of analytics events.</summary>
    protected static string WinOrLose(FightResult result) => result.IsWin ? "win" : "lose";
}

/// <summary>Finds all modes of the game.</summary>
[StartsIn(LoadingStep.Resources)]
public sealed class AllBattleModes : IStartService
{
    public Task Init()
    {
        foreach (var mode in Subclasses.OneOfEach<BattleMode>()) BattleModes.Ins.Add(mode);
        return Task.CompletedTask;
    }
}
