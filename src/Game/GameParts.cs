using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Game;

/// <summary>Sets up the parts that every game needs, whether it runs in a program, in a test or in the gallery.</summary>
public static class GameParts
{
    /// <summary>Content, components and screens. The first scene loads the rest.</summary>
    public static void AddToGame()
    {
        ComponentCatalog.Current.AddAll(typeof(LoadingStart));
        GameContent.AddToGame();
        GameContext.Current.Set<NetworkScreens>(new NetworkScreensOnStage());
        UiStage.Current.Views = UIMgr.Ins;
        Main.MainBinder.BindAll();
        // Fails right here if the program was built without the layouts of the shop.
        UiFactory.Current.AddPackage("Shop");
        Shop.ShopBinder.BindAll();
    }

    /// <summary>The same for a game that doesn't start with the loading screen: tables and sound are available immediately.</summary>
    public static void AddToGameLoaded()
    {
        AddToGame();
        GameContext.Current.Set(TableSet.Load(GameTables.Text));
        SoundManager.inst.Create();
    }
}
