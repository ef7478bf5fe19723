namespace Toybox.Server;

/// <summary>Who can fight on an expedition: the player's own heroes and those he has rescued, with their wounds and blessings.</summary>
internal readonly struct ExpeditionParty(Player player)
{
    private ExpeditionState State => player.ReadOnly<ExpeditionState>();

    public IEnumerable<HttpRoleInfo> Members => player.Heroes.Concat(State.rescued);

    public HttpRoleInfo Member(string? uid) =>
        player.Heroes.ReadOnly(uid) ?? State.rescued.Find(hero => hero.id == uid) ?? throw new Refusal("没有这个英雄");

    /// <summary>The hero's health as a share of his maximum: from 0 (dead) to 1. A hero without an entry is unhurt.</summary>
    public double HealthOf(HttpRoleInfo hero) => State.health.GetValueOrDefault(hero.id, 1);

    public bool IsAlive(HttpRoleInfo hero) => HealthOf(hero) > 0;

    public int MaxHpOf(HttpRoleInfo hero) => new RoleInfo(hero, player, player.World.Tables).totalHp;

    public void SetHealth(HttpRoleInfo hero, double share)
    {
        var health = player.Part<ExpeditionState>().health;
        if (share >= 1) health.Remove(hero.id);
        else health[hero.id] = share;
    }

    public ExploreHeroInfo StatusOf(HttpRoleInfo hero)
    {
        int hp = MaxHpOf(hero);
        bool isAlive = IsAlive(hero);
        int left = isAlive ? Math.Max(1, (int)Math.Round(hp * HealthOf(hero))) : 0;
        return new() { id = hero.id, hp = hp, curHp = left, alive = isAlive, buffs = State.blessings };
    }

    public List<ExploreHeroInfo> Statuses() => [.. Members.Select(StatusOf)];
}
