using System.Globalization;
using Main;

namespace Toybox.Client;

/// <summary>The name, camp, quality and stars above a hero's model.</summary>
internal readonly record struct HeroBanner(raceCell Camp, heroName Name, heroQuality Quality, starRoot Stars)
{
    public static string Description(RoleProperties row) => $"{row.Type}【{row.text}】";

    public void Show(RoleInfo hero)
    {
        Camp.m_raceState.selectedIndex = (int)hero.cfg.Camp;
        Name.init(hero.m_roleID);
        Quality.m_quality.selectedIndex = (int)hero.cfg.Quality - 1;
        Quality.showVfx();
        Stars.setStar(hero.m_star, true);
    }
}

/// <summary>The texts of a hero's four main stats.</summary>
internal readonly record struct StatTexts(UiText Hp, UiText Atk, UiText Def, UiText Spd)
{
    /// <param name="counts">Whether the numbers count up from the values shown now.</param>
    public void Show(RoleInfo hero, bool counts = false)
    {
        Hp.ShowNumber(hero.totalHp, counts);
        Atk.ShowNumber(hero.totalAtk, counts);
        Def.ShowNumber(hero.totalDef, counts);
        Spd.ShowNumber(hero.totalSpd, counts);
    }

    public void ShowGains(RoleInfo before, RoleInfo after)
    {
        Hp.text = Gain(before.totalHp, after.totalHp);
        Atk.text = Gain(before.totalAtk, after.totalAtk);
        Def.text = Gain(before.totalDef, after.totalDef);
        Spd.text = Gain(before.totalSpd, after.totalSpd);
    }

    public static string Gain(double before, double after) => (long)after > (long)before ? $"+{(long)after - (long)before}" : "";
}

internal static class NumberTexts
{
    private const double CountSeconds = .5;
    private const float Swell = .14f;

    /// <param name="counts">Whether a higher number counts up from the value shown now.</param>
    public static void ShowNumber(this UiText field, double number, bool counts = false)
    {
        long to = (long)number;
        Tween.KillAll(field);
        field.scale = Vector2.One;
        if (!counts || !long.TryParse(field.text, CultureInfo.InvariantCulture, out long from) || from >= to)
        {
            field.text = to.ToString(CultureInfo.InvariantCulture);
            return;
        }
        field.pivot = new(.5f, .5f);
        Tween.Run(0, 1, CountSeconds, done =>
        {
            field.text = (from + (long)Math.Round((to - from) * (double)done)).ToString(CultureInfo.InvariantCulture);
            field.scale = new(1 + Swell * 4 * done * (1 - done));
        }).With(Ease.QuadOut).Unscaled().On(field);
    }

    /// <summary>The owned and the required count of an item; the first is red when it isn't enough.</summary>
    public static string OwnedAndNeeded(int item, long need)
    {
        long held = NetworkMgr.inst.getItemCount(item);
        return $"{UsefulStuff.isValueRed(UsefulStuff.ToUnit(held), held, need, "#FF0000")}/{UsefulStuff.ToUnit(need)}";
    }
}
