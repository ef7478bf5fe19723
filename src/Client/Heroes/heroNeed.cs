using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>A material slot: shows which heroes a star or an awakening level costs, and how many of them are picked.</summary>
public partial class heroNeed
{
    /// <param name="hero">The hero who grows.</param>
    /// <param name="picks">The ids of the picked heroes and tokens.</param>
    public void Show(MaterialCost cost, RoleProperties hero, string[] picks)
    {
        int picked = picks.Length;
        var firstPickedHero = picks.Select(NetworkMgr.inst.getRoleInfo).FirstOrDefault(static pick => pick != null);
        var shownHero = cost.Kind == CostKind.SameHero ? hero : firstPickedHero?.cfg;
        m_heroIcon.m_icon.Url = UsefulStuff.toKitUrl(shownHero == null ? "icon_hero_unknown" : "card_" + shownHero.pic);
        // Page 0 is the sign for all camps.
        m_heroRace.m_raceState.selectedIndex = cost.Kind == CostKind.AnyHero ? 0 : (int)hero.Camp;
        // The id in a cost of heroes is the number of their stars.
        int stars = cost.Id;
        m_bgColor.selectedIndex = UsefulStuff.starColor(stars);
        m_starRoot.setStar(stars, isMiddle: true);
        m_needCount.text = NumberTexts.CostText(picked, cost.Count);
        m_fill.SelectedPage = picked < cost.Count ? "open" : "full";
    }
}

/// <summary>The picked heroes and tokens, in the form that the server expects.</summary>
internal sealed record MaterialPicks(string[] Heroes, int[] Tokens)
{
    public static MaterialPicks Of(IEnumerable<string> picks)
    {
        string[] all = [.. picks];
        return new(Heroes: [.. all.Where(static pick => !IsToken(pick))], Tokens: [.. all.Where(IsToken).Select(PubUtils.ToInt)]);
    }

    /// <summary>Opens the picker for one entry of a cost.</summary>
    /// <param name="hero">The hero who grows.</param>
    /// <param name="picked">What is already picked for this entry.</param>
    /// <param name="pickedElsewhere">What is picked for other entries, and isn't offered again.</param>
    /// <param name="done">Receives the new picks.</param>
    public static void Pick(MaterialCost cost, RoleInfo hero, string[] picked, string[] pickedElsewhere, Action<string[]> done) =>
        UIMgr.Ins.OpenView<SelectHeroUI>(closeEvent: result => done((string[])result!))
            .init((int)cost.Kind, cost.Id, cost.Count, hero, picked, pickedElsewhere, SelectHeroUI.WeakestFirst);

    /// <summary>False for a hero who has been spent or dismissed since he was picked.</summary>
    public static bool IsStillThere(string pick) => IsToken(pick) || NetworkMgr.inst.getRoleInfo(pick) != null;

    /// <summary>Whether the picks and the player's items cover the costs. If not, a message says what is missing.</summary>
    public bool CheckCosts(IReadOnlyList<MaterialCost> costs)
    {
        int neededHeroes = costs.Where(static cost => cost.IsHeroes).Sum(static cost => cost.Count);
        if (Heroes.Length + Tokens.Length < neededHeroes)
        {
            UIMgr.Ins.showToast("点击英雄图标放入材料");
            return false;
        }
        var missing = costs.FirstOrDefault(static cost => cost.Kind == CostKind.Item && NetworkMgr.inst.getItemCount(cost.Id) < cost.Count);
        if (missing != null) UIMgr.Ins.openFromWindow(missing.Id);
        return missing == null;
    }

    /// <summary>Calls <paramref name="spend"/> immediately, or only after the player's consent if the picks contain valuable heroes.</summary>
    /// <param name="target">The hero who grows.</param>
    public void ConfirmLoss(HttpRoleInfo target, IReadOnlyList<MaterialCost> costs, Action spend)
    {
        HttpRoleInfo[] spent = [.. Heroes.Select(NetworkMgr.inst.getRoleInfo).OfType<HttpRoleInfo>()];
        int mythicHeroes = spent.Count(static hero => hero.cfg.Quality == RoleQuality.神话);
        // Some slots accept only copies of the target. If he is mythic, the mythic heroes in them are no mistake.
        int neededCopies = costs.Where(static cost => cost.Kind == CostKind.SameHero).Sum(static cost => cost.Count);
        int expectedMythics = target.cfg.Quality == RoleQuality.神话 ? neededCopies : 0;

        string? loss = null;
        if (spent.Any(HeroBadges.IsNeeded)) loss = "含有主力或共鸣英雄";
        else if (mythicHeroes > expectedMythics) loss = "含有神话英雄";
        GrowthScreens.ConfirmLoss(loss, spend);
    }

    /// <summary>A token is picked by its item id, which is a number. The ids of heroes aren't numbers.</summary>
    private static bool IsToken(string pick) => int.TryParse(pick, CultureInfo.InvariantCulture, out _);
}
