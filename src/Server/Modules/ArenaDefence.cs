namespace Toybox.Server;

/// <summary>The defence line-up that other players fight against in the arena.</summary>
public static class ArenaDefence
{
    private const int Seats = 5;

    /// <summary>The combat power of the line-up.</summary>
    public static int PowerOf(Player owner) => LineUp(owner).Heroes.Sum(uid => owner.Heroes.ReadOnly(uid)?.CE ?? 0);

    /// <summary>The line-up, with everything that another client needs to build the heroes as their owner has them.</summary>
    public static FormationInfo Of(Player owner)
    {
        var (layout, uids) = LineUp(owner);
        IPlayerState state = owner;
        return new()
        {
            // A stored layout is numbered from 1, but this reply from 0.
            battlefieldId = (int)E_BATTLE_STAGE.PVP_D, formationId = layout - 1, heros = [.. uids],
            heroInfo = [.. uids.Select(owner.Heroes.ReadOnly).OfType<HttpRoleInfo>().Select(DescribeHero)],
            sync = state.Sync,
            beasts = [.. (state.Beasts ?? []).Select(beast => new HttpBeastInfo { beast_id = beast.beast_id, level = beast.level })],
            growRoad = new() { rank_id = state.GrowRoad?.rank_id ?? 0 },
        };

        HttpRoleInfo DescribeHero(HttpRoleInfo hero)
        {
            var described = owner.WithGear(hero);
            // Heroes in resonance have other bonuses besides the shared level, so the client must know that the hero is in it.
            described.sync = hero.sync;
            return described;
        }
    }

    /// <summary>The stored line-up, or the strongest heroes if it has none. Layouts are numbered from 1, heroes are given by uid.</summary>
    private static (int Layout, string[] Heroes) LineUp(Player owner)
    {
        // Without any line-up, not even the story's, there is none that the arena could use.
        bool hasLineUps = owner.ReadOnly<FormationState>().modes.Count > 0;
        var stored = hasLineUps ? Formations.Of(owner, E_BATTLE_STAGE.PVP_D) : null;
        if (stored != null && stored.heros.Any(owner.Heroes.Has)) return (stored.formationId, stored.heros);
        var strongest = owner.Heroes.OrderByDescending(hero => hero.CE).DistinctBy(hero => hero.heroId).Take(Seats);
        return (1, [.. strongest.Select(hero => hero.id)]);
    }
}
