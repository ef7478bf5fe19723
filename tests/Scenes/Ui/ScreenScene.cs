using Main;
using Toybox.Client;
using Toybox.Engine;
using Toybox.Game;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>A scene around one screen of the game, opened by the screen manager.</summary>
public abstract class ScreenScene<TScreen> : GalleryScene<TScreen> where TScreen : UiComponent
{
    public override void Prepare() => GameParts.AddToGameLoaded();
}

public sealed class ConnectingScene : ScreenScene<ConnectingUI>
{
    protected override void Steps()
    {
        Step("a call begins", () => Open(view => view.onOpened("call", GameClock.Current.RealTime)));
        Until("it takes long", () => Screen.m_root.visible);
        Until("nobody answers", () => !UIMgr.Ins.isOpen<ConnectingUI>(), 40_000);
    }
}
