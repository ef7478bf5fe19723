using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>A scene around a screen that belongs to one of the houses in the town. The scene enters it from the town, as players do.</summary>
public abstract class HouseScene<TScreen> : PlayerScene<TScreen> where TScreen : UiComponent
{
    protected static NetworkMgr Net => NetworkMgr.inst;

    protected static bool IsOpen<T>() where T : UiComponent => UIMgr.Ins.isOpen<T>();

    protected void Enter(E_SYSTEM_TYPE house)
    {
        OpenHub();
        Wait(ms: 500);
        UIMgr.Ins.jumpSystem((int)house);
        WaitFor(IsOpen<TScreen>);
        Wait(ms: 500);
    }

    /// <summary>Waits within a step until the condition is true.</summary>
    protected void WaitFor(Func<bool> condition)
    {
        const int LimitMs = 20_000, StepMs = 50;
        for (int ms = 0; !condition(); ms += StepMs)
        {
            if (ms > LimitMs) throw new TimeoutException("What the step waits for doesn't come.");
            Wait(StepMs);
        }
    }

    /// <summary>Taps an element, and waits for the window or answer that follows.</summary>
    protected void TapAndWait(string path)
    {
        Tap(path);
        Wait(ms: 600);
    }
}
