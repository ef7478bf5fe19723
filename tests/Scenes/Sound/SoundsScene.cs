using Toybox.Client;
using Toybox.Content.Sounds;
using Toybox.Engine;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>A player for all sounds: a button each, music loops until the next piece.</summary>
public sealed class SoundsScene : GalleryScene
{
    private const float Width = 174, Height = 44;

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
                bool isMusic = AssetCatalog.Current.Sound(key).Length > 10;
                var button = new UiButton { Style = isMusic ? "button.special" : "button.secondary", title = key, TitleSize = 17, Sound = "" };
                button.SetSize(Width, Height);
                button.onClick.Add(() => SoundManager.inst.Play(isMusic ? _eSoundLayer.Background : _eSoundLayer.Effect, key));
                int place = buttons.Count;
                buttons[key] = Place(button, 8 + place % 4 * (Width + 3), 12 + place / 4 * (Height + 5));
            }
        });
        Step("music", () => Tap(buttons["main_bgm"]));
        Until("it plays", () => Playing("main_bgm"));
        Step("a blow", () => Tap(buttons["sfx_fire"]));
        Until("it plays beside the music", () => Playing("sfx_fire") && Playing("main_bgm"));
    }

    private static bool Playing(string key) =>
        SoundManager.inst.mSoundServer.mPlayer!.Components.OfType<SoundPlayer>().Any(player => player.IsPlaying && player.Clip?.Name == key);
}
