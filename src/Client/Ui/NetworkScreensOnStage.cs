using Main;

namespace Toybox.Client;

/// <summary>What the network shows, on the stage.</summary>
public partial class NetworkScreensOnStage : NetworkScreens
{
    // Asked for anew each time: the overlay may have given up and been opened again for another call.
    public override string? WaitingFor => UIMgr.Ins.isOpen<ConnectingUI>() ? UIMgr.Ins.getView<ConnectingUI>()!.m_rpcID : null;

    public override void OpenWait(string rpcID) => UIMgr.Ins.OpenView<ConnectingUI>(rpcID);

    public override void CloseWait() => UIMgr.Ins.CloseView<ConnectingUI>();
}
