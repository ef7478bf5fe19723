/*
 * Fills a page with a grid of buttons, one for each sound in the asset catalog, and then checks
 * that an effect can play over the music. Prepare has to put the sounds into the catalog and
 * create the sound manager before Steps reads the keys and taps buttons. The buttons are kept by
 * key, so that later steps can find them.
 */
using Toybox.Client;
using Toybox.Content.Sounds;
using Toybox.Engine;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Plays all sounds of the game: one button for each. Music loops until another piece is chosen.</summary>
public sealed class SoundsScene : GalleryScene
{
    // In canvas pixels.
    private const float ButtonWidth = 174, ButtonHeight = 44, Gap = 3, RowGap = 5;
    private const int ButtonsPerRow = 4;

    // Longer sounds are music.
    private const double LongestEffectSeconds = 10;

    private readonly Dictionary<string, UiButton> buttons = [];

    public override void Prepare()
    {
        SoundCatalog.AddTo(AssetCatalog.Current);
        SoundManager.inst.Create();
    }

    protected override void Steps()
    {
        Step("all sounds", () =>
        {
            foreach (string key in AssetCatalog.Current.SoundKeys)
            {
                // A sound of exactly ten seconds still counts as an effect.
                bool isMusic = AssetCatalog.Current.Sound(key).Length > LongestEffectSeconds;
                var button = new UiButton { Style = isMusic ? "button.special" : "button.secondary", title = key, TitleSize = 17, Sound = "" };
                button.SetSize(ButtonWidth, ButtonHeight);
                button.onClick.Add(() => SoundManager.inst.Play(isMusic ? _eSoundLayer.Background : _eSoundLayer.Effect, key));
                // The count before the button is added is its index. Index 5 gives column 1 and
                // row 1, and so the position 185, 61.
                int column = buttons.Count % ButtonsPerRow, row = buttons.Count / ButtonsPerRow;
                buttons[key] = Place(button, 8 + column * (ButtonWidth + Gap), 12 + row * (ButtonHeight + RowGap));
            }
        });
        Step("music", () => Tap(buttons["main_bgm"]));
        Until("the music plays", () => IsPlaying("main_bgm"));
        Step("an effect", () => Tap(buttons["sfx_fire"]));
        // Music and effects play on different layers, so the effect must not stop the music.
        Until("it plays together with the music", () => IsPlaying("sfx_fire") && IsPlaying("main_bgm"));
    }

    /// <summary>
    /// Searches all sound players on the manager's player object, which exists only after Create. A
    /// player without a clip matches no key.
    /// </summary>
    private static bool IsPlaying(string key) =>
        SoundManager.inst.mSoundServer.mPlayer!.Components.OfType<SoundPlayer>().Any(player => player.IsPlaying && player.Clip?.Name == key);
}
