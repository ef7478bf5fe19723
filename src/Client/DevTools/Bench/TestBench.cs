using Main;
using Test;

namespace Toybox.Client;

/// <summary>./dev run --test-bench: opens the test bench for skills where the game would otherwise open the login screen.</summary>
[StartsIn(LoadingStep.TestBattle)]
public sealed class TestBench : IStartService
{
    public async Task Init()
    {
        // Lets the components of the new scene run OnStart first. The steps below don't depend on it.
        await GameTask.NextFrame();
        // Hides what was visible behind the loading screen.
        foreach (var root in SceneWorld.Current.ActiveScene.Roots) root.Active = false;
        Fog.Current.Enabled = false;
        var battle = BattleControl.Inst;
        battle.Object.Add<TestBattleControl>().Create(battle);
        UIMgr.Ins.OpenView<BattleUI>();
        // Shows the empty field, on which the developer places heroes.
        battle.init();
        BattleCameraControl.onChangeStatus(BattleStatus.Battle);
    }
}
