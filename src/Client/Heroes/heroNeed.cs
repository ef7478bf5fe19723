using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>A slot for the heroes that one entry of a cost asks for.</summary>
public partial class heroNeed
{
    public void Show(MaterialCost cost, RoleProperties hero, string[] picks)
    {
        int picked = picks.Length;
        var shown = cost.Kind == CostKind.SameHero ? hero : picks.Select(NetworkMgr.inst.getRoleInfo).FirstOrDefault(static pick => pick != null)?.cfg;
        m_heroIcon.m_icon.Url = UsefulStuff.toKitUrl(shown == null ? "icon_hero_unknown" : "card_" + shown.pic);
        m_heroRace.m_raceState.selectedIndex = cost.Kind == CostKind.AnyHero ? 0 : (int)hero.Camp;
        m_bgColor.selectedIndex = UsefulStuff.starColor(cost.Id);
        m_starRoot.setStar(cost.Id, true);
        m_needCount.text = $"{UsefulStuff.isValueRed($"{picked}", picked, cost.Count, "#FF0000")}/{cost.Count}";
        m_fill.SelectedPage = picked < cost.Count ? "open" : "full";
    }
}

/// <summary>The picked heroes and tokens, in the form that the server expects.</summary>
internal sealed record MaterialPicks(string[] Heroes, int[] Tokens)
{
    public static MaterialPicks Of(IEnumerable<string> picks)
    {
        var byKind = picks.ToLookup(IsToken);
        return new([.. byKind[false]], [.. byKind[true].Select(PubUtils.ToInt)]);
    }

    /// <summary>Opens the picker for one entry of a cost.</summary>
    public static void Pick(MaterialCost cost, RoleInfo hero, string[] picked, string[] others, Action<string[]> done) =>
        UIMgr.Ins.OpenView<SelectHeroUI>(closeEvent: result => done((string[])result!))
            .init((int)cost.Kind, cost.Id, cost.Count, hero, picked, others, 1);

    /// <summary>False for a hero who has been spent or dismissed since he was picked.</summary>
    public static bool IsStillThere(string pick) => IsToken(pick) || NetworkMgr.inst.getRoleInfo(pick) != null;

    /// <summary>Whether the picks and the player's items cover the costs. If not, a message says what is missing.</summary>
    public bool TryCover(IReadOnlyList<MaterialCost> costs)
    {
        if (Heroes.Length + Tokens.Length < costs.Where(static cost => cost.IsHeroes).Sum(static cost => cost.Count))
        {
            UIMgr.Ins.showToast("点击英雄图标放入材料");
            return false;
        }
        var lacking = costs.FirstOrDefault(static cost => cost.Kind == CostKind.Item && NetworkMgr.inst.getItemCount(cost.Id) < cost.Count);
        if (lacking != null) UIMgr.Ins.openFromWindow(lacking.Id);
        return lacking == null;
    }

    /// <summary>Uses the picks for a hero: immediately, or after a question if the player still needs one of them.</summary>
    public void Spend(HttpRoleInfo target, IReadOnlyList<MaterialCost> costs, Action then)
    {
        // These slots accept only copies of the target.
        int copies = target.cfg.Quality == RoleQuality.神话 ? costs.Where(static cost => cost.Kind == CostKind.SameHero).Sum(static cost => cost.Count) : 0;
        HttpRoleInfo[] spent = [.. Heroes.Select(NetworkMgr.inst.getRoleInfo).OfType<HttpRoleInfo>()];
        GrowthScreens.ConfirmLoss(
            spent.Any(HeroBadges.IsNeeded) ? "含有主力或共鸣英雄"
            : spent.Count(static hero => hero.cfg.Quality == RoleQuality.神话) > copies ? "含有神话英雄"
            : null, then);
    }

    private static bool IsToken(string pick) => int.TryParse(pick, CultureInfo.InvariantCulture, out _);
}
