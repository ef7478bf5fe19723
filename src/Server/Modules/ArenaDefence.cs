namespace Toybox.Server;

/// <summary>The defence line-up that other players fight against in the arena.</summary>
public static class ArenaDefence
{
    private const int Seats = 5;

    public static int PowerOf(Player owner) => LineUp(owner).Heroes.Sum(uid => owner.Heroes.ReadOnly(uid)?.CE ?? 0);

    /// <summary>Includes everything that a client needs to build the heroes as their owner has them.</summary>
    public static FormationInfo Of(Player owner)
    {
        var (layout, uids) = LineUp(owner);
        IPlayerState state = owner;
        return new()
        {
            battlefieldId = (int)E_BATTLE_STAGE.PVP_D, formationId = layout - 1, heros = [.. uids],
            heroInfo = [.. uids.Select(owner.Heroes.ReadOnly).OfType<HttpRoleInfo>().Select(Shown)],
            sync = state.Sync,
            beasts = [.. (state.Beasts ?? []).Select(beast => new HttpBeastInfo { beast_id = beast.beast_id, level = beast.level })],
            growRoad = new() { rank_id = state.GrowRoad?.rank_id ?? 0 },
        };

        HttpRoleInfo Shown(HttpRoleInfo hero)
        {
            var shown = owner.WithGear(hero);
            // The shared level isn't the only bonus of resonance, so the client needs to know it.
            shown.sync = hero.sync;
            return shown;
        }
    }

    /// <summary>Layouts are numbered from 1. Empty places of the stored line-up are filled with the strongest heroes.</summary>
    private static (int Layout, string[] Heroes) LineUp(Player owner)
    {
        var stored = owner.ReadOnly<FormationState>().modes.Count > 0 ? Formations.Of(owner, E_BATTLE_STAGE.PVP_D) : null;
        if (stored != null && stored.heros.Any(owner.Heroes.Has)) return (stored.formationId, stored.heros);
        return (1, [.. owner.Heroes.OrderByDescending(hero => hero.CE).DistinctBy(hero => hero.heroId).Take(Seats).Select(hero => hero.id)]);
    }
}
