using Toybox.Client;

namespace Main;

/// <summary>Lies over the screen while the server is asked. It takes all touches at once, but only shows itself after a while.</summary>
public partial class ConnectingUI
{
    private const double ShowAfter = 5, CloseAfter = 30;

    /// <summary>Real time of the latest opening.</summary>
    public double openTime;

    private double waitingSince;

    /// <summary>The call that has opened the overlay last. Only its end takes the overlay away.</summary>
    public string m_rpcID = "";

    /// <param name="since">When the player's wait began, which may have been with an earlier call.</param>
    public void onOpened(string rpcID, double since)
    {
        m_rpcID = rpcID;
        m_root.visible = false;
        openTime = GameClock.Current.RealTime;
        waitingSince = since;
    }

    public override void OnUpdate()
    {
        base.OnUpdate();
        double now = GameClock.Current.RealTime;
        if (now - waitingSince > ShowAfter) m_root.visible = true;
        if (now - openTime > CloseAfter) close();
    }
}
