namespace Toybox.Server;

/// <summary>The heroes of a player as lists, and those of a new account.</summary>
public sealed class HeroLists : Module
{
    public override void NewAccount(Player player)
    {
        // Both settings name a reward box: for the very first heroes, and for those of players who skip the tutorial. With the tutorial,
        // the player gets the other heroes on his way.
        player.Open(Tables.Numbers(E_GLOBALPAR.最初的英雄)[0]);
        if (!World.Settings.Tutorial) player.Open(Tables.Numbers(E_GLOBALPAR.跳过教程的英雄)[0]);
    }

    [Call("user.MyHeros")]
    private List<HttpRoleInfo> All(Player player) => [.. player.Heroes];

    [Call("hero.getherobyid")]
    private HttpRoleInfo OneHero(Player player, HeroRequest request) => player.Heroes.ReadOnly(request.id) ?? throw new Refusal("没有这个英雄");

    /// <summary>The five strongest heroes of any player, with the records of their gear and runes, which the client needs to show them.</summary>
    [Call("hero.PlayerTop5Hero")]
    private List<HttpRoleInfo> TopHeroes(Player player, OwnerRequest request)
    {
        var owner = request.uid == player.Uid ? player : World.ReadAccount(request.uid);
        Refusal.If(owner == null, "没有这个玩家");
        return [.. owner.Heroes.OrderByDescending(hero => hero.CE).Take(5).Select(owner.WithGear)];
    }

    private sealed record HeroRequest(string id);
    private sealed record OwnerRequest(string uid);
}

// Heroes as other players see them.
public sealed partial class Player
{
    /// <summary>The level and rank with which the hero fights. In resonance they are higher than his own.</summary>
    internal (int Level, int Rank) GrowthOf(HttpRoleInfo hero) => World.Tables.getGrowth(hero, ReadOnly<Resonance>().info.sync_lv);

    /// <summary>
    /// A hero as other players see it: with the records of its gear and runes, and with the level and rank that resonance gives it.
    /// </summary>
    public HttpRoleInfo WithGear(HttpRoleInfo hero)
    {
        var shown = hero.clone();
        // "clone" leaves these out.
        (shown.name, shown.quality, shown.camp, shown.job, shown.CE) = (hero.name, hero.quality, hero.camp, hero.job, hero.CE);
        (shown.level, shown.advance) = GrowthOf(hero);
        // The level above already includes resonance.
        shown.sync = 0;
        shown.equipments = [.. hero.equipment.Select(Gear.ReadOnly).OfType<HttpEquipInfo>()];
        shown.runesDetail = [.. hero.runes.Select(Runes.ReadOnly).OfType<HttpRuneInfo>()];
        return shown;
    }
}
