using System.Globalization;
using Main;

namespace Toybox.Client;

/// <summary>The elements above a hero's model that show his camp, name, quality and stars.</summary>
internal readonly record struct HeroBanner(raceCell Camp, heroName Name, heroQuality Quality, starRoot Stars)
{
    public static string Description(RoleProperties row) => $"{row.Type}【{row.text}】";

    public void Show(RoleInfo hero)
    {
        Camp.m_raceState.selectedIndex = (int)hero.cfg.Camp;
        Name.init(hero.m_roleID);
        // The pages begin with quality 1.
        Quality.m_quality.selectedIndex = (int)hero.cfg.Quality - 1;
        Quality.showVfx();
        Stars.setStar(hero.m_star, isMiddle: true);
    }
}

/// <summary>The text fields for a hero's four main stats: health, attack, defence and speed.</summary>
internal readonly record struct StatTexts(UiText Hp, UiText Atk, UiText Def, UiText Spd)
{
    /// <param name="countsUp">Whether the numbers count up from the values shown now.</param>
    public void Show(RoleInfo hero, bool countsUp = false)
    {
        Hp.ShowNumber(hero.totalHp, countsUp);
        Atk.ShowNumber(hero.totalAtk, countsUp);
        Def.ShowNumber(hero.totalDef, countsUp);
        Spd.ShowNumber(hero.totalSpd, countsUp);
    }

    /// <summary>Shows by how much each stat increases; a field is empty where it doesn't.</summary>
    public void ShowGains(RoleInfo before, RoleInfo after)
    {
        Hp.text = Gain(before.totalHp, after.totalHp);
        Atk.text = Gain(before.totalAtk, after.totalAtk);
        Def.text = Gain(before.totalDef, after.totalDef);
        Spd.text = Gain(before.totalSpd, after.totalSpd);
    }

    public static string Gain(double before, double after) => (long)after > (long)before ? $"+{(long)after - (long)before}" : "";
}

/// <summary>Numbers in text fields: counting up to a new value, and what the player has of a cost.</summary>
internal static class NumberTexts
{
    private const double CountSeconds = .5;
    /// <summary>While a number counts up, its text grows by this share and shrinks again.</summary>
    private const float LargestGrowth = .14f;

    /// <param name="countsUp">Whether a higher number counts up from the value shown now.</param>
    public static void ShowNumber(this UiText field, double number, bool countsUp = false)
    {
        long to = (long)number;
        Tween.KillAll(field);
        field.scale = Vector2.One;
        bool isHigher = long.TryParse(field.text, CultureInfo.InvariantCulture, out long from) && to > from;
        if (!countsUp || !isHigher)
        {
            field.text = to.ToString(CultureInfo.InvariantCulture);
            return;
        }
        field.pivot = new(.5f, .5f);
        Tween.Run(0, 1, CountSeconds, done =>
        {
            // Counts in double, because a float isn't exact for large numbers.
            field.text = (from + (long)Math.Round((to - from) * (double)done)).ToString(CultureInfo.InvariantCulture);
            // 0 at the beginning and at the end, 1 halfway.
            float growth = 4 * done * (1 - done);
            field.scale = new(1 + LargestGrowth * growth);
        }).With(Ease.QuadOut).Unscaled().On(field);
    }

    /// <summary>The text "owned/needed" for an item. The first number is red when the player doesn't have enough.</summary>
    public static string OwnedAndNeeded(int item, long needed) => CostText(NetworkMgr.inst.getItemCount(item), needed);

    /// <summary>The text "owned/needed". The first number is red when it is too low.</summary>
    public static string CostText(long owned, long needed)
    {
        string ownedText = UsefulStuff.isValueRed(UsefulStuff.ToUnit(owned), owned, needed, "#FF0000");
        return $"{ownedText}/{UsefulStuff.ToUnit(needed)}";
    }
}
