using Toybox.Client;

namespace Main;

/// <summary>Covers the screen during a request. It blocks touches immediately, but becomes visible only after some seconds.</summary>
public partial class ConnectingUI
{
    private const double ShowAfterSeconds = 5, CloseAfterSeconds = 30;

    /// <summary>Real time of the latest opening.</summary>
    public double openTime;

    private double waitingSince;

    /// <summary>The last call that has opened the overlay. Only the end of this call or the time limit closes it.</summary>
    public string m_rpcID = "";

    /// <param name="since">When the player started waiting, possibly for an earlier call.</param>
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
        if (now - waitingSince > ShowAfterSeconds) m_root.visible = true;
        if (now - openTime > CloseAfterSeconds) close();
    }
}
