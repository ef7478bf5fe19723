using Main;

namespace Toybox.Client;

public partial class NetworkScreensOnStage
{
    public override void ShowLevelUp(int oldLevel) => UIMgr.Ins.openDialog<PlayerLevelUpUI>(view => view.onOpened(oldLevel));
}
