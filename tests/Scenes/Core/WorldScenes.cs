using Toybox.Battle;
using Toybox.Client;
using Toybox.Content;
using Toybox.Content.Effects;
using Toybox.Engine;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// The town: both areas, and the flight to every house. The camera's animation rests in the states "A" (home area)
/// and "B" (trials). "backB" sends it to B, and "Ato1" to "Bto4" are its flights to the houses.
/// </summary>
public sealed class TownScene : GalleryScene
{
    public override void Prepare() => OfflineGame.Prepare(stage: 1, ReferenceTeam.Starters);

    protected override void Steps()
    {
        Step("load", () => ResourceManager.inst.LoadLabelScene("Menu").Forget());
        Until("area A", static () => StartMgr.inst.cameraAni?.State == "A");
        Step("glide", () => StartMgr.inst.cameraAni!.SetTrigger("backB"));
        Until("area B", static () => StartMgr.inst.cameraAni!.State == "B");
        Step("all houses locked", () => SetHouses(areLocked: true));
        Step("all houses unlocked", () => SetHouses(areLocked: false));
        foreach (string flight in (string[])["Bto1", "Bto2", "Bto3", "Bto4", "Ato1", "Ato2", "Ato3", "Ato4"])
        {
            Step(flight, () => StartMgr.inst.cameraAni!.SetTrigger(flight));
            Until("there", static () => StartMgr.inst.cameraAni!.IsFinished);
        }
    }

    /// <summary>In the place of a locked house stands a present.</summary>
    private static void SetHouses(bool areLocked)
    {
        var town = StartMgr.inst;
        SceneObject?[] houses = [town.WorkShop, town.Shop, town.JJC, town.Tower, town.Ballon, town.Sync];
        foreach (var house in houses) house!.Active = !areLocked;
    }
}

/// <summary>The globe: from city to city.</summary>
public sealed class EarthScene : GalleryScene
{
    public override void Prepare() => OfflineGame.Prepare(stage: 1, ReferenceTeam.Starters);

    protected override void Steps()
    {
        Step("load", static () => StartMgr.inst.TurnToEarth());
        Until("the globe", static () => StartMgr.inst.EarthNode is { IsActive: true });
        Step("first chapter", static () => Show(1, "MapTarget_1"));
        Step("on to the second", static () => Show(2, "MapTarget_1to2"));
        Until("there", static () => StartMgr.inst.earthControl!.targetPathAni!.State == "MapTarget_2");
        Step("the seventh", static () => Show(7, "MapTarget_7"));
        Until("there", static () => StartMgr.inst.earthControl!.tweener == null);
    }

    /// <param name="state">The animation of the path: at a city, or from one city to the next.</param>
    private static void Show(int chapter, string state)
    {
        var globe = StartMgr.inst.earthControl!;
        // The first child is the model of the city. Cities further ahead aren't visible yet.
        foreach (var (number, city) in globe.cityNodes) city.city.Children[0].Active = number <= chapter + 2;
        globe.targetPathAni!.Play(state);
        globe.CheckChapter(chapter, isTween: true);
    }
}

/// <summary>A button for every effect on a fighter.</summary>
public sealed class EffectsScene : GalleryScene
{
    private const float Width = 174, Height = 34;
    private SceneObject? hero;

    public override void Prepare() => OfflineGame.Prepare(stage: 1, ReferenceTeam.Starters);

    protected override void Steps()
    {
        Step("a fighter", () =>
        {
            SceneWorld.Current.Load("map1").Task.Forget();
            // Effects of screens, cards and runes aren't shown on fighters.
            string[] otherEffects = ["Eff_UI", "Eff_Card", "Eff_FuWen"];
            string[] keys = [.. EffectBook.Keys.Where(key => !otherEffects.Any(key.StartsWith))];
            for (int i = 0; i < keys.Length; i++)
            {
                string key = keys[i];
                var button = new UiButton { Style = "button.secondary", title = key[(key.IndexOf('_') + 1)..], TitleSize = 16, Name = key };
                button.SetSize(Width, Height);
                button.onClick.Add(() => Play(key));
                Place(button, 8 + i % 4 * (Width + 3), 740 + i / 4 * (Height + 4));
            }
        });
        Until("the field", static () => Camera.Main != null);
        Step("fire", () => Tap("Eff_FireHit"));
        Step("ice", () => Tap("Eff_IceField"));
        Step("stars", () => Tap("Eff_Stun"));
    }

    private void Play(string key)
    {
        if (hero.IsNullOrDestroyed())
        {
            hero = AssetCatalog.Current.Make("hero30001");
            (hero.Position, hero.Scale) = (new(0, .1f, -5), new(3.4f));
        }
        var place = key.StartsWith("Bullet") ? hero : hero.Find("Body/" + AnchorOf(key))!;
        FieldEffects.Ins.Show(key, place)?.DestroyAfter(3);
    }

    /// <summary>The part of the body where a fight shows the effect.</summary>
    private static string AnchorOf(string key)
    {
        if (key is "Eff_Stun" or "Eff_Sleep" or "Eff_Taunt" or "Eff_Rage" or "Eff_Mark") return "Head";
        bool isAtChest = key is "Eff_Shield" or "Eff_Burn" or "Eff_Poison" or "Eff_Frozen" or "Eff_Slash" || key.EndsWith("Hit");
        return isAtChest ? "Chest" : "Feet";
    }
}
