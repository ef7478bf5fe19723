using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>An owned hero, or any other with a level, in lists and pickers.</summary>
public partial class heroCell
{
    private const string ResonanceColor = "#FFFF99";

    public void init(int roleid, int level, int star) => Show(CardLook.OfHero(roleid, star), Number(level));

    public void init(HttpRoleInfo info) => Show(CardLook.OfHero(info.heroId, info.star), Number(ResonanceState.LevelOf(info)));

    /// <summary>A hero of the player, by uid. A level that comes from the resonance is yellow.</summary>
    public void initRole(string uid) => initRole(Roster.Find(uid));

    /// <summary>The same, for one who may belong to somebody else.</summary>
    public void initRole(HttpRoleInfo info) =>
        Show(CardLook.OfHero(info.heroId, info.star),
            info.sync > 0 ? UsefulStuff.StrInColor(Number(ResonanceState.LevelOf(info)), ResonanceColor) : Number(info.level));

    public void initMirror(int itemId) => Show(CardLook.OfToken(itemId), "");

    private void Show(CardLook look, string level)
    {
        look.Show(m_heroIcon.m_icon, m_quality, m_race, m_starRoot);
        m_level.text = level;
        m_lv.visible = level.Length > 0;
    }

    private static string Number(int level) => level.ToString(CultureInfo.InvariantCulture);
}
