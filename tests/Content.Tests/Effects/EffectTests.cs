/*
 * Makes the effects of EffectBook in a headless host and paints them into a SpritePen, which
 * collects shapes instead of drawing them. The tests compare the book with the asset list, check
 * the size of an effect on a screen, and follow each effect through time while counting its
 * shapes.
 */
using System.Numerics;
using Toybox.Content.Effects;
using Toybox.Engine;

namespace Toybox.Content.Tests;

/// <summary>Checks all effects of fights and screens.</summary>
public class EffectTests
{
    /// <summary>The number of shapes in one effect that slow computers can still draw.</summary>
    private const int MaxSprites = 170;

    [Fact]
    public void Every_effect_of_the_asset_list_exists_and_no_other()
    {
        Assert.Equal(AssetKeys.Load([]).Of("effect").Order(), EffectBook.Keys.Order());
    }

    [Fact]
    public void An_effect_on_a_screen_has_a_size_in_pixels_whatever_the_scale_of_its_object()
    {
        using var host = new HeadlessHost();
        var pen = new SpritePen();
        host.Run(() =>
        {
            GameContent.AddToGame();
            var effect = AssetCatalog.Current.Make("Eff_UILevel1").GetInChildren<SpriteEffect>()!;
            effect.Object.Scale = Vector3.One;
            effect.Paint(pen, eyeRight: Vector3.UnitX, eyeUp: Vector3.UnitY);
        });
        float halfWidth = pen.Sprites[0].Right.Length();
        // In units of the scene instead of pixels, it would be about 1.
        Assert.InRange(halfWidth, 50, 200);
    }

    [Fact]
    public void Every_effect_is_visible_and_has_few_enough_shapes()
    {
        using var host = new HeadlessHost();
        var pen = new SpritePen();
        foreach (string key in EffectBook.Keys)
        {
            // Covers 1.6 seconds in steps of 40 ms. The last painting happens at 39 * 40 = 1560
            // ms.
            const int Frames = 40, FrameMs = 40;
            var made = host.Run(() =>
            {
                GameContent.AddToGame();
                return AssetCatalog.Current.Make(key);
            });
            var effect = made.GetInChildren<SpriteEffect>()!;
            int most = 0;
            for (int frame = 0; frame < Frames; frame++)
            {
                host.Run(() =>
                {
                    // The pen keeps adding shapes, so without this the count would be a sum over
                    // frames.
                    pen.Sprites.Clear();
                    effect.Paint(pen, eyeRight: Vector3.UnitX, eyeUp: Vector3.UnitY);
                });
                most = Math.Max(most, pen.Sprites.Count);
                // One NaN or infinite part in any of the three vectors makes the length of their
                // sum not finite.
                foreach (var sprite in pen.Sprites)
                    Assert.True(float.IsFinite((sprite.Center + sprite.Right + sprite.Up).Length()), $"{key} after {frame * FrameMs} ms");
                host.Advance(FrameMs);
            }
            Assert.True(most is > 0 and <= MaxSprites, $"{key} has up to {most} shapes at once.");
            // The pen still holds the last frame here, so an endless effect must not have faded
            // out by then.
            bool staysUntilRemoved = double.IsInfinity(effect.Length);
            if (staysUntilRemoved) Assert.NotEmpty(pen.Sprites);
            host.Run(made.Destroy);
        }
    }
}
