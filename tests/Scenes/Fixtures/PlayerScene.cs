using Main;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>A scene with a real server and a logged-in player. By <see cref="Player"/>, the scene gives him what it needs.</summary>
public abstract class PlayerScene : GalleryScene
{
    private GameWithServer game = null!;

    protected PlayerSetup Player => game.Player;
    protected ServerFixture Server => game.Server;

    public override void Prepare() => game = new(Wait);

    protected StartUI OpenHub() => game.OpenHub();
}

/// <summary>The same around one screen.</summary>
public abstract class PlayerScene<TScreen> : PlayerScene where TScreen : UiComponent
{
    /// <summary>The open screen, no matter what has opened it.</summary>
    protected static TScreen Screen => (TScreen)UiPath.Find(typeof(TScreen).Name);
}
