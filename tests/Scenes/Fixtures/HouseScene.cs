using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>A scene around the screen of a house, which is entered from the town as players do.</summary>
public abstract class HouseScene<TScreen> : PlayerScene<TScreen> where TScreen : UiComponent
{
    protected static NetworkMgr Net => NetworkMgr.inst;

    protected static bool IsOpen<T>() where T : UiComponent => UIMgr.Ins.isOpen<T>();

    protected void Enter(E_SYSTEM_TYPE house)
    {
        OpenHub();
        Wait(500);
        UIMgr.Ins.jumpSystem((int)house);
        WaitFor(IsOpen<TScreen>);
        Wait(500);
    }

    /// <summary>Waits until a condition is true that the rest of a step needs.</summary>
    protected void WaitFor(Func<bool> condition)
    {
        for (int ms = 0; !condition(); ms += 50)
        {
            if (ms > 20_000) throw new TimeoutException("What the step waits for doesn't come.");
            Wait(50);
        }
    }

    /// <summary>Taps an element, and waits for the window or answer that follows.</summary>
    protected void TapAndWait(string path)
    {
        Tap(path);
        Wait(600);
    }
}
