using Main;

namespace Toybox.Client;

// Opens the result screen after a fight.
public partial class NetworkScreensOnStage
{
    /// <param name="won">Null in modes where only damage counts.</param>
    public override void ShowBattleResult(bool? won) => UIMgr.Ins.OpenView<MapRewardUI>(view => view.onOpened(won));
}
