using Main;

namespace Toybox.Client;

public partial class NetworkScreensOnStage
{
    public override void ShowBattleResult(bool? won) => UIMgr.Ins.OpenView<MapRewardUI>(view => view.onOpened(won));
}
