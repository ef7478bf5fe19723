/*
 * Fills the shared asset catalog with the game's content. AddToGame takes the catalog that is
 * current when it is called and hands it to one content area after another, which add their own
 * entries. Single scenes and templates are added here directly, as a key with a method that makes
 * them.
 */
using Toybox.Content.Effects;
using Toybox.Content.Figures;
using Toybox.Content.Icons;
using Toybox.Content.Scenes;
using Toybox.Content.Scenes.Battlefields;
using Toybox.Content.Scenes.Globe;
using Toybox.Content.Scenes.Maze;
using Toybox.Content.Scenes.Reveal;
using Toybox.Content.Scenes.Tower;
using Toybox.Content.Scenes.Town;
using Toybox.Content.Sounds;

namespace Toybox.Content;

/// <summary>Adds everything that artists and designers would deliver to a game: tables, sounds, models, effects, pictures and scenes.</summary>
public static class GameContent
{
    public static void AddToGame()
    {
        var catalog = AssetCatalog.Current;
        GameTables.AddTo(catalog);
        SoundCatalog.AddTo(catalog);
        FigureTemplates.Register(catalog);
        EffectBook.Register(catalog);
        RevealStage.Register(catalog);
        // Photographs go into the current photo book, not into the catalog.
        Photographs.Register(PhotoBook.Current);
        catalog.AddTemplate(ReviveWings.Key, ReviveWings.Make);
        Battlefield.Register(catalog);
        TowerScene.Register(catalog);
        // The build method itself is handed over, not called here.
        catalog.AddScene(FirstScene.Key, FirstScene.Build);
        catalog.AddScene(TownScene.Key, TownScene.Build);
        catalog.AddTemplate(IdleDiorama.Key, IdleDiorama.Make);
        catalog.AddScene(GlobeScene.Key, GlobeScene.Build);
        catalog.AddScene(FirstScene.TestKey, FirstScene.BuildTest);
    }
}
