using Main;
using Test;

namespace Toybox.Client;

/// <summary>Opens the test bench where the game would otherwise open the hub.</summary>
[StartsIn(LoadingStep.TestBattle)]
public sealed class TestBench : IStartService
{
    public async Task Init()
    {
        await GameTask.NextFrame();
        // Hides what was visible behind the loading screen.
        foreach (var root in SceneWorld.Current.ActiveScene.Roots) root.Active = false;
        Fog.Current.Enabled = false;
        var field = BattleControl.Inst;
        field.Object.Add<TestBattleControl>().Create(field);
        UIMgr.Ins.OpenView<BattleUI>();
        field.init();
        BattleCameraControl.onChangeStatus(BattleStatus.Battle);
    }
}
