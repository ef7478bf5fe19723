using System.Numerics;
using Toybox.Content.Effects;
using Toybox.Engine;

namespace Toybox.Content.Tests;

public class EffectTests
{
    private const int MaxSprites = 170;

    [Fact]
    public void Every_effect_of_the_asset_list_exists_and_no_other()
    {
        Assert.Equal(AssetKeys.Load([]).Of("effect").Order(), EffectBook.Keys.Order());
    }

    [Fact]
    public void An_effect_of_the_screens_keeps_its_size_when_all_its_parts_are_scaled()
    {
        using var host = new HeadlessHost();
        var pen = new SpritePen();
        host.Run(() =>
        {
            GameContent.AddToGame();
            var paint = AssetCatalog.Current.Make("Eff_UILevel1").GetInChildren<SpriteEffect>()!;
            paint.Object.Scale = Vector3.One;
            paint.Paint(pen, Vector3.UnitX, Vector3.UnitY);
        });
        Assert.InRange(pen.Sprites[0].Right.Length(), 50, 200);
    }

    [Fact]
    public void Every_effect_can_be_seen_and_is_light_enough()
    {
        using var host = new HeadlessHost();
        var pen = new SpritePen();
        foreach (string key in EffectBook.Keys)
        {
            var effect = host.Run(() =>
            {
                GameContent.AddToGame();
                return AssetCatalog.Current.Make(key);
            });
            var paint = effect.GetInChildren<SpriteEffect>()!;
            int most = 0;
            for (int frame = 0; frame < 40; frame++)
            {
                host.Run(() =>
                {
                    pen.Sprites.Clear();
                    paint.Paint(pen, Vector3.UnitX, Vector3.UnitY);
                });
                most = Math.Max(most, pen.Sprites.Count);
                foreach (var sprite in pen.Sprites)
                    Assert.True(float.IsFinite((sprite.Center + sprite.Right + sprite.Up).Length()), $"{key} after {frame * 40} ms");
                host.Advance(40);
            }
            Assert.True(most is > 0 and <= MaxSprites, $"{key} has {most} pictures at most.");
            if (double.IsInfinity(paint.Length)) Assert.NotEmpty(pen.Sprites);
            host.Run(effect.Destroy);
        }
    }
}
