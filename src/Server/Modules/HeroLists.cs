namespace Toybox.Server;

/// <summary>The heroes of a player as lists, and how many he may have.</summary>
public sealed class HeroLists : Module
{
    /// <summary>The client asks for a player's five best heroes.</summary>
    private const int Best = 5;

    public override void NewAccount(Player player)
    {
        player.Open(Tables.Numbers(E_GLOBALPAR.最初的英雄)[0]);
        // With the tutorial, the player gets the other heroes on his way.
        if (!World.Settings.Tutorial) player.Open(Tables.Numbers(E_GLOBALPAR.跳过教程的英雄)[0]);
    }

    [Call("user.MyHeros")]
    private List<HttpRoleInfo> All(Player player) => [.. player.Heroes];

    [Call("hero.getherobyid")]
    private HttpRoleInfo One(Player player, HeroId request) => player.Heroes.ReadOnly(request.id) ?? throw new Refusal("没有这个英雄");

    /// <summary>Includes the records of gear and runes, because the client that asks doesn't have them.</summary>
    [Call("hero.PlayerTop5Hero")]
    private List<HttpRoleInfo> Top(Player player, UserId request)
    {
        var other = request.uid == player.Uid ? player : World.ReadAccount(request.uid);
        Refusal.If(other == null, "没有这个玩家");
        return [.. other.Heroes.OrderByDescending(hero => hero.CE).Take(Best).Select(other.WithGear)];
    }

    private sealed record HeroId(string id);
    private sealed record UserId(string uid);
}

public sealed partial class Player
{
    internal (int Level, int Rank) GrowthOf(HttpRoleInfo hero) => World.Tables.getGrowth(hero, ReadOnly<Resonance>().info.sync_lv);

    /// <summary>
    /// A hero as other players see it: with the records of its gear and runes, and with the level and rank that resonance gives it.
    /// </summary>
    public HttpRoleInfo WithGear(HttpRoleInfo hero)
    {
        var shown = hero.clone();
        (shown.name, shown.quality, shown.camp, shown.job, shown.CE) = (hero.name, hero.quality, hero.camp, hero.job, hero.CE);
        (shown.level, shown.advance) = GrowthOf(hero);
        shown.sync = 0;
        shown.equipments = [.. hero.equipment.Select(Gear.ReadOnly).OfType<HttpEquipInfo>()];
        shown.runesDetail = [.. hero.runes.Select(Runes.ReadOnly).OfType<HttpRuneInfo>()];
        return shown;
    }
}
