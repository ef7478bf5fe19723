using Main;

namespace Toybox.Client;

// What the player sees when his level has risen.
public partial class NetworkScreensOnStage
{
    public override void ShowLevelUp(int oldLevel) => CelebrateLevel(oldLevel).Forget("a new level");

    private static async Task CelebrateLevel(int oldLevel)
    {
        // The screens of a battle that is still loading would cover this dialog's button.
        await GameTask.WaitUntil(static () => !StartMgr.inst.IsLoadingBattle);
        UIMgr.Ins.openDialog<PlayerLevelUpUI>(view => view.onOpened(oldLevel));
    }
}
