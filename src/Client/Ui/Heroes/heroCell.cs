using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>A card for a hero with a level, in lists and selections.</summary>
public partial class heroCell
{
    private const string ResonanceYellow = "#FFFF99";

    public void init(int roleid, int level, int star) => Show(CardLook.OfHero(roleid, star), Number(level));

    /// <summary>Shows the level in the normal colour, even if it comes from the resonance.</summary>
    public void init(HttpRoleInfo info) => Show(CardLook.OfHero(info.heroId, info.star), Number(ResonanceState.LevelOf(info)));

    /// <summary>Shows one of the player's heroes by id. A level that comes from the resonance is yellow.</summary>
    public void initRole(string uid) => initRole(Roster.Find(uid));

    /// <summary>The same, for a hero who may belong to another player.</summary>
    public void initRole(HttpRoleInfo info)
    {
        bool isInResonance = info.sync > 0;
        string level = isInResonance
            ? UsefulStuff.StrInColor(Number(ResonanceState.LevelOf(info)), ResonanceYellow)
            : Number(info.level);
        Show(CardLook.OfHero(info.heroId, info.star), level);
    }

    /// <summary>Shows an item (镜魂, "mirror soul") that replaces any hero with a certain number of stars.</summary>
    public void initMirror(int itemId) => Show(CardLook.OfToken(itemId), level: "");

    private void Show(CardLook look, string level)
    {
        look.Show(m_heroIcon.m_icon, m_quality, m_race, m_starRoot);
        m_level.text = level;
        m_lv.visible = level.Length > 0;
    }

    private static string Number(int level) => level.ToString(CultureInfo.InvariantCulture);
}
