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

/// <summary>The overlay that appears during long requests.</summary>
public sealed class ConnectingScene : ScreenScene<ConnectingUI>
{
    protected override void Steps()
    {
        Step("a request begins", () => Open(view => view.onOpened("call", GameClock.Current.RealTime)));
        Until("after five seconds the overlay is visible", () => Screen.m_root.visible);
        Until("without a reply it closes by itself", () => !UIMgr.Ins.isOpen<ConnectingUI>(), limitMs: 40_000);
    }
}
