using Toybox.Client;

namespace Main;

/// <summary>Lies over the screen while the server is asked. It takes all touches at once, but only shows itself after a while.</summary>
public partial class ConnectingUI
{
    private const double ShowAfter = 5, CloseAfter = 30;

    /// <summary>Real time of the latest opening.</summary>
    public double openTime;
    /// <summary>The call that has opened the overlay last. Only its end takes the overlay away.</summary>
    public string m_rpcID = "";

    public void onOpened(string rpcID)
    {
        m_rpcID = rpcID;
        m_root.visible = false;
        openTime = GameClock.Current.RealTime;
    }

    public override void OnUpdate()
    {
        base.OnUpdate();
        double passed = GameClock.Current.RealTime - openTime;
        if (passed > ShowAfter) m_root.visible = true;
        if (passed > CloseAfter) close();
    }
}
