using Toybox.Client;

namespace Main;

/// <summary>The appearance of a hero card, for a hero or for an item that replaces one.</summary>
/// <param name="Camp">0 shows no camp.</param>
internal readonly record struct CardLook(string Portrait, int Star, int Camp)
{
    private const string Unknown = "icon_hero_unknown";

    public static CardLook OfHero(int roleId, int star)
    {
        var row = UsefulStuff.toRoleCfg(roleId);
        return new(row.mod.Length > 0 ? "card_" + row.mod : Unknown, star, (int)row.Camp);
    }

    /// <summary>For an item that replaces any hero with that star count and camp.</summary>
    public static CardLook OfToken(int itemId)
    {
        var item = UsefulStuff.toItemCfg(itemId);
        return new(Unknown, Star: item.value1, Camp: item.value2);
    }

    public void Show(UiLoader portrait, Controller quality, Controller race, starRoot stars)
    {
        portrait.Url = UsefulStuff.toKitUrl(Portrait);
        stars.setStar(Star, isMiddle: true);
        quality.selectedIndex = UsefulStuff.starColor(Star);
        race.selectedIndex = Camp;
    }
}
