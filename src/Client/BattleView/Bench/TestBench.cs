using Main;

namespace Toybox.Client;

/// <summary>Opens the test bench where the game would otherwise open the hub.</summary>
[StartsIn(LoadingStep.TestBattle)]
public sealed class TestBench : IStartService
{
    public async Task Init()
    {
        await GameTask.NextFrame();
        // What was seen behind the loading screen.
        foreach (var root in SceneWorld.Current.ActiveScene.Roots) root.Active = false;
        GameManager.isTest = true;
        Fog.Current.Enabled = false;
        UIMgr.Ins.OpenView<BattleUI>();
        BattleControl.Inst.init();
        BattleCameraControl.ChangeStatus(BattleStatus.Battle);
        UIMgr.Ins.OpenView<TestBattleUI>();
    }
}
